/** Parses how the session's items are drawn on the ground or in a grid; a joined game uses the same shape. */
import { ITEM_PRESENTATION_RECORD, type ItemPresentationRecord } from "../records/sprites.ts";
import { parseRecords } from "./parse-records.ts";

export interface ItemSockets {
  /** Pixels from the corner of the item's cell, one pair a socket. */
  readonly off: readonly (readonly [x: number, y: number])[];
  /** Art of what is in each socket, "" for an empty one. */
  readonly gem: readonly string[];
}

export interface ItemPresentation extends ItemPresentationRecord {
  /** Remap of the ground art; 0xFF none. */
  readonly colourByte: number;
  /** Remap of the art in a grid and on the cursor. */
  readonly invColourByte?: number;
  readonly sockets?: ItemSockets;
  /** Of a gold pile. */
  readonly goldAmount?: number;
  /** It lies still: its last frame is drawn. */
  readonly landed?: boolean;
}

export const NO_REMAP = 0xff;

export const parseItemPresentations = (bytes: ArrayBufferView, count: number): ItemPresentation[] =>
  parseRecords(ITEM_PRESENTATION_RECORD, bytes, count, { truncated: "truncated item presentation records" }).map(
    (item) => ({
      ...item,
      invWidth: item.invWidth || 1,
      invHeight: item.invHeight || 1,
      colourByte: NO_REMAP,
    }),
  );

/** The string table key of an item's name: its code, except for gold. */
export const itemStringKey = (code: string): string => (code === "dlg" ? "gld" : code);
