/** The art and settings of the extra stash pages, which are served beside the archives. */
import type { SampleFile } from "../../files.ts";
import { signKeys } from "../../interface/small-buttons.ts";
import { largeStash } from "../../interface/storage-panels.ts";
import { sheet } from "../../writers/dc6.ts";

const SETTINGS =
  "[STASH]\r\nNbPagesPerIndex=10\r\nNbPagesPerIndex2=100\r\nActiveSharedStash=1\r\nActiveSharedGold=1\r\n";

const served = (path: string, bytes: Uint8Array): SampleFile => ({
  archive: "beside the page",
  path: `retail/${path}`,
  bytes,
});

export default (): SampleFile[] => [
  served("Coffrel/StashBtns.dc6", sheet(signKeys(32, ["left", "right", "people", "helm", "farLeft", "farRight"], 6))),
  served("Coffrel/SharedGoldBtns.dc6", sheet(signKeys(32, ["coins", "hand"], 6))),
  served("Coffrel/TradeStash.dc6", sheet(largeStash())),
  served("Coffrel.ini", new TextEncoder().encode(SETTINGS)),
];
