/** Cuts the line to the archives, as a dead network does, and restores it. */
import type { Page, Route } from "playwright-core";

export const ARCHIVES = "**/retail/*.mpq*";
/** More than the page's cache of archive pieces holds. The shortest file takes the room of a whole piece. */
const PIECES = 70;

/** Makes the page forget what it has fetched, so that the next use of any file asks the network. */
export const forgetArchives = (page: Page): Promise<void> =>
  page.evaluate(async (pieces) => {
    const filler = new Blob(["-"]);
    const paths = Array.from({ length: pieces }, (_, piece) => `/filler-${piece}`);
    for (const path of paths) StreamFS.registerBlob(path, filler, filler.size);
    await Promise.all(paths.map((path) => StreamFS.fetched(path, 0, filler.size)));
  }, PIECES);

/** What becomes of each request. */
const ANSWERS = {
  "no network": (route: Route) => route.abort(),
  "an error": (route: Route) => route.fulfill({ status: 503 }),
  silence: () => {},
};
type Failure = keyof typeof ANSWERS;
export const FAILURES = Object.keys(ANSWERS) as Failure[];

export async function cutArchives(page: Page, failure: Failure = "no network"): Promise<void> {
  await page.context().route(ARCHIVES, ANSWERS[failure]);
  await forgetArchives(page);
}

export const restoreArchives = (page: Page): Promise<void> => page.context().unroute(ARCHIVES);
