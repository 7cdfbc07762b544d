/** Lays the hireling screen out as a list of cels, texts and items in the 800 × 600 frame. Every y is a bottom row. */

import { resistCell } from "../../engine/client-rules.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { BODY_LOC } from "../../engine/values.ts";
import type { HirelingItem } from "../../joined/view/game-reads.ts";
import { panelCloseFrame } from "../../panel-basics/close-buttons.ts";
import { mercSlotCelAt } from "../../panel-basics/item-cel-place.ts";
import { CHROME_ART } from "../../panel-basics/panel-chrome.ts";
import { centredBetween, type GameStrings, PANEL_QUARTERS } from "../../panel-basics/side-panel.ts";
import type { HirelingMerc, HirelingSlot } from "./hireling-stats.ts";

export type HirelingFont = "font6" | "font8";

export type HirelingRecord =
  | { readonly path: string; readonly frame: number; readonly x: number; readonly y: number }
  | {
      readonly text: string;
      readonly font: HirelingFont;
      readonly colour: number;
      readonly x: number;
      readonly y: number;
    }
  | {
      readonly item: HirelingItem;
      readonly slot: HirelingSlot;
      readonly invFile: string;
      /** The picture starts one row below. */
      readonly x: number;
      readonly y: number;
    };

export interface HirelingTexts extends Pick<GameStrings, "line"> {
  measure(font: HirelingFont, text: string): number;
}

const PANEL = "data\\global\\ui\\PANEL\\";
const HIRELING_ART = Object.freeze({
  panel: `${PANEL}NPCInv.dc6`,
  armor: `${PANEL}inv_armor.dc6`,
  helm: `${PANEL}inv_helm_glove.dc6`,
  weapons: `${PANEL}inv_weapons.dc6`,
});

/** The side of an item's cell, in pixels. */
export const HIRELING_CELL = 29;
export const HIRELING_CLOSE = Object.freeze({ x: 352, y: 477 });
const NAME = Object.freeze({ x: 95, y: 274, width: 160 });
const LIFE = Object.freeze({ first: 290, last: 385, y: 273 });

/** A label with a last column is centred between the two. */
const LABELS: readonly (readonly [string: number, y: number, first: number, last?: number])[] = [
  [4058, 296, 95],
  [4057, 296, 225],
  [4059, 296, 280],
  [4060, 341, 95],
  [4062, 365, 95],
  [4061, 389, 95],
  [4064, 413, 95],
  [4071, 341, 260, 325],
  [4072, 365, 260, 325],
  [4073, 389, 260, 325],
  [4074, 413, 260, 325],
  [4068, 274, 260],
];
const HALF_LINE = 4;

const NARROW_CELL = 48;

interface Value {
  readonly stat: number;
  /** The upper end of a range. */
  readonly most?: number;
  readonly right: number;
  readonly y: number;
  readonly room?: number;
  readonly isResistance?: true;
}

/** Right-aligned. A value that is wider than `room` takes the smaller font. */
const VALUES: readonly Value[] = [
  { stat: STAT.experience, right: 200, y: 312 },
  { stat: STAT.level, right: 255, y: 312 },
  { stat: STAT.nextExperience, right: 385, y: 312 },
  { stat: STAT.strength, right: 234, y: 340, room: NARROW_CELL },
  { stat: STAT.dexterity, right: 234, y: 364, room: NARROW_CELL },
  { stat: STAT.damageMin, most: STAT.damageMax, right: 234, y: 388, room: NARROW_CELL },
  { stat: STAT.defence, right: 234, y: 412, room: NARROW_CELL },
  { stat: STAT.fireResistance, right: 389, y: 340, room: NARROW_CELL, isResistance: true },
  { stat: STAT.coldResistance, right: 389, y: 364, room: NARROW_CELL, isResistance: true },
  { stat: STAT.lightningResistance, right: 389, y: 388, room: NARROW_CELL, isResistance: true },
  { stat: STAT.poisonResistance, right: 389, y: 412, room: NARROW_CELL, isResistance: true },
];

/** The pictures of the empty slots, with their offset from the slot's bottom left corner. */
const SILHOUETTES = [
  { bodyLoc: BODY_LOC.torso, path: HIRELING_ART.armor, frame: 0, dx: 2, dy: -2 },
  { bodyLoc: BODY_LOC.head, path: HIRELING_ART.helm, frame: 1, dx: 0, dy: -1 },
  { bodyLoc: BODY_LOC.leftArm, path: HIRELING_ART.weapons, frame: 0, dx: 0, dy: -2 },
  { bodyLoc: BODY_LOC.rightArm, path: HIRELING_ART.weapons, frame: 0, dx: 0, dy: -2 },
];

const small = (text: string, x: number, y: number): HirelingRecord => ({ text, font: "font6", colour: 0, x, y });

export const hirelingPanelDrawList = (
  merc: HirelingMerc,
  texts: HirelingTexts,
  closePressed = false,
): HirelingRecord[] => [
  ...PANEL_QUARTERS.map(([frame, x, y]) => ({ path: HIRELING_ART.panel, frame, x, y })),
  { path: CHROME_ART.close, frame: panelCloseFrame(closePressed), ...HIRELING_CLOSE },
  small(fittingName(merc.name, texts), NAME.x, NAME.y),
  ...labels(texts),
  ...values(merc, texts),
  life(merc, texts),
  ...silhouettes(merc),
  ...wornItems(merc),
];

function fittingName(name: string, { measure }: HirelingTexts): string {
  let shown = name;
  while (measure("font6", shown) > NAME.width) shown = shown.slice(0, -1);
  return shown;
}

const labels = ({ line, measure }: HirelingTexts) =>
  LABELS.flatMap(([index, y, first, last = 0]) => {
    const place = (text: string, row: number) => small(text, centredBetween(measure("font6", text), first, last), row);
    const [upper = "", ...rest] = line(index).split("\n");
    return rest.length === 0 ? place(upper, y) : [place(upper, y - HALF_LINE), place(rest.join("\n"), y + HALF_LINE)];
  });

const values = (merc: HirelingMerc, { measure }: HirelingTexts) =>
  VALUES.flatMap(({ stat, most, right, y, room = Infinity, isResistance }): HirelingRecord[] => {
    const raw = merc.stat(stat);
    if (raw === null) return [];
    // The stat after a resistance raises its limit.
    const { value, colour } = isResistance
      ? resistCell(raw, merc.stat(stat + 1) ?? 0, merc.resistPenalty)
      : { value: raw, colour: 0 };
    const text = most === undefined ? String(value) : `${value}-${merc.stat(most) ?? value}`;
    const fits = measure("font8", text) <= room;
    const font = fits ? "font8" : "font6";
    return [{ text, font, colour, x: right - measure(font, text), y: fits ? y : y + 1 }];
  });

function life({ life: { current, max } }: HirelingMerc, { measure }: HirelingTexts): HirelingRecord {
  const text = `${current} / ${max}`;
  return {
    text,
    font: "font8",
    colour: 0,
    x: centredBetween(measure("font8", text), LIFE.first, LIFE.last),
    y: LIFE.y,
  };
}

const isArm = (bodyLoc: number) => bodyLoc === BODY_LOC.rightArm || bodyLoc === BODY_LOC.leftArm;

const silhouettes = ({ slots, items }: HirelingMerc) =>
  SILHOUETTES.flatMap(({ bodyLoc, path, frame, dx, dy }) => {
    const slot = slots.get(bodyLoc);
    const isTaken = items.some(
      (item) => item.bodyLoc === bodyLoc || (item.twoHanded && isArm(item.bodyLoc) && isArm(bodyLoc)),
    );
    return slot && !isTaken ? { path, frame, x: slot.left + dx, y: slot.bottom + dy } : [];
  });

const wornItems = ({ slots, items }: HirelingMerc) =>
  items
    .toSorted((a, b) => a.bodyLoc - b.bodyLoc)
    .flatMap((item) => {
      const slot = slots.get(item.bodyLoc);
      if (!slot || !item.invFile) return [];
      const { left, top } = mercSlotCelAt(slot, item.invWidth, item.invHeight, HIRELING_CELL);
      return { item, slot, invFile: item.invFile, x: left, y: top - 1 };
    });
