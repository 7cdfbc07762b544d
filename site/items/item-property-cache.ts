/** Keeps what the engine said about the items that were looked at last, so that a tooltip needn't ask in every frame. */
import { ITEM_QUALITY } from "../engine/values.ts";
import type { ItemLines } from "../joined/item-lines.ts";
import { addEntry, useEntry } from "../lib/recently-used.ts";

export interface ItemProps extends ItemLines {
  readonly title: string;
  readonly quality: number;
  readonly flags: number;
}

export type ItemPropertyCache = ReturnType<typeof createItemPropertyCache>;

/** A magic item without a title is unidentified, and would keep its plain name afterwards. */
const itemPropsCacheable = ({ lines, quality, title }: ItemProps): boolean =>
  lines.length > 0 && (quality < ITEM_QUALITY.magic || title !== "");

export function createItemPropertyCache(limit = 512) {
  if (!Number.isInteger(limit) || limit < 1) throw new RangeError("item property cache limit must be positive");
  const known = new Map<number, ItemProps>();
  return {
    getOrRead(id: number, read: () => ItemProps): ItemProps {
      const kept = useEntry(known, id);
      if (kept) return kept;
      const props = read();
      if (itemPropsCacheable(props)) addEntry(known, id, props, limit);
      return props;
    },
    delete: (id: number): void => void known.delete(id),
    clear: (): void => known.clear(),
  };
}
