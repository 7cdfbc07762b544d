/**
 * The page's first script, run while the document is parsed: decides how the page was entered and
 * sets what must hold before anything is drawn.
 */
import { listenForMissingScripts } from "./boot/failures.ts";
import { decideEntry } from "./boot/page-entry.ts";

// Here, because the boot's own script may be the one that is missing.
listenForMissingScripts(console.error);

const entry = decideEntry(navigator.webdriver === true, location.search);
window.__q9Entry = entry;
// Later scripts that check for automation must see a player too.
if (entry.asPlayer) Object.defineProperty(navigator, "webdriver", { configurable: true, get: () => false });

document.documentElement.classList.toggle("fill", entry.fill);
document.documentElement.classList.add("playing");

// The game reads its canvases back all the time (blends, brightening). A canvas that lives on the
// graphics card would stall at each read, and at each draw from it into one that does not.
type ContextMaker = (this: unknown, kind: string, options?: object) => unknown;
for (const { prototype } of [HTMLCanvasElement, OffscreenCanvas]) {
  const getContext = prototype.getContext as ContextMaker;
  const readable: ContextMaker = function (kind, options) {
    return getContext.call(this, kind, kind === "2d" ? { willReadFrequently: true, ...options } : options);
  };
  Object.defineProperty(prototype, "getContext", { configurable: true, writable: true, value: readable });
}
