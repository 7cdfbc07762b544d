/** What the NPC screen needs of a shop's window, and what it hands to it. Points are canvas points. */

import type { ItemLines } from "../../joined/item-lines.ts";
import type { ItemTable } from "../../joined/tables/items.ts";
import type { Point, TargetMap } from "../../lib/scene.ts";
import type { CanvasSize } from "../../panel-basics/hud-origin.ts";
import type { NpcStockEntry } from "../conversation.ts";

/** An item on a page of a grid: a shop's offer, or something that the hero carries. */
export interface VendorItem {
  readonly id: number;
  readonly invFile: string;
  readonly invPage: number;
  readonly gridX: number;
  readonly gridY: number;
  readonly invWidth?: number;
  readonly invHeight?: number;
}

export type ShopButton = "sell" | "repair" | "repairAll" | "exit";

export interface ShopState {
  readonly items: readonly VendorItem[];
  readonly playerItems: readonly VendorItem[];
  readonly name: string;
  readonly smith: boolean;
  readonly act: number;
  /** Null while a box has the pointer. */
  readonly pointer: Point | null;
  /** The names of those that are held down or switched on. */
  readonly downButtons: readonly (string | null)[];
  /** Negative when it is not known. */
  readonly gold: number;
  readonly stashGold: number;
  /** Null when it is not known. */
  priceOf(id: number): number | null;
  /** An offer's name and properties. */
  describe(id: number): ItemLines;
}

export type ShopHit =
  | { readonly kind: "tab"; readonly tab: number }
  | { readonly kind: "button"; readonly button: ShopButton }
  | { readonly kind: "offer" | "mine"; readonly item: VendorItem }
  /** The shelf is a place for offers where none lies. */
  | { readonly kind: "shelf" | "window" };

export interface ShopWindow {
  /** Starts afresh for another shop. */
  reset(): void;
  draw(ctx: CanvasRenderingContext2D, state: ShopState): void;
  /** Draws the tooltips, which lie over the inventory too. */
  drawOverlay?(ctx: CanvasRenderingContext2D, state: ShopState): void;
  /** Returns null for a point off the window. */
  hitAt(point: Point, canvas: CanvasSize, state: ShopState): ShopHit | null;
  setTab?(tab: number): void;
  scrollBy?(rows: number): void;
  targets(canvas: CanvasSize, state: ShopState): Readonly<Record<"tabs" | "buttons" | "offers", TargetMap>>;
}

/** Stock whose code no table has is left out: it could not be drawn. */
export const vendorItemsFrom = (stock: readonly NpcStockEntry[], table: Pick<ItemTable, "byCode">): VendorItem[] =>
  stock.flatMap(({ guid, code, tab, x, y }) => {
    const row = table.byCode(code);
    if (!row) return [];
    const { invFile, invWidth, invHeight } = row;
    return [{ id: guid, invFile, invPage: tab, gridX: x, gridY: y, invWidth, invHeight }];
  });

export const isTooDear = ({ gold, priceOf }: ShopState, { id }: VendorItem): boolean =>
  gold >= 0 && (priceOf(id) ?? 0) > gold;
