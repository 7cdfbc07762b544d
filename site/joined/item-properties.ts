/**
 * The fall-back for the property lines of an item's tooltip. The engine normally supplies these lines (see
 * `item-tips.ts`); this module builds them from the item's stats only when it doesn't.
 */

import { TICKS_PER_SECOND } from "../lib/game-tick.ts";
import type { StatValue } from "./item-stream.ts";
import type { RealmTables } from "./realm-tables.ts";
import type { ItemStat } from "./tables/item-stats.ts";

/** The game's string tables; "" where there is no text. */
export interface Language {
  key(name: string): string;
  index(number: number): string;
}

export interface PropertyTextContext {
  readonly tables: Pick<RealmTables, "stats" | "chars" | "skills">;
  readonly lang: Language;
  /** The hero's value of a stat that other stats scale with; nothing when it is unknown. */
  readonly heroStat: (stat: number) => number | null | undefined;
}

const LEVEL_WORD = 21249;
const SPACE = 3995;
export const spaceOf = ({ index }: Language): string => index(SPACE) || " ";

interface Range {
  readonly stats: readonly number[];
  readonly equal: string;
  readonly range: string;
}

/** Minimum and maximum damage share a line; the third stat is the duration. */
const RANGES: readonly Range[] = [
  { stats: [21, 22], equal: "strModMinDamage", range: "strModMinDamageRange" },
  { stats: [23, 24], equal: "strModMinDamage", range: "strModMinDamageRange" },
  { stats: [48, 49], equal: "strModFireDamage", range: "strModFireDamageRange" },
  { stats: [50, 51], equal: "strModLightningDamage", range: "strModLightningDamageRange" },
  { stats: [52, 53], equal: "strModMagicDamage", range: "strModMagicDamageRange" },
  { stats: [54, 55, 56], equal: "strModColdDamage", range: "strModColdDamageRange" },
  { stats: [57, 58, 59], equal: "strModPoisonDamage", range: "strModPoisonDamageRange" },
];
const POISON = 57;
const DEFENCE = 31;

type LineFormat = Pick<ItemStat, "func" | "val" | "strPos" | "strNeg" | "str2">;

interface Line {
  readonly text: string;
  readonly priority: number;
}

/** Fills the placeholders of a format string in order. */
function fillPlaceholders(format: string, ...values: readonly number[]): string {
  let next = 0;
  return format.replace(/%%|%d/g, (place) => (place === "%%" ? "%" : String(values[next++] ?? "")));
}

interface Property {
  readonly stat: StatValue;
  readonly row: ItemStat;
}

export function propertyLines(stats: readonly StatValue[], context: PropertyTextContext): string[] {
  const { tables, lang } = context;
  const ordered = stats.toSorted((a, b) => a.id - b.id);
  const amountOf = (id: number) => ordered.find((stat) => stat.id === id)?.value;
  const priorityOf = (id: number) => tables.stats.get(id)?.priority ?? 0;

  const ranges = RANGES.filter(
    ({ stats: ids }) => ids.every((id) => amountOf(id) !== undefined) && priorityOf(ids[0]!) > 0,
  );
  const worded = new Set([DEFENCE, ...ranges.flatMap((range) => range.stats)]);
  const rest = ordered.flatMap((stat): Property[] => {
    const row = tables.stats.get(stat.id);
    return row && !worded.has(stat.id) && row.priority > 0 && row.func !== 0 ? [{ stat, row }] : [];
  });

  const rangeLine = (range: Range): Line => {
    const values = range.stats.map((id) => amountOf(id) ?? 0);
    return { text: wordRange(range, values, lang), priority: priorityOf(range.stats[0]!) };
  };
  const line = ({ stat, row }: Property, wording: LineFormat): Line => ({
    text: wordStat(stat, row, wording, context),
    priority: row.priority,
  });
  const ownLine = (property: Property) => line(property, property.row);
  function groupLines(group: number): Line[] {
    const members = rest.filter(({ row }) => row.group === group);
    const [first] = members;
    const isWhole = first && isWholeGroup(members, first, tables.stats);
    return isWhole ? [line(first, groupFormat(first.row))] : members.map(ownLine);
  }

  const groups = new Set(rest.map(({ row }) => row.group).filter((group) => group !== 0));
  const lines = [
    ...ranges.map(rangeLine),
    ...rest.filter(({ row }) => row.group === 0).map(ownLine),
    ...[...groups].flatMap(groupLines),
  ];
  const texts = lines.toSorted((a, b) => b.priority - a.priority).map(({ text }) => text);
  return [...new Set(texts)].filter((text) => text !== "");
}

const groupFormat = (row: ItemStat): LineFormat => ({
  func: row.groupFunc,
  val: row.groupVal,
  strPos: row.groupStrPos,
  strNeg: row.groupStrNeg,
  str2: row.groupStr2,
});

/** All stats of the group are there, and alike. */
function isWholeGroup(members: readonly Property[], first: Property, { all }: RealmTables["stats"]): boolean {
  const size = all.filter((row) => row?.group === first.row.group).length;
  const isAlike = ({ stat: { value, layer } }: Property) => value === first.stat.value && layer === first.stat.layer;
  return members.length === size && members.every(isAlike);
}

function wordRange({ stats, equal, range }: Range, values: readonly number[], lang: Language): string {
  const [least = 0, most = 0, length] = values;
  const inAll = (value: number) => (stats[0] === POISON ? Math.trunc((value * (length ?? 0)) / 256) : value);
  const seconds = length === undefined ? [] : [Math.trunc(length / TICKS_PER_SECOND)];
  const [low, high] = [inAll(least), inAll(most)];
  return low === high
    ? fillPlaceholders(lang.key(equal), high, ...seconds)
    : fillPlaceholders(lang.key(range), low, high, ...seconds);
}

interface NumberStyle {
  readonly plus?: true;
  readonly percent?: true;
  /** 128 stands for 100. */
  readonly of128?: true;
  readonly negated?: true;
  /** The stat's second text follows. */
  readonly second?: true;
}

const NUMBER_STYLE: Readonly<Record<number, NumberStyle>> = {
  1: { plus: true },
  2: { percent: true },
  3: {},
  4: { plus: true, percent: true },
  5: { percent: true, of128: true },
  6: { plus: true, second: true },
  7: { percent: true, second: true },
  8: { plus: true, percent: true, second: true },
  9: { second: true },
  10: { percent: true, of128: true, second: true },
  12: { plus: true },
  20: { percent: true, negated: true },
  21: { negated: true },
};
const NUMBER_FIRST = 1;
const NUMBER_LAST = 2;

const signed = (value: number) => (value < 0 ? String(value) : `+${value}`);

/** "" when there is nothing to say. */
function wordStat(stat: StatValue, row: ItemStat, wording: LineFormat, context: PropertyTextContext): string {
  const { lang, tables } = context;
  const value = grownValue(stat.value, row, context);
  if (value === null) return "";
  const text = lang.key(value < 0 && wording.strNeg !== "" ? wording.strNeg : wording.strPos);

  const style = NUMBER_STYLE[wording.func];
  if (style) return wordNumber(value, text, lang.key(wording.str2), wording.val, style);
  switch (wording.func) {
    case 13: {
      const playerClass = tables.chars.byClass(stat.layer);
      return playerClass ? `${signed(value)} ${lang.key(playerClass.allSkills)}` : "";
    }
    case 14: {
      const playerClass = tables.chars.byClass((stat.layer >> 3) & 7);
      const tab = playerClass?.tabs[stat.layer & 7] ?? "";
      return playerClass ? `${fillPlaceholders(lang.key(tab), value)} ${lang.key(playerClass.classOnly)}` : "";
    }
    case 19:
      return fillPlaceholders(text, value);
    case 24:
      return wordCharges(stat.layer, value, text, context);
    default:
      return "";
  }
}

/** A stat may scale with one of the hero's; null when that one is unknown. */
function grownValue(value: number, row: ItemStat, { tables, heroStat }: PropertyTextContext): number | null {
  const base = [2, 3, 4, 5].includes(row.op) ? tables.stats.get(row.opBase) : null;
  if (!base) return value >> row.valShift;
  const heroValue = heroStat(base.id);
  if (heroValue == null) return null;
  return (Math.imul(heroValue >> base.valShift, value) >> row.opParam) >> row.valShift;
}

function wordNumber(value: number, text: string, second: string, place: number, style: NumberStyle): string {
  const scaled = style.of128 ? Math.trunc((value * 100) / 128) : value;
  const shown = style.negated ? -scaled : scaled;
  const number = `${style.plus ? signed(shown) : shown}${style.percent ? "%" : ""}`;
  const before = place === NUMBER_FIRST ? `${number} ` : "";
  const after = place === NUMBER_LAST ? ` ${number}` : "";
  return `${before}${text}${after}${style.second ? ` ${second}` : ""}`;
}

/** A skill that the item casts so many times; the layer holds the skill and its level. */
function wordCharges(layer: number, value: number, format: string, { tables, lang }: PropertyTextContext): string {
  const name = layer >> 6 > 0 ? lang.key(tables.skills.nameKey(layer >> 6)) : "";
  if (name === "") return "";
  const charges = fillPlaceholders(format, value & 0xff, value >> 8);
  return [lang.index(LEVEL_WORD), layer & 0x3f, name, charges].join(spaceOf(lang));
}
