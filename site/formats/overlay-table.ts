/** The rows of Overlay.txt: animations that are drawn on a unit, such as a hit's spark or a state's glow. */
import type { TableRecord } from "../lib/tables.ts";

export const OVERLAY_TABLE = "data\\global\\excel\\Overlay.txt";

export interface OverlayArt {
  readonly kind: "overlay";
  readonly file: string;
  readonly frames: number;
  /** 1/256 frames a tick. */
  readonly rate: number;
  readonly trans: number;
  /** Drawn behind the unit. */
  readonly predraw: boolean;
}

/** The `AnimRate` that shows one frame a tick. */
const FULL_RATE = 16;

/** How far a row's animation moves in a tick, in 1/256 frames. */
export const overlayStep = (row: TableRecord): number => (Number(row.AnimRate) || FULL_RATE) << 4;

/** Null for a row that draws nothing. */
export function overlayArt(row: TableRecord | undefined): OverlayArt | null {
  if (!row?.Filename || row.Filename === "null") return null;
  return {
    kind: "overlay",
    file: row.Filename,
    frames: Number(row.Frames) || 1,
    rate: overlayStep(row),
    trans: Number(row.Trans) || 0,
    predraw: row.PreDraw === "1",
  };
}

/** The frame to draw this many ticks after the start; the animation is over once it reaches `frames`. */
export const overlayAge = ({ rate }: Pick<OverlayArt, "rate">, ticks: number): number =>
  Math.floor((ticks * rate) / 256) + 1;
