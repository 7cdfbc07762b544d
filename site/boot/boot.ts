/**
 * Takes the page from parsing to an engine that runs with the game's archives mounted. A classic
 * script: it starts while the document is parsed, before the shell's modules run.
 */
import { showUnsupported } from "../lib/failure-screen.ts";
import { type ArchiveSources, findArchives, sizeOf } from "./archives.ts";
import { createBootLog } from "./boot-log.ts";
import { prefetchTables } from "./boot-prefetch.ts";
import { fetchBounded } from "./bounded-fetch.ts";
import { followDownloads } from "./downloads.ts";
import { configureEngine } from "./engine-start.ts";
import { failBoot, limitStart, listenForFailures, watchFrontEnd } from "./failures.ts";
import { type Capabilities, probeCapabilities, unsupportedMessage } from "./platform-probe.ts";
import { bootSwitches, withoutFeatures } from "./switches.ts";

declare global {
  interface Window {
    /** What the browser supports, and the message to show when that is not enough. */
    __q9Platform?: Capabilities;
    /** A desktop host serves the player's own files. */
    q9Desktop?: unknown;
  }
}

const script = document.currentScript as HTMLScriptElement;
// The build writes the version into the page; without one the engine is loaded from the page's own folder.
const version = script.dataset.engineVersion ?? "__";
const engineFolder = version.startsWith("__") ? "" : `e/${version}/`;
const log = createBootLog(document.getElementById("log"));

// A script that is missing may have failed the boot already.
window.__q9 ??= { ready: false, smoke: null, error: null };
boot().catch((error) => failBoot(String(error), log));

async function boot(): Promise<void> {
  const { player, assets, retail, search } = window.__q9Entry;
  const switches = bootSwitches(search);
  const real = probeCapabilities();
  const capabilities = switches.unsupported ? withoutFeatures(real, switches.unsupported) : real;
  if (!capabilities.supported) return stopAtCapabilityScreen(capabilities);
  window.__q9Platform = capabilities;
  // The host may have got other archives since the last visit.
  const request = (url: string, method: "GET" | "HEAD") =>
    fetchBounded(url, { method, cache: "no-cache" }, url, switches.deadlineMs);
  const url = switches.bootArchiveUrl;
  listenForFailures(log);
  limitStart(followDownloads(), log);
  if (player) watchFrontEnd();

  const bootArchive = { url, size: sizeOf(url, await request(url, "HEAD")) };

  StreamFS.init();
  await StreamFS.ready();

  const { byo, archives } =
    retail && !switches.noRetail
      ? await findArchives({ assets, desktop: "q9Desktop" in window, request, frontDoor })
      : { byo: false, archives: [] };
  const prefetch = navigator.webdriver ? null : prefetchTables(bootArchive, archives);
  const configuration = configureEngine({ folder: engineFolder, bootArchive, archives, byo, prefetch, log });
  Object.assign(window, { Module: configuration });
  document.head.append(Object.assign(document.createElement("script"), { src: `${engineFolder}q9.js` }));
}

/** Not a boot failure: the capability screen is showing, and no request is made. */
function stopAtCapabilityScreen(capabilities: Capabilities): void {
  const message = unsupportedMessage(capabilities);
  window.__q9Platform = { ...capabilities, ...message };
  showUnsupported(message);
  window.__q9 = { ready: true, smoke: null, error: null };
  log(`unsupported: ${message.text}`);
}

/** The front door (the file picker screen) is loaded on demand, since most hosts serve the archives themselves. */
const frontDoor: ArchiveSources["frontDoor"] = async (options) => {
  const address = new URL(`byo-door.js?v=${version}`, script.src).href;
  const door: Pick<ArchiveSources, "frontDoor"> = await import(address);
  return door.frontDoor(options);
};
