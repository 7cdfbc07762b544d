/** Lights other than fire, dark to light. */
import type { Hue } from "./slab.ts";

export const ICE: Hue = [
  [6, 14, 40],
  [36, 84, 168],
  [142, 196, 244],
  [250, 252, 255],
];
export const BONE: Hue = [
  [10, 18, 8],
  [70, 96, 40],
  [176, 196, 120],
  [250, 252, 236],
];
export const DAWN: Hue = [
  [40, 22, 4],
  [168, 116, 30],
  [250, 218, 120],
  [255, 254, 246],
];
export const DUSK: Hue = [
  [20, 8, 34],
  [96, 54, 140],
  [196, 164, 228],
  [252, 250, 255],
];
export const BLOOD: Hue = [
  [30, 4, 6],
  [130, 18, 20],
  [222, 84, 60],
  [255, 232, 214],
];
export const STEEL: Hue = [
  [16, 20, 26],
  [84, 98, 114],
  [178, 194, 208],
  [250, 252, 255],
];
