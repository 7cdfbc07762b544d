/** Who gets a left click while a shop is open. The page doesn't use it: see `site/shell/input/press.ts`. */

/** A click on the inventory panel stays with the panel, and so never ends the trade. */
export const inventoryOwnsClick = (shopOpen: boolean, inInventoryPanel: boolean): boolean =>
  !shopOpen || inInventoryPanel;
