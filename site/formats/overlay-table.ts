/** The rows of Overlay.txt: animations that are drawn on a unit, such as a hit's spark or a state's glow. */
import type { OverlayEffect } from "../engine/parsers/session-snapshot.ts";
import { readTable, recordsOf, type TableRecord } from "../lib/tables.ts";

export interface OverlayArt extends Omit<OverlayEffect, "age"> {
  readonly name: string;
  /** The row's number, by which the engine and the server name it. */
  readonly overlay: number;
}

/** The `AnimRate` that shows one frame a tick. */
const FULL_RATE = 16;

/** How far a row's animation moves in a tick, in 1/256 frames. */
const overlayStep = (row: TableRecord): number => (Number(row.AnimRate) || FULL_RATE) << 4;

function overlayArt(row: TableRecord, overlay: number): OverlayArt | null {
  if (!row.Filename || row.Filename === "null") return null;
  return {
    kind: "overlay",
    name: row.overlay ?? "",
    overlay,
    file: row.Filename,
    frames: Number(row.Frames) || 1,
    rate: overlayStep(row),
    trans: Number(row.Trans) || 0,
    predraw: row.PreDraw === "1",
  };
}

export function readOverlayTable(read: (path: string) => Uint8Array) {
  // Empty lines have a row number too.
  const records = recordsOf(readTable(read, "Overlay"));
  const rows = records.map(overlayArt);
  const byName = new Map(records.map((record, index) => [record.overlay, rows[index]]));
  // Both return null for a row that is missing or draws nothing.
  return {
    at: (row: number): OverlayArt | null => rows[row] ?? null,
    /** Of two rows with one name, the later. */
    named: (name: string | undefined): OverlayArt | null => (name && byName.get(name)) || null,
  };
}

/** The whole frames that an animation has advanced after this many ticks. */
export const framesAfter = ({ rate }: Pick<OverlayArt, "rate">, ticks: number): number =>
  Math.floor((ticks * rate) / 256);

/** The frame to draw of an overlay that begins with its second frame, as most do; it is over at `frames`. */
export const overlayAge = (art: Pick<OverlayArt, "rate">, ticks: number): number => framesAfter(art, ticks) + 1;
