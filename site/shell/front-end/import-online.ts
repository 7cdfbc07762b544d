/** Downloads the code of online play, which most visits never need. */

let lostDownloads = 0;

export async function importOnline() {
  // Firefox never asks again for a module that it could not load, unless the module has another address.
  const address = new URL(`assets/online.js?${lostDownloads}`, document.baseURI).href;
  try {
    return (await import(address)) as typeof import("../online/flows.ts");
  } catch (error) {
    lostDownloads++;
    throw error;
  }
}
