/** What every browser test needs: the page, built afresh and served on a port of its own, and a browser to open it in. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { after, before } from "node:test";
import { type Browser, type BrowserContextOptions, chromium, type Page } from "playwright-core";
import { buildSite } from "../play/build.ts";
import { findChromium } from "../play/chromium.ts";
import { startServer } from "../play/server.ts";
import { makeSampleFiles } from "../sample/make.ts";

export interface OpenOptions extends BrowserContextOptions {
  /** The page's query, such as "?as=player". */
  readonly query?: string;
  /** Runs before the page is asked for: the place for routes and scripts that spoil something. */
  prepare?(page: Page): Promise<unknown>;
}

/** Call it once at the top of a test file; the pages that it opens close with their browser. */
export function useBrowser() {
  const folder = mkdtempSync(join(tmpdir(), "ashloom-"));
  let served: Awaited<ReturnType<typeof startServer>>;
  let browser: Browser;

  before(async () => {
    const folders = await Promise.all([buildSite({ output: join(folder, "site") }), makeSampleFiles()]);
    served = await startServer({ folders, host: "127.0.0.1", port: 0 });
    // A container often runs as root, where the browser's own sandbox refuses to start.
    browser = await chromium.launch({ executablePath: findChromium() ?? "chromium", args: ["--no-sandbox"] });
  });

  after(async () => {
    await browser?.close();
    served?.server.close();
    rmSync(folder, { recursive: true, force: true });
  });

  return {
    /** Opens the page in a fresh profile. */
    async open({ query = "", prepare, ...context }: OpenOptions = {}): Promise<Page> {
      const page = await (await browser.newContext(context)).newPage();
      await prepare?.(page);
      await page.goto(served.address + query);
      return page;
    },
    address: () => served.address,
  };
}

/** Waits until the boot has ended, well or badly, and answers its record. */
export async function bootOf(page: Page) {
  await page.waitForFunction(() => window.__q9?.ready);
  return page.evaluate(() => JSON.parse(JSON.stringify(window.__q9)) as NonNullable<typeof window.__q9>);
}
