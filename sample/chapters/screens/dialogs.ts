/** Dialogs and small pieces of the screens before a game: popups, lists, the name box, the chosen card's frame. */
import { fireColour } from "../../art/fire.ts";
import { indexed, type Painting, paintColours, reduced } from "../../art/painting.ts";
import type { Picture } from "../../art/picture.ts";
import { heights, relief } from "../../art/relief.ts";
import type { SampleFile } from "../../files.ts";
import { cutAt, panel } from "../../screens/stonework.ts";
import { uiFile } from "../../ui-file.ts";

const FINE = 3;

/** A thin iron frame, clear inside, with a glowing line in it: it lies over the card that is chosen. */
function chosenCard(width: number, height: number): Picture {
  const edge = (x: number, y: number) => Math.min(x + 1, y + 1, width * FINE - x, height * FINE - y) / FINE;
  const map = heights(width * FINE, height * FINE, (x, y) => {
    const d = edge(x, y);
    return (Math.min(d, 5.5 - d, 1.8) - 1.4 * Math.max(0, 1 - Math.abs(d - 2.8) / 0.9)) * FINE;
  });
  const iron: Painting = relief(map, {
    ramp: "gold",
    light: 0.42,
    ember: 0.4,
    cover: (x, y) => (edge(x, y) < 5.5 ? 1 : 0),
  });
  const glowing = fireColour(0.72);
  paintColours(iron, (x, y) => (Math.abs(edge(x, y) - 2.8) < 0.6 ? glowing : undefined));
  return indexed(reduced(iron, FINE));
}

/** A box cut into stone, its floor dark; with a glowing coal in it when it is on. */
function cut(width: number, height: number, on = false): Picture {
  const edge = (x: number, y: number) => Math.min(x + 1, y + 1, width * FINE - x, height * FINE - y) / FINE;
  const coal = (x: number, y: number) => 4.4 - Math.hypot(x / FINE - width / 2, y / FINE - height / 2);
  const map = heights(width * FINE, height * FINE, (x, y) => {
    const d = edge(x, y);
    return (Math.min(d, 1.4) - Math.max(0, Math.min(3, d - 2)) * 1.3) * FINE;
  });
  const box = relief(map, {
    ramp: "stone",
    light: 0.46,
    ember: 0.3,
    hollows: 0.3,
    grain: (x, y) => (edge(x, y) > 3.4 ? 0.3 : 1),
  });
  if (on) paintColours(box, (x, y) => (coal(x, y) > 0 ? fireColour(0.45 + coal(x, y) * 0.11) : undefined));
  return indexed(reduced(box, FINE));
}

/** Gives frames offsets. Each screen has its own rule for them, and a wrong rule then shifts the picture. */
const withOffsets = (frames: readonly Picture[], offsetX: number, offsetY: number): Picture[] =>
  frames.map((frame) => ({ ...frame, offsetX, offsetY }));

export default function dialogs(): SampleFile[] {
  const popup = cutAt(indexed(panel(264, 176, 3, [[14, 26, 236, 100]])), [256], []);
  return [
    uiFile("FrontEnd\\PopUpOKCancel.dc6", popup),
    uiFile("FrontEnd\\PopUpOK.dc6", popup),
    uiFile("FrontEnd\\PopUpOK2.dc6", popup),
    uiFile("FrontEnd\\PopUp_340x224.dc6", cutAt(indexed(panel(340, 224, 5, [[16, 20, 308, 154]])), [256], [])),
    uiFile(
      "FrontEnd\\GWListBox.dc6",
      withOffsets(cutAt(indexed(panel(340, 339, 7, [[14, 117, 312, 171]])), [256], [255]), 30, 30),
    ),
    uiFile(
      "FrontEnd\\CinematicsSelectionEXP.dc6",
      withOffsets(cutAt(indexed(panel(340, 426, 8, [[20, 64, 300, 302]])), [256], [256]), -9, 30),
    ),
    uiFile("FrontEnd\\textbox.dc6", [cut(170, 26)]),
    uiFile("FrontEnd\\clickbox.dc6", [cut(15, 15), cut(15, 15, true)]),
    uiFile("CharSelect\\charselectbox.dc6", cutAt(chosenCard(272, 93), [256], [])),
  ];
}
