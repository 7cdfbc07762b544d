/** A list of saved items, as character files and stash pages hold it: each item is followed by those in its sockets. */
import { joinBytes, viewOf } from "../lib/record.ts";
import { type ItemBits, type ItemBitTables, readItem, writeItem } from "./item-bits.ts";
import { ITEM_SECTION } from "./records/engine-files.ts";

/** An item with those in its sockets. */
export interface SavedItem {
  readonly item: ItemBits;
  readonly fillings: readonly ItemBits[];
}

export function writeItemSection(items: readonly SavedItem[], tables: ItemBitTables): Uint8Array {
  const parts = items.flatMap(({ item, fillings }) =>
    [{ ...item, filled: fillings.length }, ...fillings].map((each) => writeItem(each, "saved", tables)),
  );
  return joinBytes([ITEM_SECTION.bytes({ count: items.length }), ...parts]);
}

/** Null unless the section is whole and ends with its last item. */
export function readItemSection(section: Uint8Array, tables: ItemBitTables): readonly SavedItem[] | null {
  const view = viewOf(section);
  if (!ITEM_SECTION.matches(view)) return null;
  const items: SavedItem[] = [];
  let at = ITEM_SECTION.size;
  const next = () => {
    const read = readItem(section, "saved", tables, at);
    if (read !== null) at = read.end;
    return read?.item ?? null;
  };
  for (let left = ITEM_SECTION.read(view).count; left > 0; left--) {
    const item = next();
    if (item === null) return null;
    const fillings: ItemBits[] = [];
    while (fillings.length < item.filled) {
      const filling = next();
      if (filling === null) return null;
      fillings.push(filling);
    }
    items.push({ item, fillings });
  }
  return at === section.length ? items : null;
}
