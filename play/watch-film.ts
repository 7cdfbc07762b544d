/**
 * Plays a film over a slow line in a browser, and says every second how it goes on:
 *
 *     node --import tsx play/watch-film.ts [--line 2] [--film 1.5] [--seconds 40] [--firefox]
 *
 * `--line` and `--film` are megabits a second. In the film a light moves on every second, with a tone. Screenshots go
 * to `build/film/`. The address that it prints can be opened in any other browser meanwhile, to see and hear the film.
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { longFilmArchive } from "./bench/long-film.ts";
import { startSlowLine } from "./bench/slow-line.ts";
import { servePage, startFirefox } from "./browser.ts";
import { root } from "./source-files.ts";

const { values } = parseArgs({
  options: {
    line: { type: "string", default: "2" },
    film: { type: "string", default: "1.5" },
    seconds: { type: "string", default: "40" },
    firefox: { type: "boolean", default: false },
  },
});
const seconds = Number(values.seconds);
const screenshots = join(root, "build/film");
mkdirSync(screenshots, { recursive: true });

const { browser, address, close } = await servePage(values.firefox ? startFirefox : undefined);
const film = await longFilmArchive({ seconds, megabits: Number(values.film) });
const line = await startSlowLine(address, Number(values.line), new Map([["/retail/q9video.mpq", film]]));
try {
  const page = await (await browser.newContext({ viewport: { width: 800, height: 600 } })).newPage();
  const visit = `${line.address}?as=player`;
  console.log(visit);
  await page.goto(visit, { waitUntil: "commit" });
  for (let second = 0; ; second++) {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    const now = await page.evaluate(() => {
      const { phase, frameIndex, waiting, waitedMs } = window.__q9Shell?.cinematicsEvidence ?? {};
      return { phase, frameIndex, waiting, waitedMs };
    });
    console.log(second + 1, JSON.stringify(now), `${(line.sentBytes() / 1e6).toFixed(1)} MB sent`);
    await page.screenshot({ path: join(screenshots, `${String(second + 1).padStart(3, "0")}.png`) });
    if (now.phase && now.phase !== "vrelmark") break;
  }
} finally {
  await close();
  line.close();
}
