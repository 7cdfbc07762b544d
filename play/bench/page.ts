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

/** Opens an address of the site, such as "?as=player", in a fresh profile. `engine` is a module to run as its engine. */
export async function openPage(
  path: string,
  viewport = { width: 800, height: 600 },
  engine?: string,
  host?: string,
): Promise<Page> {
  const { browser, address } = await serveSite();
  const page = await (await browser.newContext({ viewport })).newPage();
  lookBeforePressing(page);
  if (engine) await useEngine(page, engine);
  await page.goto((host ?? address) + path);
  return page;
}

/** The page will run this module, given by its path from the project's root, as its engine. */
export async function useEngine(page: Page, path: string): Promise<void> {
  const body = await bundle(path);
  await page.route(/\/q9\.js/, (route) => route.fulfill({ body, contentType: "text/javascript" }));
}

/** Bundles a module, given by its path from the project's root, into a script. */
export async function bundle(path: string): Promise<string> {
  const { outputFiles } = await build({
    absWorkingDir: root,
    entryPoints: [path],
    bundle: true,
    write: false,
    format: "iife",
  });
  return outputFiles[0]!.text;
}

export async function injectModule(page: Page, path: string): Promise<void> {
  await page.addScriptTag({ content: await bundle(path) });
}

/**
 * The megabytes that the page's process has to itself after a collection: its heap, pictures, sounds and the engine,
 * and copies of all that it has fetched, which the browser keeps only while a script drives it. Only Linux tells.
 */
export async function processMegabytes(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  // The first collection only releases what the second one frees.
  for (let i = 0; i < 2; i++) await session.send("HeapProfiler.collectGarbage");
  const { browser } = await serveSite();
  const { processInfo } = await (await browser.newBrowserCDPSession()).send("SystemInfo.getProcessInfo");
  const sizes = processInfo
    .filter(({ type }) => type === "renderer")
    .map(({ id }) => Number(/Private_Dirty: +(\d+)/.exec(readFileSync(`/proc/${id}/smaps_rollup`, "utf8"))![1]));
  return Math.max(...sizes) / 1024;
}

export const closePages = async (): Promise<unknown> => served?.closePages();

export const closeBrowser = async (): Promise<void> => served?.close();
