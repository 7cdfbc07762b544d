/** What the effect trackers share: reading their tables, and the trace that scripts can switch on. */
import type { OverlayArt } from "../../formats/overlay-table.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { readTable, recordsOf, type TableRecord } from "../../lib/tables.ts";

/** The rows of a data table whose first cell isn't empty, with the headings as they are spelled. */
export function table(read: ReadAsset, name: string): TableRecord[] {
  const parsed = readTable(read, name);
  return recordsOf(parsed).filter((_, row) => parsed.cell(row, 0));
}

export const TRACE_TYPE = Object.freeze({ once: 2, classLoop: 3, stateLoop: 8, stateGain: 9 });
export const TRACED_HERO = "0:1";

/** One overlay on one unit at one tick. `position` counts 1/256 frames. */
export function traceLine(tick: number, unit: string, type: number, row: OverlayArt, position: number): string {
  const length = row.frames * 256;
  const fields = [type, row.overlay, Number(position < length), Math.min(position, length), row.rate, length];
  return `${tick} OV ${unit} ${fields.map((field) => field.toString(16))}`;
}
