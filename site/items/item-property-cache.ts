/** Keeps what the engine said about the items that were looked at last, so that a tooltip needn't ask in every frame. */
import { ITEM_QUALITY } from "../engine/values.ts";
import type { ItemLines } from "../joined/item-lines.ts";
import { createBoundedCache } from "../lib/bounded-cache.ts";

export interface ItemProps extends ItemLines {
  readonly title: string;
  readonly quality: number;
  readonly flags: number;
}

/** A magic item without a title is unidentified, and would keep its plain name afterwards. */
const itemPropsCacheable = ({ lines, quality, title }: ItemProps): boolean =>
  lines.length > 0 && (quality < ITEM_QUALITY.magic || title !== "");

export function createItemPropertyCache(limit = 512) {
  if (!Number.isInteger(limit) || limit < 1) throw new RangeError("item property cache limit must be positive");
  const newCache = () => createBoundedCache<ItemProps, number>({ limit });
  let known = newCache();
  return {
    getOrRead(id: number, read: () => ItemProps): ItemProps {
      const kept = known.get(id);
      if (kept) return kept;
      const props = read();
      if (itemPropsCacheable(props)) known.set(id, props);
      return props;
    },
    delete: (id: number): void => known.delete(id),
    clear(): void {
      known = newCache();
    },
  };
}
