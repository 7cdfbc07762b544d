/** Which ground item a click takes: the one whose label it hits, or the nearest. */
import { hasLanded, type PlacedItem } from "../../joined/targets/hover-boxes.ts";
import { cheapest, squaredDistance } from "../../joined/targets/target-rules.ts";
import { type Box, inBox, type Xy } from "../../lib/scene.ts";

/** A ground item's label as drawn while Show Items is held, in canvas pixels. */
export interface ItemLabel {
  readonly id: number;
  readonly box: Box;
}

/** Within two subtiles of the pointer a thing counts as near. */
export const NEAR_SQUARED = 4;

const CLICK_MODIFIER = Object.freeze({ showItems: 4, run: 8 });

/** Returns the item of the topmost label at the point. An item that was picked up since the draw is passed over. */
export function labelItemAt<Item extends PlacedItem>(
  labels: readonly ItemLabel[],
  items: readonly Item[],
  x: number,
  y: number,
): Item | null {
  for (const { id, box } of labels.toReversed()) {
    const item = inBox(box, x, y) && items.find((item) => item.id === id && hasLanded(item));
    if (item) return item;
  }
  return null;
}

/** Returns the label to highlight: that of the item which a click would take. The page doesn't call it. */
export const hoveredLabel = <Label extends ItemLabel>(
  labels: readonly Label[],
  pick: { readonly id: number } | null,
): Label | null => labels.findLast(({ id }) => id === pick?.id) ?? null;

/** Considers the items near `at` and those in `drawn`; the lower id wins a tie. The distance is squared. */
export function nearestGroundItem<Item extends PlacedItem>(
  items: readonly Item[],
  at: Xy,
  drawn: readonly Item[] = [],
): { readonly item: Item; readonly distance: number } | null {
  const inReach = items
    .filter(hasLanded)
    .map((item) => ({ item, distance: squaredDistance(item, at) }))
    .filter(({ item, distance }) => distance <= NEAR_SQUARED || drawn.includes(item))
    .sort((a, b) => a.item.id - b.item.id);
  return cheapest(inReach, ({ distance }) => distance);
}

/** The engine answers a pickup with 0 when the item is out of its reach. The page doesn't call it. */
export const pickupNeedsWalk = (result: number): boolean => result === 0;

/** The page doesn't call it. */
export const clickModifiers = (run: boolean, showItems: boolean): number =>
  (run ? CLICK_MODIFIER.run : 0) | (showItems ? CLICK_MODIFIER.showItems : 0);

/**
 * Switching windows with Alt loses its key events, but a pointer press tells whether it is down. Returns whether Alt
 * must be added to the Show Items keys (true) or removed (false); null when nothing is to change.
 */
export const altSync = (altBound: boolean, altKey: boolean, heldAlt: boolean): boolean | null =>
  altBound && altKey !== heldAlt ? altKey : null;
