/** Items of a joined game in the shape that renderers and panels read, whether from the engine or from packets. */

import { codeNumber } from "../engine/item-code.ts";
import { type ItemPresentation, NO_REMAP } from "../engine/parsers/item-presentations.ts";
import { ITEM_FLAG, ITEM_MODE, ITEM_PAGE } from "../engine/values.ts";
import type { ItemEntry } from "./tables/items.ts";

/** Where an item is, and in what state. */
export interface ItemState {
  readonly mode: number;
  readonly x: number;
  readonly y: number;
  readonly page: number;
  readonly bodyLoc: number;
  readonly quality: number;
  readonly flags: number;
}

export interface PlacedItem extends ItemState {
  readonly id: number;
  /** Guid of the unit that holds it; null for one on the ground, or of whom the server said nothing. */
  readonly owner: number | null;
  /** What the tables say of its kind. */
  readonly entry: ItemEntry;
  /** Of a gold pile, else −1. */
  readonly goldAmount: number;
}

export interface RealmItemView extends ItemPresentation {
  readonly landed: boolean;
  readonly goldAmount: number;
  readonly tick: number;
  readonly twoHanded: boolean;
  readonly itemCode: string;
  readonly typeCode: string;
  readonly stackable: boolean;
  readonly socketed: boolean;
}

/** Far behind the last frame of any item, where a dropped one comes to rest. */
const LAST_FRAME = 0xff00;

export const isOnGround = ({ mode }: { readonly mode: number }): boolean =>
  mode === ITEM_MODE.ground || mode === ITEM_MODE.dropping;

export function presentItem(item: PlacedItem): RealmItemView {
  const { entry } = item;
  const landed = isOnGround(item);
  return {
    id: item.id,
    classId: entry.classId,
    code: codeNumber(entry.code),
    mode: item.mode,
    x: item.x,
    y: item.y,
    quality: item.quality,
    itemFlags: item.flags,
    colourByte: NO_REMAP,
    framePrecise: LAST_FRAME,
    frameCountPrecise: LAST_FRAME,
    landed,
    flippyFile: entry.flippyFile,
    invFile: entry.invFile,
    gridX: landed ? 0 : item.x,
    gridY: landed ? 0 : item.y,
    invPage: landed ? ITEM_PAGE.none : item.page,
    bodyLoc: item.mode === ITEM_MODE.worn ? item.bodyLoc : 0,
    invWidth: entry.invWidth,
    invHeight: entry.invHeight,
    goldAmount: item.goldAmount,
    tick: 0,
    twoHanded: entry.twoHanded,
    itemCode: entry.code,
    typeCode: entry.type,
    stackable: entry.stackable,
    socketed: (item.flags & ITEM_FLAG.socketed) !== 0,
  };
}
