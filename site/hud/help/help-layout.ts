/**
 * What the Help screen shows and where. Points are the left column and bottom row in the 800 × 600 frame: the centred
 * one for the sheet, the control panel's for the callouts.
 */
import type { Box, Point } from "../../lib/scene.ts";

export const HELP_OVERLAY_ART = Object.freeze({
  border: "data\\global\\ui\\MENU\\800helpborder.dc6",
  yellowBullet: "data\\global\\ui\\MENU\\helpyellowbullet.dc6",
  whiteBullet: "data\\global\\ui\\MENU\\helpwhitebullet.dc6",
  closeButton: "data\\global\\ui\\panel\\buysellbtn.dc6",
});

/** By frame of the border's sheet. */
// biome-ignore format: one line
export const HELP_BORDER_ANCHORS: readonly Point[] = [[0, 256], [0, 512], [66, 20], [322, 20], [535, 256], [780, 256], [780, 512]];

/** A text of the string tables, by its key. */
export type Label = readonly [key: string, x: number, y: number];

export const HELP_LAYOUT = Object.freeze({
  title: ["Strhelp1", 328, 17] as Label,
  closeLabel: ["strClose", 681, 73] as Label,
  closeCel: [685, 56] as Point,
  closeBox: { x: 685, y: 24, width: 33, height: 33 } as Box,
  list: { textX: 117, textY: 78, bulletX: 104, bulletY: 73, step: 20 },
  /** Below this row lies the control panel's band, which stays bright. */
  dimBottom: 551,
  /** Callouts beside these columns name an orb or a skill button, which stand at the sides of a wide view. */
  console: { left: 165, right: 600 },
  /** The palette index of the leader lines. */
  white: 255,
});

export const HELP_BULLETS: readonly string[] = ["2", "3", "4", "5", "6", "7", "8", "8a"].map((n) => `StrHelp${n}`);

/** The key that a hint names in place of its "%s": the default one, whatever the player has bound. */
export const HELP_SUBSTITUTIONS: Readonly<Partial<Record<string, { key: string } | { literal: string }>>> = {
  StrHelp2: { key: "KeyControl" },
  StrHelp3: { key: "KeyMenu" },
  StrHelp4: { key: "KeyShift" },
  StrHelp5: { key: "KeyTab" },
  StrHelp8a: { literal: "H" },
};

/** A dot on a control of the HUD, and the row where its leader line begins. */
// biome-ignore format: from left to right
export const HELP_DOTS: readonly (readonly [x: number, y: number, lineTop: number])[] = [
  [55, 535, 486], [130, 564, 445], [217, 575, 375], [260, 585, 526], [310, 585, 486], [365, 565, 525],
  [445, 540, 451], [530, 569, 525], [572, 575, 375], [670, 564, 445], [740, 535, 486],
];

// biome-ignore format: one line for each dot
export const HELP_CALLOUTS: readonly Label[] = [
  ["StrHelp9", 25, 481],
  ["StrHelp10", 84, 410], ["StrHelp11", 85, 425], ["StrHelp12", 61, 440],
  ["strlvlup", 179, 375],
  ["StrHelp14", 224, 506], ["StrHelp14a", 236, 521],
  ["StrHelp15", 261, 481],
  ["StrHelp16", 322, 505], ["StrHelp16a", 354, 520],
  ["StrHelp17", 405, 401], ["StrHelp18", 372, 416], ["StrHelp19", 386, 431], ["StrHelp20", 388, 446],
  ["StrHelp21", 518, 520],
  ["strnewskl", 534, 375],
  ["StrHelp13", 619, 410], ["StrHelp11", 625, 425], ["StrHelp12", 601, 440],
  ["StrHelp22", 701, 481],
];
