/** Overlay.txt: the short animations that are drawn on a unit, such as the flash of a cast or the ring of an aura. */
import type { OverlayEffect } from "../../engine/parsers/session-snapshot.ts";
import { parseTable, recordsOf, type TableRecord } from "../../lib/tables.ts";
import type { ReadFile } from "./rows.ts";

/** A row that has art: an effect without its current frame. */
export interface OverlayRow extends Omit<OverlayEffect, "age"> {
  readonly name: string;
  /** The row's number, by which the engine and the server name it. */
  readonly overlay: number;
}

/** Both lookups return null for a row that is missing or has no art. */
export interface OverlayTable {
  at(row: number): OverlayRow | null;
  /** Of two rows with one name, the later. */
  named(name: string | undefined): OverlayRow | null;
}

/** The step per tick in 1/256 frames: an `AnimRate` of 16 is one frame a tick. */
export const overlayStep = (row: TableRecord): number => (Number(row.AnimRate) || 16) << 4;

/** The whole frames that an animation has advanced after this many ticks. */
export const framesAfter = ({ rate }: { readonly rate: number }, ticks: number): number =>
  Math.floor((ticks * rate) / 256);

function overlayRow(row: TableRecord, overlay: number): OverlayRow | null {
  const { overlay: name, Filename: file } = row;
  if (!name || !file || file === "null") return null;
  return {
    kind: "overlay",
    name,
    overlay,
    file,
    frames: Number(row.Frames) || 1,
    rate: overlayStep(row),
    trans: Number(row.Trans) || 0,
    predraw: row.PreDraw === "1",
  };
}

export function readOverlayTable(read: ReadFile): OverlayTable {
  // Empty lines have a row number too.
  const records = recordsOf(parseTable(read("data\\global\\excel\\Overlay.txt")));
  const rows = records.map(overlayRow);
  const byName = new Map(records.map((record, index) => [record.overlay, rows[index]]));
  return { at: (row) => rows[row] ?? null, named: (name) => byName.get(name) ?? null };
}
