/** Stash, cube and trade. */
import type { SampleFile } from "../../files.ts";
import { cube, stash, trade } from "../../interface/storage-panels.ts";
import { uiFile } from "../../ui-file.ts";

export default (): SampleFile[] => [
  uiFile("PANEL\\TradeStash.dc6", stash()),
  uiFile("PANEL\\supertransmogrifier.dc6", cube()),
  uiFile("PANEL\\trade.dc6", trade()),
];
