import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { bootOf, useBrowser } from "./browser.ts";

const { open } = useBrowser();

const decoders = (page: Page) => page.workers().filter((worker) => worker.url().includes("film"));

test("films are shown pixel by pixel, share one download and leave no worker behind", async () => {
  const fetched: string[] = [];
  const prepare = async (page: Page) => page.on("request", (request) => fetched.push(request.url()));
  const page = await open({ prepare });
  for (const phase of ["vrelmark", "vrelholt"]) {
    await page.waitForFunction((phase) => {
      const film = window.__q9Shell?.cinematicsEvidence;
      return film?.phase === phase && Number(film.drawnIndex) >= 10;
    }, phase);
    const samples = await page.evaluate(() => {
      window.__q9Shell?.renderNow();
      return window.__q9Shell?.movieSamples();
    });
    assert.equal(samples?.length, 5);
    for (const { source, output } of samples ?? []) assert.deepEqual(output, source);
    await page.keyboard.press("Escape");
  }
  assert.equal(fetched.filter((url) => url.endsWith(".wasm")).length, 1);
  // The browser reports a worker's end a little later.
  for (let i = 0; i < 20 && decoders(page).length > 0; i++) await page.waitForTimeout(50);
  assert.deepEqual(decoders(page), []);
});

for (const file of ["*.wasm", "film-decoder.js"]) {
  test(`without ${file} the page goes on to its notice`, async () => {
    const page = await open({
      prepare: (page) => page.context().route(`**/${file}`, (route) => route.fulfill({ status: 404 })),
    });
    await bootOf(page);
    await page.waitForFunction(() => window.__q9Shell?.titlePhase === "trademark", undefined, { timeout: 8000 });
    assert.deepEqual(decoders(page), []);
  });
}

/** Gives the first frame of any film, and fails at the second. */
const damagedFilm = `
  const picture = { yuv: new Uint8Array(640 * 480 * 1.5).fill(128), strides: [640, 320, 320] };
  onmessage = ({ data: { asked } }) => {
    postMessage({ canDecode: true });
    Atomics.wait(asked, 0, 0);
    postMessage({ frame: { picture, sounds: [] } });
    Atomics.wait(asked, 0, 1);
    postMessage({ error: "damaged" });
  };`;

test("a film that fails on the way holds its picture for its time", async () => {
  const page = await open({
    prepare: (page) =>
      page.context().route("**/film-decoder.js", async (route) => {
        // A worker needs the headers of the real response.
        await route.fulfill({ response: await route.fetch(), body: damagedFilm });
      }),
  });
  await page.waitForFunction(() => window.__q9Shell?.cinematicsEvidence.drawnIndex === 0);
  await page.waitForTimeout(500);
  const { phase, error } = await page.evaluate(() => window.__q9Shell!.cinematicsEvidence);
  assert.deepEqual([phase, error], ["vrelmark", ""], "a lasting error would bring up the failure screen");
  await page.waitForFunction(() => window.__q9Shell?.titlePhase === "vrelholt");
});

test("while a film is on its way the page lives on, and Escape leads back", { timeout: 20_000 }, async () => {
  const page = await open({ query: "?as=player" });
  await page.waitForFunction(() => window.__q9Shell?.titleEvidence.boxes);
  // The network gives no more of the films.
  await page.context().route("**/q9video.mpq", () => {});
  await page.evaluate(() => {
    window.__q9Shell!.titlePhase = "menu";
    window.__q9Shell!.titleClick("CINEMATICS");
  });
  await page.waitForFunction(() => JSON.stringify(window.__q9Shell?.uiTargets()).includes("row0"));
  const [x, y] = await page.evaluate(() => (window.__q9Shell!.uiTargets().cinematics as { row0: number[] }).row0);
  await page.mouse.click(x!, y!);
  const playing = () => page.evaluate(() => window.__q9Shell?.cinematicsScreenEvidence.playing);
  assert.equal(await playing(), 0);
  await page.keyboard.press("Escape");
  assert.equal(await playing(), null);
});
