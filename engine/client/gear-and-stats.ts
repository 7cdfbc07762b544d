/** The hero's items on the client, and his stats with their bonuses applied. */

import type { ItemBits } from "../../site/engine/item-bits.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_MODE, WEAPON_HANDS } from "../../site/engine/values.ts";
import { isWorn, itemStat, weaponOf } from "../rules/derived-stats.ts";
import { GROWTH } from "../rules/house-rules.ts";
import type { ItemRow } from "../rules/item-tables.ts";
import { itemsInUse } from "../rules/requirements.ts";
import type { ClientState, Item } from "./state.ts";

/** Cursor first, then the grids, the body and the belt. */
const ORDER = [ITEM_MODE.cursor, ITEM_MODE.stored, ITEM_MODE.worn, ITEM_MODE.belt] as const;

export const heldBy = (client: ClientState, guid: number): readonly Item[] => {
  const held = [...client.items.values()].filter(({ holder }) => holder === guid);
  return ORDER.flatMap((mode) => held.filter(({ bits }) => bits.mode === mode));
};

export const onGround = (client: ClientState): readonly Item[] =>
  [...client.items.values()].filter(({ holder }) => holder === null);

/** A player's equipped items, without the inactive weapon set. */
const wornBy = (client: ClientState, guid: number): readonly ItemBits[] =>
  heldBy(client, guid)
    .map(({ bits }) => bits)
    .filter(isWorn);

const worn = (client: ClientState): readonly ItemBits[] => (client.hero ? wornBy(client, client.hero.guid) : []);

/** What the hero wears and can use. */
export const heroGear = (client: ClientState): readonly ItemBits[] =>
  itemsInUse(worn(client), client.stats, client.staticData.tables);

/** The equipped weapon. Only of the hero himself is it known whether he has the strength for it. */
export function weaponOfPlayer(client: ClientState, guid: number): ItemRow | undefined {
  const { tables } = client.staticData;
  const gear = guid === client.hero?.guid ? heroGear(client) : wornBy(client, guid);
  return tables.items.get(weaponOf(gear, tables)?.code ?? "");
}

/** The server sends these stats without equipment bonuses, and all others with them. */
const SENT_WITHOUT_BONUS: ReadonlySet<number> = new Set([STAT.strength, STAT.energy, STAT.dexterity, STAT.vitality]);

export function heroStat(client: ClientState, stat: number, isBare: boolean): number {
  const told = client.stats.get(stat) ?? 0;
  const growth = GROWTH.find(({ maximum }) => maximum === stat);
  const isSentBare = SENT_WITHOUT_BONUS.has(stat);
  if (isSentBare === isBare || !(isSentBare || growth)) return told;
  const added = heroGear(client).reduce(
    (sum, item) => sum + itemStat(item, stat) + (growth ? itemStat(item, growth.from) * growth.by : 0),
    0,
  );
  return isBare ? told - added : told + added;
}

/** What the two arm slots show behind the weapons; −1 without a hero. */
export function weaponHands(client: ClientState): number {
  if (!client.hero) return -1;
  const at = (location: number) => worn(client).find(({ bodyLoc }) => bodyLoc === location);
  const [right, left] = [at(BODY_LOC.rightArm), at(BODY_LOC.leftArm)];
  const needsBoth = (item: ItemBits | undefined) =>
    item !== undefined && client.staticData.tables.items.get(item.code)?.twoHanded === true;
  if (needsBoth(right)) return WEAPON_HANDS.rightGhostedInLeft;
  if (needsBoth(left)) return WEAPON_HANDS.leftGhostedInRight;
  return (right ? 0 : WEAPON_HANDS.rightSilhouette) | (left ? 0 : WEAPON_HANDS.leftSilhouette);
}
