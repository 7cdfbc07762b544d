/** The browser for benchmarks that run in the page. It starts when the first of them needs it. */
import { readFileSync } from "node:fs";
import { build } from "esbuild";
import type { Page } from "playwright-core";
import { lookBeforePressing } from "../../tests/hands.ts";
import { type ServedPage, servePage } from "../browser.ts";
import { root } from "../source-files.ts";

let served: ServedPage | undefined;

/** The site's own server, and a browser. */
export async function serveSite(): Promise<ServedPage> {
  served ??= await servePage();
  return served;
}

/** Opens an address of the site, such as "?as=player", in a fresh profile. `scripts` take the place of its modules. */
export async function openPage(
  path: string,
  viewport = { width: 800, height: 600 },
  scripts: Readonly<Record<string, string>> = {},
  host?: string,
): Promise<Page> {
  const { browser, address } = await serveSite();
  const page = await (await browser.newContext({ viewport })).newPage();
  lookBeforePressing(page);
  for (const [script, module] of Object.entries(scripts)) await replaceScript(page, script, module, "esm");
  await page.goto((host ?? address) + path);
  return page;
}

/** The page will run this module, given by its path from the project's root, in place of its script of that name. */
async function replaceScript(page: Page, script: string, path: string, format?: "esm"): Promise<void> {
  const body = await bundle(path, format);
  const isScript = ({ pathname }: URL) => pathname.endsWith(`/${script}`);
  await page.route(isScript, (route) => route.fulfill({ body, contentType: "text/javascript" }));
}

export const useEngine = (page: Page, path: string): Promise<void> => replaceScript(page, "q9.js", path);

/** Bundles a module, given by its path from the project's root, into a script. */
export async function bundle(path: string, format: "iife" | "esm" = "iife"): Promise<string> {
  const { outputFiles } = await build({
    absWorkingDir: root,
    entryPoints: [path],
    bundle: true,
    write: false,
    format,
    // Only modules find others beside them, and what is injected needs none.
    logOverride: { "empty-import-meta": "silent" },
  });
  return outputFiles[0]!.text;
}

export async function injectModule(page: Page, path: string): Promise<void> {
  await page.addScriptTag({ content: await bundle(path) });
}

/** Opens a page of the site that runs this module and nothing else. */
export async function openModule(path: string): Promise<Page> {
  const page = await openPage("manifest.webmanifest");
  await injectModule(page, path);
  return page;
}

interface Session {
  _sendMayFail(method: string, settings?: object): Promise<unknown>;
}

/** Playwright's own sessions, to which it has no other way. */
interface DrivenPage {
  readonly _connection: {
    toImpl(page: unknown): {
      delegate: { _mainFrameSession: { _client: { _connection: { _sessions: ReadonlyMap<string, Session> } } } };
    };
  };
}

/** Sends a command to the page and its workers. */
async function command(page: Page, method: string, settings?: object): Promise<void> {
  const { delegate } = (page as unknown as DrivenPage)._connection.toImpl(page);
  const sessions = delegate._mainFrameSession._client._connection._sessions.values();
  await Promise.all(Array.from(sessions, (session) => session._sendMayFail(method, settings)));
}

/** The browser keeps copies of what a driven page fetches, which no player's does. Call it before the page fetches much. */
export const keepNoCopies = (page: Page): Promise<void> =>
  command(page, "Network.enable", { maxTotalBufferSize: 0, maxResourceBufferSize: 0 });

/**
 * The megabytes that the page's process has to itself after a collection: its heap, pictures, sounds and the engine.
 * Only Linux tells.
 */
export async function processMegabytes(page: Page): Promise<number> {
  // The first collection only releases what the second one frees.
  for (let i = 0; i < 2; i++) await command(page, "HeapProfiler.collectGarbage");
  const { browser } = await serveSite();
  const { processInfo } = await (await browser.newBrowserCDPSession()).send("SystemInfo.getProcessInfo");
  const sizes = processInfo
    .filter(({ type }) => type === "renderer")
    .map(({ id }) => Number(/Private_Dirty: +(\d+)/.exec(readFileSync(`/proc/${id}/smaps_rollup`, "utf8"))![1]));
  return Math.max(...sizes) / 1024;
}

export const closePages = async (): Promise<unknown> => served?.closePages();

export const closeBrowser = async (): Promise<void> => served?.close();
