/** Small parts of the panels: buttons and tabs, coins, empty slots, and the boxes that open over the game. */
import type { SampleFile } from "../../files.ts";
import { coins } from "../../interface/coin.ts";
import {
  boxPieces,
  bullet,
  gemSocket,
  goldDialog,
  helpBorder,
  slider,
  spinner,
} from "../../interface/dialogs-and-sliders.ts";
import { emptySlots, secondSet } from "../../interface/empty-slots.ts";
import {
  actTabs,
  partyBars,
  questSockets,
  relationBoxes,
  taleKey,
  waypointStones,
  wordKey,
} from "../../interface/quest-waypoint-party-parts.ts";
import { signKeys } from "../../interface/small-buttons.ts";
import { uiFile } from "../../ui-file.ts";

/** Blank, buy, sell, repair, repair all, close, two more blanks, OK. */
const TRADE = [undefined, "bag", "coins", "hammer", "anvil", "close", undefined, undefined, "check"] as const;

export default function parts(): SampleFile[] {
  const tabs = actTabs();
  return [
    uiFile("PANEL\\buysellbtn.dc6", signKeys(32, TRADE, 6)),
    uiFile("PANEL\\goldcoinbtn.dc6", coins()),
    uiFile("PANEL\\gemsocket.dc6", gemSocket()),
    uiFile("PANEL\\invchar6tab.dc6", secondSet()),
    ...Object.entries(emptySlots()).map(([name, frames]) => uiFile(`PANEL\\${name}.dc6`, frames)),
    uiFile("MENU\\expquesttabs.dc6", tabs),
    uiFile("MENU\\expwaygatetabs.dc6", tabs),
    uiFile("MENU\\questsockets.dc6", questSockets()),
    uiFile("MENU\\questlast.dc6", taleKey()),
    uiFile("MENU\\waygateicons.dc6", waypointStones()),
    uiFile("MENU\\partybuttons.dc6", wordKey()),
    uiFile("MENU\\partyboxes.dc6", relationBoxes()),
    uiFile("MENU\\partybar.dc6", partyBars()),
    uiFile("MENU\\boxpieces.dc6", boxPieces()),
    uiFile("MENU\\textslid.dc6", slider()),
    uiFile("MENU\\dialogbackground.dc6", goldDialog()),
    uiFile("MENU\\spinner.dc6", spinner()),
    uiFile("MENU\\800helpborder.dc6", helpBorder()),
    uiFile("MENU\\helpyellowbullet.dc6", bullet([255, 196, 88])),
    uiFile("MENU\\helpwhitebullet.dc6", bullet([226, 232, 240])),
  ];
}
