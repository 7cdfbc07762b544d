/** Cuts the line to the archives, as a dead network does, and restores it. */
import type { Page } from "playwright-core";

export const ARCHIVES = "**/retail/*.mpq";
/** More than the page's cache of archive pieces holds, in pieces of 2 MB. */
const PIECES = 70;

/** Makes the page forget what it has fetched, so that the next use of any file asks the network. */
export const forgetArchives = (page: Page): Promise<void> =>
  page.evaluate(async (pieces) => {
    const filler = new Blob(Array(pieces).fill(new Uint8Array(2 * 1024 * 1024)));
    StreamFS.registerBlob("/filler", filler, filler.size);
    await StreamFS.fetched("/filler", 0, filler.size);
  }, PIECES);

export async function cutArchives(page: Page): Promise<void> {
  await page.context().route(ARCHIVES, (route) => route.abort());
  await forgetArchives(page);
}

export const restoreArchives = (page: Page): Promise<void> => page.context().unroute(ARCHIVES);
