/** Computes a hero's derived stats (damage, defence, maximum life, …) from base stats, equipment and states. */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_FLAG, ITEM_MODE } from "../../site/engine/values.ts";
import { clamp } from "../../site/lib/numbers.ts";
import { BARE_HANDS, GROWTH, type StateBonus } from "./house-rules.ts";
import type { GameTables } from "./tables.ts";

/** Stats by `STAT`; life, mana and stamina in 1/256. */
export type Stats = ReadonlyMap<number, number>;

const MOST_RESISTANCE = 75;
const LEAST_RESISTANCE = -100;

/** How much more an ethereal weapon hurts, and an ethereal armour wards off. */
export const ETHEREAL = 1.5;

/** A weapon's damage range, from the one that its table gives. */
export function weaponDamage({ flags }: ItemBits, [least, most]: readonly [number, number]): readonly [number, number] {
  const factor = flags & ITEM_FLAG.ethereal ? ETHEREAL : 1;
  return [Math.trunc(least * factor), Math.trunc(most * factor)];
}

/** Item stats that modify other stats; any other item stat adds to the hero's stat of the same id. */
const ITEM_STAT = Object.freeze({
  defencePercent: 16,
  damageMaxPercent: 17,
  damageMinPercent: 18,
});

/** The sum of an item's own values for a stat. */
export const itemStat = (item: ItemBits, stat: number): number =>
  [...item.properties, ...item.runewordProperties].reduce(
    (sum, property) => sum + (property.values[stat - property.stat] ?? 0),
    0,
  );

/** Whether an item is on the body, and not in the other weapon set. */
export const isWorn = ({ mode, bodyLoc }: ItemBits): boolean =>
  mode === ITEM_MODE.worn && bodyLoc < BODY_LOC.otherRightArm;

/** An item's defence, including its own bonuses. */
export const armourOf = (item: ItemBits): number =>
  Math.floor((item.defence * (100 + itemStat(item, ITEM_STAT.defencePercent))) / 100);

const wornSum = (worn: readonly ItemBits[], stat: number) => worn.reduce((sum, item) => sum + itemStat(item, stat), 0);

/** The weapon in use; a hero without one fights with his hands. */
export const weaponOf = (worn: readonly ItemBits[], tables: GameTables): ItemBits | undefined =>
  [BODY_LOC.rightArm, BODY_LOC.leftArm]
    .map((location) => worn.find((item) => item.bodyLoc === location))
    .find((item) => item !== undefined && tables.items.get(item.code)?.table === "weapons");

/**
 * Returns the derived stats by `STAT`. Strength, energy, dexterity and vitality are left out: the client is sent the
 * base values and adds the equipment's bonuses itself.
 */
export function deriveStats(
  own: Stats,
  worn: readonly ItemBits[],
  bonuses: readonly StateBonus[],
  difficulty: number,
  tables: GameTables,
): Stats {
  const stat = (id: number) => own.get(id) ?? 0;
  const added = (id: number) => wornSum(worn, id);
  const bonus = (kind: keyof StateBonus) => 100 + bonuses.reduce((sum, { [kind]: percent = 0 }) => sum + percent, 0);
  const strength = stat(STAT.strength) + added(STAT.strength);
  const dexterity = stat(STAT.dexterity) + added(STAT.dexterity);

  const weapon = weaponOf(worn, tables);
  const [least, most] = weapon ? weaponDamage(weapon, tables.items.get(weapon.code)?.damage ?? BARE_HANDS) : BARE_HANDS;
  const thrown = weapon ? weaponDamage(weapon, tables.items.get(weapon.code)?.throwDamage ?? BARE_HANDS) : BARE_HANDS;
  const damage = (base: number, percent: number, extra: number) =>
    Math.floor(((base * (100 + strength + added(percent))) / 100 + added(extra)) * (bonus("damage") / 100));
  const armour = worn.reduce((sum, item) => sum + armourOf(item), 0);
  // What is no armour itself strengthens all the others.
  const charms = worn.filter(({ defence }) => defence === 0);
  const defencePercent = bonus("defence") + wornSum(charms, ITEM_STAT.defencePercent);
  const resistance = (id: number) => {
    const total = added(id) + (tables.resistancePenalty[difficulty] ?? 0);
    return clamp(total, LEAST_RESISTANCE, MOST_RESISTANCE);
  };

  return new Map([
    ...GROWTH.map(({ maximum, from, by }) => [maximum, stat(maximum) + added(maximum) + added(from) * by] as const),
    [STAT.attackRating, dexterity * 5 + stat(STAT.level) * 5 + added(STAT.attackRating)],
    [STAT.damageMin, Math.max(1, damage(least, ITEM_STAT.damageMinPercent, STAT.damageMin))],
    [STAT.damageMax, Math.max(1, damage(most, ITEM_STAT.damageMaxPercent, STAT.damageMax))],
    [STAT.throwDamageMin, Math.max(1, damage(thrown[0], ITEM_STAT.damageMinPercent, STAT.throwDamageMin))],
    [STAT.throwDamageMax, Math.max(1, damage(thrown[1], ITEM_STAT.damageMaxPercent, STAT.throwDamageMax))],
    [STAT.defence, Math.floor(((dexterity / 4 + armour + added(STAT.defence)) * defencePercent) / 100)],
    [STAT.fireResistance, resistance(STAT.fireResistance)],
    [STAT.lightningResistance, resistance(STAT.lightningResistance)],
    [STAT.coldResistance, resistance(STAT.coldResistance)],
    [STAT.poisonResistance, resistance(STAT.poisonResistance)],
  ]);
}
