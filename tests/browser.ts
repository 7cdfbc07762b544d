/** What every browser test needs: the page, served on a free port, and a browser to open it in. */
import { after, afterEach, before, beforeEach } from "node:test";
import type { BrowserContextOptions, Page } from "playwright-core";
import { bundle, useEngine } from "../play/bench/page.ts";
import { doLess, type ServedPage, servePage, startTestBrowser } from "../play/browser.ts";
import { HANG_TIMEOUT_MS } from "../site/lib/testing/until.ts";
import { lookBeforePressing } from "./hands.ts";
import { watchReads } from "./unfetched-reads.ts";

export interface OpenOptions extends BrowserContextOptions {
  /** For a page that doesn't load to its end. */
  readonly waitUntil?: "load" | "domcontentloaded";
  /** The page's query, such as "?as=player". */
  readonly query?: string;
  /** Leaves the page its own clock, where the test is about real time or another program's. */
  readonly realTime?: boolean;
  /** The module that the page runs as its engine; without it, the stand-in. */
  readonly engine?: string;
  /** Leaves the page its sound, which is a fifth of its work. */
  readonly sound?: boolean;
  /** The address of a server that the test has started itself. */
  readonly host?: string;
  /** Fails the test for each read that would have stopped the page until the network answers. */
  readonly watchReads?: boolean;
  /** Runs before the page loads: the place for routes and scripts that inject faults. */
  prepare?(page: Page): Promise<unknown>;
}

/** Some tests play with this one alone: together they take both ways of the page, and none plays twice. */
export const FULLER_ENGINE = "engine/testing/fuller-engine.ts";

/** A test that plays the whole game does so with each of them. */
export const ENGINES = {
  "the stand-in": "engine/loader.ts",
  "an engine that has more exports, and publishes them long before it starts": FULLER_ENGINE,
};

/** Call it once at the top of a test file. The pages that it opens close at the end of their test. */
export function useBrowser(startBrowser = startTestBrowser) {
  let served: ServedPage;
  /** The service runs in real time, and so must the pages that use it. */
  let hasService = false;
  let clock = "";
  before(async () => {
    [served, clock] = await Promise.all([servePage(startBrowser), bundle("play/soak/in-page/clock.ts")]);
  });
  let depth = 0;
  const checks: (() => Promise<void>)[] = [];
  beforeEach(() => void depth++);
  afterEach(async () => {
    if (--depth > 0) return;
    await served.closePages();
    for (const check of checks.splice(0)) await check();
  });
  after(() => served?.close());

  return {
    /** Opens the page in a fresh profile. */
    async open({
      query = "",
      prepare,
      realTime = hasService,
      sound,
      engine,
      watchReads: isWatched,
      waitUntil = "load",
      host = served.address,
      ...context
    }: OpenOptions = {}): Promise<Page> {
      // A test may open more tabs in the profile.
      const profile = await served.browser.newContext(context);
      profile.setDefaultTimeout(HANG_TIMEOUT_MS);
      await profile.addInitScript(doLess);
      await profile.addInitScript("window.__q9PlayedByHand = true");
      if (!sound) await profile.addInitScript("delete window.AudioContext");
      if (!realTime) await profile.addInitScript(clock);
      profile.on("page", lookBeforePressing);
      const page = await profile.newPage();
      if (engine) await useEngine(page, engine);
      if (isWatched) checks.push(await watchReads(page));
      await prepare?.(page);
      await page.goto(host + query, { waitUntil });
      return page;
    },
    address: () => served.address,
    folders: () => served.folders,
    /** Starts the online service, or returns the one that runs. Call it before opening the pages that use it. */
    service() {
      hasService = true;
      return served.startService();
    },
  };
}

/** The host has another version of the site by now: the script is gone, and whoever asks again for the page gets a new one. */
export async function updateSite(page: Page, script: string): Promise<void> {
  await page.context().route(`**/${script}`, (route) => route.fulfill({ status: 404 }));
  await page
    .context()
    .route(/\/(\?.*)?$/, (route) =>
      route.request().isNavigationRequest()
        ? route.continue()
        : route.fulfill({ contentType: "text/html", body: "new" }),
    );
}

/** Waits until the boot has succeeded or failed, and returns its record. */
export async function bootOf(page: Page) {
  await page.waitForFunction(() => window.__q9?.ready);
  return page.evaluate(() => JSON.parse(JSON.stringify(window.__q9)) as NonNullable<typeof window.__q9>);
}
