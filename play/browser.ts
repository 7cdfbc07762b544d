/** Builds the page, serves it on a free port and starts a headless browser: for tests and benchmarks. */
import { delimiter, join } from "node:path";
import { type Browser, type BrowserContext, chromium, firefox } from "playwright-core";
import { makeSampleFiles } from "../sample/make.ts";
import { attachTestService, type TestService } from "../service/testing/test-service.ts";
import { buildSite } from "./build.ts";
import { listLocalRegion } from "./online-service.ts";
import { findProgram } from "./programs.ts";
import { scratchFolder } from "./scratch-folder.ts";
import { startServer } from "./server.ts";

export interface ServedPage {
  readonly browser: Browser;
  readonly address: string;
  /** What the server serves, the first match. Other tests use the same files. */
  readonly folders: readonly string[];
  /** Starts an online service on a temporary folder. Pages that load afterwards have it as the region "Local". */
  startService(): Promise<TestService>;
  /** A page that stayed open would go on drawing and slow down the next test or benchmark. */
  closePages(): Promise<unknown>;
  close(): Promise<void>;
}

/** The environment variable in which a test run passes its build on to the test files. */
const SHARED_BUILD = "ASHLOOM_SHARED_BUILD";

/** Returns the folders to serve. The page goes to a temporary one, so a running `npm start` is not disturbed. */
async function buildTemporarily(): Promise<string[]> {
  const sampleFolder = await makeSampleFiles();
  return [await buildSite({ sampleFolder, output: join(scratchFolder(), "site") }), sampleFolder];
}

/** Builds once for all child processes that are started afterwards. */
export async function shareOneBuild(): Promise<void> {
  process.env[SHARED_BUILD] = (await buildTemporarily()).join(delimiter);
}

// A container often runs as root, where the browser's own sandbox refuses to start.
const chromiumOptions = (...switches: string[]) => ({
  executablePath: findProgram("chromium-headless-shell") ?? "chromium",
  args: ["--no-sandbox", ...switches],
});

const startChromium = (...switches: string[]) => chromium.launch(chromiumOptions(...switches));

/** A browser whose cache lies on disk, like a player's. The others keep little, and nothing large. */
export const openProfile = () =>
  chromium.launchPersistentContext(scratchFolder(), { ...chromiumOptions(), viewport: { width: 800, height: 600 } });

/** Several browsers run at once, where threads that compile and collect ahead only get in each other's way. */
export const startTestBrowser = () => startChromium("--js-flags=--single-threaded");

/** The channel selects the standard protocol. `playwright-core` 1.65 and later send commands that Debian's Firefox lacks. */
export const startFirefox = () =>
  firefox.launch({ executablePath: findProgram("firefox-esr") ?? "firefox", channel: "moz-firefox" });

export async function servePage(startBrowser: () => Promise<Browser> = startChromium): Promise<ServedPage> {
  const folders = process.env[SHARED_BUILD]?.split(delimiter) ?? (await buildTemporarily());
  const { server, address, documents } = await startServer({ folders, host: "127.0.0.1", port: 0 });
  const browser = await startBrowser();
  let service: TestService | undefined;
  return {
    browser,
    address,
    folders,
    async startService() {
      service ??= await attachTestService(server, new URL(address).origin);
      listLocalRegion(documents, address);
      return service;
    },
    closePages: () => Promise.all(browser.contexts().map(closeContext)),
    async close() {
      await browser.close();
      service?.stop();
      server.close();
    },
  };
}

/** A route that is still fetching its answer would fail when its page is gone, and the test file with it. */
async function closeContext(context: BrowserContext): Promise<void> {
  // The errors are ignored from now on. The rest isn't awaited, as a page that hangs would never let it end.
  for (const routed of [context, ...context.pages()]) routed.unrouteAll({ behavior: "ignoreErrors" }).catch(() => {});
  await context.close();
}

/**
 * Runs in the pages of tests, of which several are open at once. Without a graphics card, one that paints sixty times a
 * second keeps two cores busy, and with an empty cache each would fetch the whole game.
 */
export function doLess(): void {
  window.fetchOnlyWhatIsRead = true;
  document.adoptedStyleSheets = [new CSSStyleSheet()];
  document.adoptedStyleSheets[0]!.replaceSync("#viewport { opacity: 0 }");
  // Some twenty frames a second.
  const nextFrame = window.requestAnimationFrame.bind(window);
  window.requestAnimationFrame = (callback) => window.setTimeout(() => nextFrame(callback), 40);
}
