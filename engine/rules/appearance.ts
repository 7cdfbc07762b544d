/** A hero's appearance as his save file stores it: one byte for each layer of his sprite. */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { BODY_LOC } from "../../site/engine/values.ts";
import type { GameTables } from "./tables.ts";

const LAYERS = 16;
const LAYER = { head: 0, body: 1, rightHand: 5, leftHand: 6, shield: 7 } as const;
const LIGHT_BODY = 1;
/** Smaller bytes are weights of body armour, whose art needs no name. */
const FIRST_ITEM_BYTE = 4;

const WEAPONS = ["axe", "bld", "bow", "rod", "spr"];
/** "<art> <weapon class>" of the items that show on a hero, in the order of their appearance bytes. */
const SHOWN_ITEMS = [
  ...WEAPONS.map((art) => `${art} 1hs`),
  ...["cap hth", "shd hth"],
  // One of two weapons.
  ...WEAPONS.map((art) => `${art} 1ss`),
];

/** Returns "" for a byte that names no item. */
export const componentToken = (byte: number): string => SHOWN_ITEMS[byte - FIRST_ITEM_BYTE] ?? "";

/** The reverse: 0 for what doesn't show. */
function byteOf(token: string): number {
  const index = SHOWN_ITEMS.indexOf(token);
  return index < 0 ? 0 : FIRST_ITEM_BYTE + index;
}

export function appearanceOf(worn: readonly ItemBits[], tables: GameTables): Uint8Array {
  const artAt = (location: number) =>
    tables.items.get(worn.find(({ bodyLoc }) => bodyLoc === location)?.code ?? "")?.art ?? "";
  const hands = [artAt(BODY_LOC.rightArm), artAt(BODY_LOC.leftArm)];
  const weapons = hands.filter((art) => WEAPONS.includes(art));
  const weaponClass = weapons.length === 2 ? "1ss" : "1hs";

  const layers = new Uint8Array(LAYERS);
  layers[LAYER.head] = byteOf(`${artAt(BODY_LOC.head)} hth`);
  layers[LAYER.body] = LIGHT_BODY;
  layers[LAYER.shield] = Math.max(...hands.map((art) => byteOf(`${art} hth`)));
  weapons.forEach((art, hand) => {
    layers[LAYER.rightHand + hand] = byteOf(`${art} ${weaponClass}`);
  });
  return layers;
}
