/** Downloads the code of online play, which most visits never need. */

import { lookForUpdate } from "../../lib/site-update.ts";

let lostDownloads = 0;

/** It lies beside the page's other scripts. */
export async function importOnline(neighbour = import.meta.url) {
  // Firefox never asks again for a module that it could not load, unless the module has another address.
  const address = new URL(`online.js?${lostDownloads}`, neighbour).href;
  try {
    return (await import(address)) as typeof import("../online/flows.ts");
  } catch (error) {
    lostDownloads++;
    await lookForUpdate();
    throw error;
  }
}
