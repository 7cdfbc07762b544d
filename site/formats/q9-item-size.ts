/** Computes the byte size of a stored item from the game's tables: its bit stream has no length field. */
import { type ItemBitTables, type ItemKind, measureItem, type StatWidth } from "../engine/item-bits.ts";
import { type Table, tableOf } from "../lib/tables.ts";

/** What a stat's column "Encode" says of its width. */
const ENCODE = Object.freeze({ skillOnEvent: 2, charges: 3, unknown: 4 });
const WORD = 16;

const NO_TYPES: ReadonlySet<string> = new Set();
const OTHER: ItemKind = { table: "misc", stackable: false, types: NO_TYPES };

function widthOf(table: Table, id: number): StatWidth {
  const encode = table.number(id, "Encode");
  const saveBits = encode === ENCODE.unknown ? 0 : table.number(id, "Save Bits");
  const hasSkill = encode === ENCODE.skillOnEvent || encode === ENCODE.charges;
  return {
    saveBits: encode === ENCODE.charges && saveBits > 0 ? WORD : saveBits,
    saveAdd: 0,
    paramBits: hasSkill ? WORD : table.number(id, "Save Param Bits"),
    valShift: 0,
  };
}

export function itemTables(statCost: string, armor: string, weapons: string, misc: string): ItemBitTables {
  const kinds = new Map<string, ItemKind>();
  for (const [name, text] of Object.entries({ misc, weapons, armor }) as [ItemKind["table"], string][]) {
    const table = tableWithoutGaps(text);
    table.lines.forEach((_, row) => {
      const stackable = name !== "armor" && table.text(row, "stackable") === "1";
      kinds.set(table.text(row, "code"), { table: name, stackable, types: NO_TYPES });
    });
  }
  const stats = tableWithoutGaps(statCost);
  return { kinds: { get: (code) => kinds.get(code) ?? OTHER }, stats: stats.lines.map((_, id) => widthOf(stats, id)) };
}

const tableWithoutGaps = (text: string): Table => tableOf(text, { skipLines: "empty" });

/** Returns a function that measures the item at an offset, including the items in its sockets. */
export const itemSizer =
  (tables: ItemBitTables) =>
  (bytes: Uint8Array, offset: number): number => {
    let { end, filled } = measureItem(bytes, offset, tables);
    for (; filled > 0; filled--) end = measureItem(bytes, end, tables).end;
    return end - offset;
  };
