/** The half of the soak driver that runs in the page, as `window.soak`. It loads before the page's own scripts. */
import { createRandom } from "../../../engine/server/random.ts";
import { breakFiles, brokenFiles } from "./broken-files.ts";
import { holdClock } from "./clock.ts";
import { die, liftAnItem, look, playWithItems, readyScroll, type WindowName, watchPackets } from "./item-play.ts";
import { createRandomPlay } from "./random-play.ts";
import { countResources, watchBrowser, watchEngine } from "./resources.ts";
import { closeEverything, enterGame, leaveLoadingGame, openMenuByMouse, type Places, saveAndExit } from "./visitor.ts";

function createSoak(seed: number, places: Places) {
  const random = createRandom(seed);
  return {
    enterGame,
    leaveLoadingGame: () => leaveLoadingGame(random),
    saveAndExit,
    openMenuByMouse,
    closeEverything,
    play: createRandomPlay(random, places),
    countResources,
    breakFiles: (pattern: string, share: number) => breakFiles(pattern, share, seed),
    brokenFiles: () => brokenFiles,
    playWithItems: (name: WindowName, bursts: number) => playWithItems(random, places, name, bursts),
    look,
    liftAnItem,
    readyScroll,
    die: () => die(places),
  };
}

export type Soak = ReturnType<typeof createSoak>;

declare global {
  interface Window {
    startSoak(seed: number, places: Places): Promise<void>;
    soak: Soak;
  }
}

watchBrowser();
window.__q9PlayedByHand = true;
window.startSoak = async (seed, places) => {
  await holdClock();
  watchEngine();
  watchPackets();
  window.soak = createSoak(seed, places);
};
