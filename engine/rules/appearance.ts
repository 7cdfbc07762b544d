/** A hero's appearance as his save file stores it: one byte for each layer of his sprite. */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { BODY_LOC } from "../../site/engine/values.ts";
import type { GameTables } from "./tables.ts";

const LAYERS = 16;
const LAYER = { head: 0, body: 1, rightHand: 5, shield: 7 } as const;
const LIGHT_BODY = 1;
/** Smaller bytes are weights of body armour, whose art needs no name. */
const FIRST_ITEM_BYTE = 4;
const VISIBLE: readonly number[] = [BODY_LOC.head, BODY_LOC.rightArm, BODY_LOC.leftArm];

/** The items that show on a hero, in the order of their appearance bytes. */
const SHOWN_ITEMS = [
  ...["axe", "bld", "bow", "rod", "spr"].map((art) => ({ art, layer: LAYER.rightHand, weaponClass: "1hs" })),
  { art: "cap", layer: LAYER.head, weaponClass: "hth" },
  { art: "shd", layer: LAYER.shield, weaponClass: "hth" },
];

/** "<art> <weapon class>" of an appearance byte; "" for one that names no item. */
export function componentToken(byte: number): string {
  const item = SHOWN_ITEMS[byte - FIRST_ITEM_BYTE];
  return item ? `${item.art} ${item.weaponClass}` : "";
}

export function appearanceOf(worn: readonly ItemBits[], tables: GameTables): Uint8Array {
  const layers = new Uint8Array(LAYERS);
  layers[LAYER.body] = LIGHT_BODY;
  for (const location of VISIBLE) {
    const art = tables.items.get(worn.find((item) => item.bodyLoc === location)?.code ?? "")?.art;
    const index = SHOWN_ITEMS.findIndex((item) => item.art === art);
    if (index >= 0) layers[SHOWN_ITEMS[index]!.layer] ||= FIRST_ITEM_BYTE + index;
  }
  return layers;
}
