/** The sliders of the game's option pages: an iron groove, open inside, and a small lantern that runs in it. */
import { fireColour } from "../../art/fire.ts";
import { indexed, paintColours, reduced } from "../../art/painting.ts";
import type { Picture } from "../../art/picture.ts";
import { heights, relief } from "../../art/relief.ts";
import type { SampleFile } from "../../files.ts";
import { cutAt } from "../../screens/stonework.ts";
import { uiFile } from "../../ui-file.ts";

const FINE = 4;
const HEIGHT = 30;
const GROOVE = 290;
const KNOB = 26;

/** The page darkens the ground behind the groove itself. */
function groove(centred: boolean): Picture {
  const edge = (x: number, y: number) => {
    const fromSide = Math.min(x, GROOVE - x);
    const fromEnd = Math.min(y - 1, HEIGHT - 1 - y);
    return Math.min(fromSide, fromEnd, (fromSide + fromEnd - 3) * 0.71);
  };
  const notch = (x: number, y: number) =>
    centred ? 2.2 - Math.abs(x - GROOVE / 2) - Math.max(0, Math.min(y - 1, HEIGHT - 1 - y) - 8) : -1;
  const map = heights(GROOVE * FINE, HEIGHT * FINE, (column, row) => {
    const [x, y] = [column / FINE, row / FINE];
    const rim = Math.min(edge(x, y), 4 - edge(x, y));
    return Math.max(Math.min(1.7, rim), Math.min(1.7, notch(x, y))) * FINE;
  });
  const iron = relief(map, {
    ramp: "grey",
    light: 0.4,
    ember: 0.7,
    contrast: 1.2,
    hollows: 0,
    cover: (column, row) => {
      const [x, y] = [column / FINE, row / FINE];
      const d = edge(x, y);
      return (d > 0 && d < 4) || notch(x, y) > 0 ? 1 : 0;
    },
  });
  return indexed(reduced(iron, FINE));
}

/** A cage of iron with a coal in it, under a pointed roof with a ring. */
function lantern(): Picture {
  const shape = (x: number, y: number) => {
    const side = Math.abs(x - KNOB / 2);
    const ring = 1.1 - Math.abs(Math.hypot(side, y - 3.2) - 2);
    if (ring > 0) return ring + 1;
    if (y >= 5 && y < 11) return side < 1.5 + (y - 5) * 1.5 ? 4.5 - side * 0.35 : -1;
    if (y >= 11 && y < 25) {
      const bar = Math.min(Math.abs(side - 8), side * 1.2);
      return side < 9 && bar < 1.1 ? 3 + Math.sqrt(1.21 - bar * bar) : side < 8 ? 0 : -1;
    }
    if (y >= 25 && y < 29) return side < 10.5 - (y > 27.5 ? 1.5 : 0) ? 4 - side * 0.1 : -1;
    return -1;
  };
  const at = (column: number, row: number) => shape(column / FINE, row / FINE);
  const map = heights(KNOB * FINE, HEIGHT * FINE, (column, row) => Math.max(0, at(column, row)) * FINE);
  const iron = relief(map, {
    ramp: "grey",
    light: 0.5,
    ember: 0.8,
    hollows: 0,
    cover: (c, r) => (at(c, r) >= 0 ? 1 : 0),
  });
  paintColours(iron, (column, row) => {
    if (at(column, row) !== 0) return undefined;
    const far = Math.hypot(column / FINE - KNOB / 2, (row / FINE - 19) * 0.9);
    return fireColour(Math.max(0.24, 1 - far / 10));
  });
  return indexed(reduced(iron, FINE));
}

export default function sliders(): SampleFile[] {
  return [
    uiFile("widgets\\OptBar.dc6", cutAt(groove(false), [256], [])),
    uiFile("widgets\\OptBarC.dc6", cutAt(groove(true), [256], [])),
    uiFile("widgets\\OptSkull.dc6", [lantern()]),
  ];
}
