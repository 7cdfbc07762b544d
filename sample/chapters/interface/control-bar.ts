/** The bar at the foot of the game: console, orbs and their buttons. */
import type { SampleFile } from "../../files.ts";
import { beltRow, controlBar, miniPanel } from "../../interface/control-bar.ts";
import { fluid, LIFE, MANA, overlap } from "../../interface/orbs.ts";
import { arrowKeys, levelKeys, levelSeat, runKeys, signKeys } from "../../interface/small-buttons.ts";
import { uiFile } from "../../ui-file.ts";

export default function bar(): SampleFile[] {
  return [
    uiFile("PANEL\\800ctrlpnl7.dc6", controlBar()),
    uiFile("PANEL\\hlthmana.DC6", [fluid(LIFE, 0.1), fluid(MANA, 0.6)]),
    uiFile("PANEL\\overlap.DC6", [overlap(LIFE, [28, 508, 82, 88]), overlap(MANA, [690, 504, 82, 88])]),
    uiFile("PANEL\\menubutton.DC6", arrowKeys()),
    uiFile("PANEL\\runbutton.dc6", runKeys()),
    uiFile("PANEL\\level.DC6", levelKeys()),
    uiFile("PANEL\\levelsocket.dc6", levelSeat()),
    uiFile("PANEL\\minipanel_s.dc6", miniPanel()),
    uiFile(
      "PANEL\\minipanelbtn.DC6",
      signKeys(20, ["helm", "bag", "flame", "people", "map", "scroll", "banner", "gate"]),
    ),
    uiFile("PANEL\\ctrlpnl_popbelt.dc6", beltRow()),
  ];
}
