/** An item's name and tooltip lines, built from the string tables. */
import type { ItemBits, ItemProperty } from "../../site/engine/item-bits.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_FLAG, ITEM_QUALITY, TEXT_COLOUR } from "../../site/engine/values.ts";
import type { Table } from "../../site/lib/tables.ts";
import { armourOf, type Stats, weaponDamage } from "../rules/derived-stats.ts";
import type { ItemRow } from "../rules/item-tables.ts";
import { requirementsOf } from "../rules/requirements.ts";
import type { GameTables } from "../rules/tables.ts";
import type { Strings } from "./strings.ts";

export interface Words {
  readonly tables: GameTables;
  readonly strings: Strings;
  table(name: string): Table;
}

/** The item's name, with its base type on a second line when the name doesn't include it. */
export function itemTitle(item: ItemBits, { tables, strings, table }: Words): string {
  const kind = strings.byKey(item.code) || item.code;
  if (!(item.flags & ITEM_FLAG.identified) || item.flags & ITEM_FLAG.compact) return kind;
  const named = (file: string, row: number, column = "name") => strings.byKey(table(file).text(row, column));
  const joined = (...words: readonly string[]) => words.filter((word) => word !== "").join(" ");
  const { endings, beginnings } = tables.rareNames;
  const rareName = (id: number) => strings.byKey([...endings, ...beginnings][id - 1] ?? "");
  switch (item.quality) {
    case ITEM_QUALITY.superior:
      return joined(strings.byKey("Hiquality"), kind);
    case ITEM_QUALITY.magic:
      return joined(named("magicprefix", item.prefix - 1), kind, named("magicsuffix", item.suffix - 1));
    case ITEM_QUALITY.rare:
    case ITEM_QUALITY.crafted:
      return `${joined(...item.names.map(rareName))}\n${kind}`;
    case ITEM_QUALITY.set:
    case ITEM_QUALITY.unique: {
      const own = named(item.quality === ITEM_QUALITY.set ? "setitems" : "uniqueitems", item.fileIndex, "index");
      return own === "" || item.code !== namedCode(item, tables) ? kind : `${own}\n${kind}`;
    }
    default:
      return kind;
  }
}

const namedCode = ({ quality, fileIndex }: ItemBits, { sets, uniques }: GameTables) =>
  (quality === ITEM_QUALITY.set ? sets : uniques)[fileIndex]?.code;

/** Puts a line into one of the text colours. */
const coloured = (colour: number, line: string) => `\x01${colour}${line}`;

const LINE = { damage: 3465, twoHandDamage: 3466, throwDamage: 3467, to: 3464, defence: 3461, quantity: 3462 };
const WEAR = { durability: 3457, of: 3463 };
const NEED = { strength: 3458, dexterity: 3459, level: 3469 };
const ODDITY = { sockets: 3453, ethereal: 22745 };
const UNIDENTIFIED = 3455;

/**
 * Tooltip lines separated by line feeds, or "" when there are none. Requirements that the hero doesn't meet are red.
 */
export function itemLines(item: ItemBits, hero: Stats, words: Words): string {
  const { tables, strings } = words;
  const row = tables.items.get(item.code);
  if (row === undefined || item.flags & ITEM_FLAG.compact) return "";
  const text = strings.byIndex;
  const isKnown = (item.flags & ITEM_FLAG.identified) !== 0;
  const needed = requirementsOf(item, tables);
  const need = (index: number, amount: number, stat: number) => {
    if (amount <= (stat === STAT.level ? 1 : 0)) return [];
    const line = `${text(index)} ${amount}`;
    return [(hero.get(stat) ?? 0) < amount ? coloured(TEXT_COLOUR.red, line) : line];
  };
  const oddities = [
    ...(item.flags & ITEM_FLAG.ethereal ? [text(ODDITY.ethereal)] : []),
    ...(item.flags & ITEM_FLAG.socketed ? [`${text(ODDITY.sockets)} (${item.sockets})`] : []),
  ];
  return [
    ...(row.table === "weapons" ? damageLines(item, row, text) : []),
    ...(item.defence > 0 ? [`${text(LINE.defence)} ${isKnown ? armourOf(item) : item.defence}`] : []),
    ...(row.stackable ? [`${text(LINE.quantity)} ${item.quantity}`] : []),
    ...(item.durabilityMax > 0
      ? [`${text(WEAR.durability)} ${item.durability} ${text(WEAR.of)} ${item.durabilityMax}`]
      : []),
    ...need(NEED.strength, needed.strength, STAT.strength),
    ...need(NEED.dexterity, needed.dexterity, STAT.dexterity),
    ...need(NEED.level, needed.level, STAT.level),
    ...(isKnown ? propertyLines(item.properties, words) : [coloured(TEXT_COLOUR.red, text(UNIDENTIFIED))]),
    ...(oddities.length > 0 ? [coloured(TEXT_COLOUR.blue, oddities.join(", "))] : []),
  ].join("\n");
}

function damageLines(
  item: ItemBits,
  { twoHanded, damage, throwDamage }: ItemRow,
  text: (index: number) => string,
): readonly string[] {
  const line = (label: number, range: readonly [number, number]) => {
    const [least, most] = weaponDamage(item, range);
    return most === 0 ? [] : [`${text(label)} ${least} ${text(LINE.to)} ${most}`];
  };
  return [...line(LINE.throwDamage, throwDamage), ...line(twoHanded ? LINE.twoHandDamage : LINE.damage, damage)];
}

/** Formats of a stat's value: signed, or as a percentage. */
const NUMBERS: Readonly<Record<number, (value: number) => string>> = {
  1: (value) => (value < 0 ? `${value}` : `+${value}`),
  3: (value) => `${value}`,
  4: (value) => `${value < 0 ? "" : "+"}${value}%`,
};
const BEFORE_THE_TEXT = 1;
const BEHIND_THE_TEXT = 2;

function propertyLines(properties: readonly ItemProperty[], { strings, table }: Words): readonly string[] {
  const stats = table("ItemStatCost");
  const byPriority = [...properties].sort(
    (a, b) => stats.number(b.stat, "descpriority") - stats.number(a.stat, "descpriority"),
  );
  return byPriority.flatMap(({ stat, values }) => {
    const written = NUMBERS[stats.number(stat, "descfunc")];
    const text = strings.byKey(stats.text(stat, "descstrpos"));
    if (!written || text === "") return [];
    const number = written((values[0] ?? 0) >> stats.number(stat, "ValShift"));
    const place = stats.number(stat, "descval");
    const line =
      place === BEFORE_THE_TEXT ? `${number} ${text}` : place === BEHIND_THE_TEXT ? `${text} ${number}` : text;
    return [coloured(TEXT_COLOUR.blue, line)];
  });
}
