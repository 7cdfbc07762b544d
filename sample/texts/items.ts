/** What an item's tooltip says; the names are in `sample/tables/items.ts`. */
import type { KeyedTexts, NumberedTexts } from "../writers/tables.ts";

const items: NumberedTexts = {
  3453: "Sockets",
  3455: "Unidentified",
  3457: "Durability:",
  3458: "Strength needed:",
  3459: "Dexterity needed:",
  3461: "Defense:",
  3462: "Quantity:",
  3463: "of",
  3464: "to",
  3465: "One-hand damage:",
  3466: "Two-hand damage:",
  3467: "Throw damage:",
  3469: "Level needed:",
  21249: "Level",
  22745: "Ethereal",
};

const damage = (kind: string, words: string): KeyedTexts => ({
  [`strMod${kind}Damage`]: `+%d ${words}damage`,
  [`strMod${kind}DamageRange`]: `%d to %d ${words}damage`,
});
const lastingDamage = (kind: string, words: string): KeyedTexts => ({
  [`strMod${kind}Damage`]: `+%d ${words} damage for %d seconds`,
  [`strMod${kind}DamageRange`]: `%d to %d ${words} damage for %d seconds`,
});

const itemProperties: KeyedTexts = {
  Hiquality: "Fine",
  ...damage("Min", ""),
  ...damage("Fire", "fire "),
  ...damage("Lightning", "lightning "),
  ...damage("Magic", "magic "),
  ...lastingDamage("Cold", "cold"),
  ...lastingDamage("Poison", "poison"),
  propStr: "to Strength",
  propEne: "to Energy",
  propDex: "to Dexterity",
  propVit: "to Vitality",
  propLife: "to Life",
  propMana: "to Mana",
  propStam: "to Stamina",
  propAtk: "to Attack Rating",
  propDefPct: "defense",
  propDmgPct: "damage",
  propResFire: "Fire resistance",
  propResLit: "Lightning resistance",
  propResCold: "Cold resistance",
  propResPois: "Poison resistance",
  propHard: "Never breaks",
  propResAll: "All resistances +%d",
};

export const ITEM_TEXTS: readonly NumberedTexts[] = [items];

export const ITEM_PROPERTY_TEXTS: readonly KeyedTexts[] = [itemProperties];
