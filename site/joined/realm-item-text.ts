/**
 * Builds an item's tooltip from its bits: the title and all lines, including properties. The fall-back for when the
 * engine supplies no text.
 */
import { ITEM_FLAG, ITEM_QUALITY, TEXT_COLOUR } from "../engine/values.ts";
import type { LineColour } from "./item-lines.ts";
import { type Language, type PropertyTextContext, propertyLines, spaceOf } from "./item-properties.ts";
import { type DecodedItem, decodeItemStream } from "./item-stream.ts";
import type { RealmTables } from "./realm-tables.ts";
import type { Affix } from "./tables/item-stats.ts";

/**
 * The `lang` object has to return an empty string for a missing word, as the titles test for that
 * to choose their fall-back.
 */
export interface ItemTextOptions {
  readonly tables: Pick<RealmTables, "items" | "types" | "stats" | "affixes" | "chars" | "skills">;
  readonly lang: Language;
  readonly heroStat?: PropertyTextContext["heroStat"];
}

export interface ItemDescription {
  readonly name: string;
  /** What kind of item it is, when the name doesn't say. */
  readonly baseName: string;
  readonly quality: number;
  readonly flags: number;
  /**
   * Runs parallel to `propColours`: the line at an index has the colour at the same index.
   */
  readonly props: readonly string[];
  readonly propColours: readonly LineColour[];
}

interface Line {
  readonly text: string;
  readonly colour: LineColour;
}

/** Indices of the string tables. */
const WORD = Object.freeze({
  throwDamage: 3467,
  oneHandDamage: 3465,
  twoHandDamage: 3466,
  to: 3464,
  defence: 3461,
  quantity: 3462,
  durability: 3457,
  of: 3463,
  strength: 3458,
  dexterity: 3459,
  level: 3469,
  ethereal: 22745,
  socketed: 3453,
});

/** Stats that modify the base values of an item's kind. */
const ITEM_STAT = Object.freeze({
  defencePercent: 16,
  mostDamagePercent: 17,
  leastDamagePercent: 18,
  defence: 31,
  requirementPercent: 91,
  levelReq: 92,
  indestructible: 152,
});

/** Weapon damage by how it is dealt; the stats are those that add to it. */
const DAMAGES = [
  { label: WORD.throwDamage, low: "minMis", high: "maxMis", stats: [159, 160] },
  { label: WORD.oneHandDamage, low: "minDam", high: "maxDam", stats: [21, 22] },
  { label: WORD.twoHandDamage, low: "minDam2", high: "maxDam2", stats: [23, 24] },
] as const;
/**
 * These are the stats already counted in a weapon's damage lines; `lines` leaves them out of the
 * property lines so that they aren't told twice.
 */
const DAMAGE_STATS: readonly number[] = DAMAGES.flatMap(({ stats }) => stats);

/**
 * A crafted item asks for 3 levels more for each affix it has, up to 98 in all. With two affixes,
 * the higher asking for 20, that is 20 + 3 × 2 = 26.
 */
const CRAFTED_LEVELS_AN_AFFIX = 3;
const MOST_CRAFTED_LEVEL = 98;
const ETHEREAL_EASE = 10;
const SLOWEST = -1000;

/**
 * Rounds towards zero, so a reduction is cut as well: -15 percent of 10 is -1, not -2.
 */
const percentOf = (value: number, percent: number) => Math.trunc((value * percent) / 100);
const white = (text: string): Line => ({ text, colour: TEXT_COLOUR.white });
const blue = (text: string): Line => ({ text, colour: TEXT_COLOUR.blue });

/**
 * Being in the weapons table isn't enough: one without any of these damages gets a defence line
 * instead, and its damage stats stay among the property lines.
 */
const isWeapon = ({ entry }: DecodedItem) =>
  entry.kind === "weapons" && [entry.minDam, entry.maxDam, entry.maxDam2, entry.maxMis].some((damage) => damage !== 0);
/**
 * Only the entry with layer 0 counts, so a stat bound to a parameter isn't mistaken for a plain
 * one. A stat that the item lacks counts as 0.
 */
const statOf = ({ stats }: DecodedItem, id: number) =>
  stats.find((stat) => stat.id === id && stat.layer === 0)?.value ?? 0;
const isEthereal = ({ flags }: DecodedItem) => (flags & ITEM_FLAG.ethereal) !== 0;

/**
 * `describe` decodes the bits once and hands the item to `title` and `lines`, which work
 * independently. Until the stats have been read (`statsRead`), the helpers keep to the base values
 * and leave out property lines, as the stats can't be relied on.
 */
export function createItemText({ tables, lang, heroStat = () => null }: ItemTextOptions) {
  const { affixes } = tables;
  const context: PropertyTextContext = { tables, lang, heroStat };

  // Even places hold prefixes and odd places suffixes, each looked up in its own table, so the
  // list mustn't be filtered before this step. A number without an affix leaves a null.
  const affixesOf = ({ affixes: ids }: DecodedItem): readonly (Affix | null)[] =>
    ids.map((id, place) => (place % 2 === 0 ? affixes.magicPrefix(id) : affixes.magicSuffix(id)));

  /** The name of a unique, set or rare item, else "". */
  function specialName({ quality, fileIndex, names }: DecodedItem): string {
    switch (quality) {
      case ITEM_QUALITY.unique:
        return lang.key(affixes.unique(fileIndex)?.key ?? "");
      case ITEM_QUALITY.set:
        return lang.key(affixes.setItem(fileIndex)?.key ?? "");
      case ITEM_QUALITY.rare:
        // The parts keep the order of the item's list. Empty ones go before joining, so a missing
        // half leaves no stray blank.
        return names
          .map((id) => lang.key(affixes.rare(id)?.key ?? ""))
          .filter((name) => name !== "")
          .join(" ");
      default:
        return "";
    }
  }

  // The checks run from the most specific name down to the plain one. Special and magic names need
  // an identified item; "Superior" doesn't. A special name that can't be found falls through to
  // the later checks instead of leaving the title empty.
  function title(item: DecodedItem): { name: string; baseName: string } {
    // The table's own name serves when the language has no word for the code.
    const base = lang.key(item.code) || item.entry.name;
    const identified = (item.flags & ITEM_FLAG.identified) !== 0;
    const special = identified ? specialName(item) : "";
    if (special !== "") return { name: special, baseName: base };
    const superior = item.quality === ITEM_QUALITY.superior ? lang.key("Hiquality") : "";
    if (superior !== "") return { name: `${superior} ${base}`, baseName: "" };
    if (item.quality !== ITEM_QUALITY.magic || !identified) return { name: base, baseName: "" };
    const prefix = lang.key(affixes.magicPrefix(item.prefix)?.key ?? "");
    const suffix = lang.key(affixes.magicSuffix(item.suffix)?.key ?? "");
    // The game leaves a blank behind the name of an item that has a prefix alone.
    const name = `${prefix && `${prefix} `}${base}${suffix || prefix ? ` ${suffix}` : ""}`;
    return { name, baseName: "" };
  }

  /** The level that its quality asks for. */
  function qualityLevel(item: DecodedItem): number {
    // The leading 0 covers an empty list, for which `Math.max` would give minus infinity, and
    // nulls count as 0.
    const highest = (list: readonly (Affix | null)[]) => Math.max(0, ...list.map((affix) => affix?.levelReq ?? 0));
    switch (item.quality) {
      case ITEM_QUALITY.magic:
        return highest([affixes.magicPrefix(item.prefix), affixes.magicSuffix(item.suffix)]);
      case ITEM_QUALITY.rare:
        return highest(affixesOf(item));
      case ITEM_QUALITY.crafted: {
        // Empty places go first, because the number of affixes is itself part of the result.
        const named = affixesOf(item).filter((affix) => affix !== null);
        return Math.min(MOST_CRAFTED_LEVEL, highest(named) + CRAFTED_LEVELS_AN_AFFIX * named.length);
      }
      case ITEM_QUALITY.unique:
        return highest([affixes.unique(item.fileIndex)]);
      case ITEM_QUALITY.set:
        return highest([affixes.setItem(item.fileIndex)]);
      default:
        return 0;
    }
  }
  // The stat is added after the higher of the two requirements is chosen, and may be negative,
  // hence the outer limit at 0. With 9 from the affixes, 5 from the base and -3 from the stat, the
  // result is 6.
  const requiredLevel = (item: DecodedItem): number =>
    Math.max(0, Math.max(qualityLevel(item), item.entry.levelReq) + statOf(item, ITEM_STAT.levelReq));

  function damageLines(item: DecodedItem): Line[] {
    const { entry, statsRead } = item;
    // Inferior comes before ethereal, and each step cuts its fraction: 7 becomes 5, then 7 again.
    // `least` keeps an inferior weapon from falling to 0, so 1 stays 1, while a damage of 0
    // returns early and isn't raised to that minimum.
    const worn = (value: number, least: number) => {
      if (value === 0) return 0;
      const sound = item.quality === ITEM_QUALITY.inferior ? Math.max(least, Math.trunc((value * 3) / 4)) : value;
      return isEthereal(item) ? Math.trunc((sound * 3) / 2) : sound;
    };
    // The percentage applies to the base after wear, not to the added points: base 4 with 1 added
    // and 50 percent gives 4 + 1 + 2 = 7.
    const withStats = (base: number, added: number, percent: number) =>
      statsRead ? base + statOf(item, added) + percentOf(base, statOf(item, percent)) : base;
    // A weapon may get several lines, such as one for throwing and one for one hand. Throwing
    // damage is listed even when only its low value is set.
    return DAMAGES.filter(
      ({ low, high, label }) => entry[high] !== 0 || (label === WORD.throwDamage && entry[low] !== 0),
    ).map(({ label, low, high, stats: [least, most] }) => {
      const from = withStats(worn(entry[low], 1), least, ITEM_STAT.leastDamagePercent);
      const to = withStats(worn(entry[high], 2), most, ITEM_STAT.mostDamagePercent);
      const text = [lang.index(label), from, lang.index(WORD.to), to].join(" ");
      // The comparison is with the table's values, so inferior and ethereal weapons are coloured
      // too, not just those with damage stats. Before the stats are read the line stays white.
      const isChanged = statsRead && (from !== entry[low] || to !== entry[high]);
      return isChanged ? { text, colour: "v" } : white(text);
    });
  }

  function defenceLines(item: DecodedItem): Line[] {
    // The percentage is of the item's own defence, not of the table's range. With a defence of 20,
    // 5 added and 50 percent, the line shows 20 + 5 + 10 = 35.
    const added = statOf(item, ITEM_STAT.defence) + percentOf(item.defence, statOf(item, ITEM_STAT.defencePercent));
    const defence = item.defence + (item.statsRead ? added : 0);
    return defence > 0 && item.entry.maxAc > 0 ? [white(`${lang.index(WORD.defence)} ${defence}`)] : [];
  }

  function requirementLines(item: DecodedItem): Line[] {
    const { entry } = item;
    // The percentage is taken from the table's value, and the ethereal reduction comes after it. A
    // requirement of 30 at -20 percent is 24, and 14 when ethereal; the result stops at 0.
    const required = (value: number) => {
      const changed = item.statsRead ? percentOf(value, statOf(item, ITEM_STAT.requirementPercent)) : 0;
      return Math.max(0, value + changed - (isEthereal(item) ? ETHEREAL_EASE : 0));
    };
    const level = item.statsRead ? requiredLevel(item) : entry.levelReq;
    // Strength and dexterity lines depend on the table's value, not the reduced one, so an item
    // whose requirement has dropped to 0 still says so. A level requirement of 1 or less isn't
    // shown.
    return [
      ...(entry.reqStr !== 0 ? [white(`${lang.index(WORD.strength)} ${required(entry.reqStr)}`)] : []),
      ...(entry.reqDex !== 0 ? [white(`${lang.index(WORD.dexterity)} ${required(entry.reqDex)}`)] : []),
      ...(entry.level !== 0 && entry.speed >= SLOWEST && level > 1
        ? [white(`${lang.index(WORD.level)} ${level}`)]
        : []),
    ];
  }

  function conditionLines(item: DecodedItem): Line[] {
    const { entry, quantity, durability, durabilityMax } = item;
    // The item's own maximum must be above 0 as well as the table's durability, or the line would
    // read "0 of 0".
    const wears = entry.durability !== 0 && !entry.noDurability && durabilityMax !== 0;
    const left = [lang.index(WORD.durability), durability, lang.index(WORD.of), durabilityMax].join(" ");
    return [
      ...(entry.stackable ? [white(`${lang.index(WORD.quantity)} ${quantity}`)] : []),
      ...(wears && statOf(item, ITEM_STAT.indestructible) === 0 ? [white(left)] : []),
    ];
  }

  function flagLines(item: DecodedItem): Line[] {
    // Both words share one line, separated by a comma; the socket count follows its word directly.
    const words = [
      ...(isEthereal(item) ? [lang.index(WORD.ethereal)] : []),
      ...(item.flags & ITEM_FLAG.socketed ? [`${lang.index(WORD.socketed)}${spaceOf(lang)}(${item.sockets})`] : []),
    ];
    return words.length > 0 ? [blue(words.join(", "))] : [];
  }

  function lines(item: DecodedItem): readonly Line[] {
    // A compact item has a title but no lines.
    if (item.compact) return [];
    const weapon = isWeapon(item);
    const worded = weapon ? item.stats.filter(({ id }) => !DAMAGE_STATS.includes(id)) : item.stats;
    // This is the order on the tooltip: damage or defence, condition, requirements, properties,
    // then flags. The colours follow the same list, so lines must be reordered here and not after
    // `describe` splits text from colour.
    return [
      ...(weapon ? damageLines(item) : defenceLines(item)),
      ...conditionLines(item),
      ...requirementLines(item),
      ...(item.statsRead ? propertyLines(worded, context).map(blue) : []),
      ...flagLines(item),
    ];
  }

  return {
    /** Null when the bits make no item. */
    describe(bits: Uint8Array): ItemDescription | null {
      const item = decodeItemStream(bits, tables);
      // Returns before `title` and `lines`, which both read the item's table entry without
      // checking it.
      if (!item) return null;
      const worded = lines(item);
      return {
        ...title(item),
        quality: item.quality,
        flags: item.flags >>> 0,
        props: worded.map(({ text }) => text),
        propColours: worded.map(({ colour }) => colour),
      };
    },
  };
}

export type ItemText = ReturnType<typeof createItemText>;
