/** A hero's appearance as his save file stores it: one byte for each layer of his sprite. */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { weaponOf } from "./derived-stats.ts";
import type { GameTables } from "./tables.ts";

const LAYERS = 16;
const BODY = 1;
const RIGHT_HAND = 5;
const LIGHT_BODY = 1;

/** Held items by their appearance byte. Smaller bytes are weights of body armour, whose art needs no name. */
export const HELD_ART: Readonly<Record<number, string>> = { 4: "axe", 5: "bld", 6: "bow", 7: "rod", 8: "spr" };

export function appearanceOf(worn: readonly ItemBits[], tables: GameTables): Uint8Array {
  const layers = new Uint8Array(LAYERS);
  layers[BODY] = LIGHT_BODY;
  const art = tables.items.get(weaponOf(worn, tables)?.code ?? "")?.art;
  const held = Object.entries(HELD_ART).find(([, name]) => name === art);
  if (held) layers[RIGHT_HAND] = Number(held[0]);
  return layers;
}
