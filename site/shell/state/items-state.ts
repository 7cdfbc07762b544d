/** The item panels of a game: the inventory, the stash, the cube and the gold dialog. */
import { createItemPropertyCache, type ItemPropertyCache } from "../../items/item-property-cache.ts";
import type { createItemTips } from "../../joined/item-tips.ts";

export interface ItemsState {
  /** What the engine's session said about items. */
  readonly propertyCache: ItemPropertyCache;
  /** Words the items of a joined game; built on first use. */
  realmTips: ReturnType<typeof createItemTips> | null;
}

export const createItemsState = (): ItemsState => ({
  propertyCache: createItemPropertyCache(),
  realmTips: null,
});
