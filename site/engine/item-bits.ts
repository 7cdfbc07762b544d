/**
 * Reads and writes an item's bit stream, in two forms: the game server sends the wire form, character files and stash
 * pages hold the saved form. Reader and writer share one pass over the fields, so they can't disagree. Fields are
 * packed lowest bit first, without byte alignment.
 */

import { GOLD_CODE } from "./item-code.ts";
import { ITEM_FLAG, ITEM_MODE, ITEM_PAGE, ITEM_QUALITY } from "./values.ts";

export type ItemForm = "wire" | "saved";

/**
 * A property is a stat of the item; one that spans several stats (minimum, maximum, duration) holds all their values.
 */
export interface ItemProperty {
  readonly stat: number;
  readonly parameter: number;
  /** Values of the stats `stat`, `stat + 1` and so on. */
  readonly values: readonly number[];
}

export interface ItemBits {
  readonly flags: number;
  readonly mode: number;
  /** A point on the ground, a cell, or in the belt the slot. */
  readonly x: number;
  readonly y: number;
  readonly bodyLoc: number;
  readonly page: number;
  readonly code: string;
  /** Amount of a gold pile. */
  readonly gold: number;
  /** How many items sit in its sockets; in the saved form they follow it. */
  readonly filled: number;
  readonly seed: number;
  readonly level: number;
  readonly quality: number;
  readonly picture: number | null;
  readonly autoAffix: number | null;
  /** Row of the unique or set item, or the grade of a plain one. */
  readonly fileIndex: number;
  /** Of a magic item; a scroll's or a book's spell is its suffix. */
  readonly prefix: number;
  readonly suffix: number;
  /** Of a rare or crafted item. */
  readonly names: readonly [number, number];
  /** Its prefixes and suffixes in turn, three of each, 0 for none. */
  readonly affixes: readonly number[];
  readonly runeword: number;
  readonly owner: string;
  readonly defence: number;
  readonly durabilityMax: number;
  readonly durability: number;
  readonly quantity: number;
  readonly sockets: number;
  readonly properties: readonly ItemProperty[];
  /** Five lists of a set item, null where it has none. */
  readonly setProperties: readonly (readonly ItemProperty[] | null)[];
  readonly runewordProperties: readonly ItemProperty[];
}

export interface StatWidth {
  readonly saveBits: number;
  readonly saveAdd: number;
  readonly paramBits: number;
  readonly valShift: number;
}

/** What reading or writing an item needs to know of its kind. */
export interface ItemKind {
  readonly table: "weapons" | "armor" | "misc";
  readonly stackable: boolean;
  /** Its type and every type that one descends from. */
  readonly types: ReadonlySet<string>;
}

export interface ItemBitTables {
  /** Kinds by code, without blanks. */
  readonly kinds: Pick<ReadonlyMap<string, ItemKind>, "get">;
  /** By stat id. */
  readonly stats: readonly (StatWidth | undefined)[];
}

export const PLAIN_ITEM = Object.freeze<ItemBits>({
  flags: ITEM_FLAG.identified,
  mode: ITEM_MODE.stored,
  x: 0,
  y: 0,
  bodyLoc: 0,
  page: ITEM_PAGE.none,
  code: "",
  gold: 0,
  filled: 0,
  seed: 0,
  level: 1,
  quality: ITEM_QUALITY.normal,
  picture: null,
  autoAffix: null,
  fileIndex: 0,
  prefix: 0,
  suffix: 0,
  names: [0, 0],
  affixes: [0, 0, 0, 0, 0, 0],
  runeword: 0,
  owner: "",
  defence: 0,
  durabilityMax: 0,
  durability: 0,
  quantity: 0,
  sockets: 0,
  properties: [],
  setProperties: [null, null, null, null, null],
  runewordProperties: [],
});

const TAG = 0x4d4a; // "JM"
const FORMAT_VERSION = 101;
const END_OF_PROPERTIES = 511;
const LONGEST_SAVED_OWNER = 16;
/** Stats whose value is followed by the values of so many next stats. In a packet they have no parameter. */
const FOLLOWERS: Readonly<Partial<Record<number, number>>> = { 17: 1, 48: 1, 50: 1, 52: 1, 54: 2, 57: 2 };
/** These lead no list of the game's own, but a file that has them there stores the next value too. */
const SAVED_FOLLOWERS: typeof FOLLOWERS = { ...FOLLOWERS, 55: 1, 58: 1 };
/** Widths that the saved form fixes and the wire form takes from the stat's row. */
const SAVED_WIDTH = { defence: 11, durability: 9, durabilityMax: 8, sockets: 4 } as const;
const STAT_ROW = { defence: 31, durability: 72, durabilityMax: 73, sockets: 194 } as const;

/** A writer writes the value and returns it; a reader ignores the value and returns what it read. */
interface BitStream {
  field(width: number, value: number): number;
  /** Bits passed so far. */
  position(): number;
  /** A reader went past the last byte. */
  overrun(): boolean;
  /** Gets the stat of each property, and throws if it must be able to read it and can't. */
  checkStat?(stat: number, width: StatWidth | undefined, item: ItemBits): void;
}

export function writeItem(item: ItemBits, form: ItemForm, tables: ItemBitTables): Uint8Array {
  const bytes: number[] = [];
  let at = 0;
  const writer: BitStream = {
    field(width, value) {
      for (let bit = 0; bit < width; bit++, at++) {
        if (at % 8 === 0) bytes.push(0);
        bytes[at >> 3]! |= ((value >>> bit) & 1) << (at & 7);
      }
      return value;
    },
    position: () => at,
    overrun: () => false,
  };
  if (!walkItem(writer, item, form, tables)) throw new Error(`no item has the code "${item.code}"`);
  return Uint8Array.from(bytes);
}

/** The item at this byte and the byte behind it; null for an ear, an unknown code or a stream that is cut short. */
export function readItem(
  bytes: Uint8Array,
  form: ItemForm,
  tables: ItemBitTables,
  start = 0,
): { readonly item: ItemBits; readonly end: number } | null {
  const reader = bitReader(bytes, start);
  const item = walkItem(reader, PLAIN_ITEM, form, tables);
  return item === null || reader.overrun() ? null : { item, end: Math.ceil(reader.position() / 8) };
}

/**
 * Finds the end of a saved item, which holds no length, and how many items follow that sit in its sockets. Throws for
 * one that can't be read to its end.
 */
export function measureItem(bytes: Uint8Array, start: number, tables: ItemBitTables) {
  const reader = bitReader(bytes, start);
  const measure: BitStream = {
    ...reader,
    field(width, value) {
      const read = reader.field(width, value);
      if (reader.overrun()) throw new Error("item past end");
      return read;
    },
    checkStat(stat, width, { code, quality }) {
      if (!width?.saveBits) throw new Error(`bad stat ${stat} in ${code} q${quality}`);
    },
  };
  if (bitReader(bytes, start).field(16, 0) !== TAG) throw new Error(`item without JM tag at ${start}`);
  const item = walkItem(measure, PLAIN_ITEM, "saved", tables);
  return { end: Math.ceil(reader.position() / 8), filled: item?.filled ?? 0 };
}

function bitReader(bytes: Uint8Array, start: number): BitStream {
  let at = start * 8;
  return {
    field(width) {
      let value = 0;
      for (let bit = 0; bit < width; bit++, at++) value |= (((bytes[at >> 3] ?? 0) >> (at & 7)) & 1) << bit;
      return value >>> 0;
    },
    position: () => at,
    overrun: () => at > bytes.length * 8,
  };
}

/** The fields that can be read without any table: enough to place the item and draw it. */
export type ItemHead = Pick<
  ItemBits,
  "flags" | "mode" | "x" | "y" | "bodyLoc" | "page" | "code" | "gold" | "filled" | "level" | "quality"
>;

/** Reads the wire form; null for an ear and for a stream that is cut short. */
export function readItemHead(bytes: Uint8Array): ItemHead | null {
  const reader = bitReader(bytes, 0);
  const head = walkPlace(reader, PLAIN_ITEM, "wire");
  if (head === null || reader.overrun()) return null;
  const item = { ...PLAIN_ITEM, ...head };
  const { flags } = head;
  if (flags & ITEM_FLAG.compact)
    return wholeHead({ ...item, gold: head.code === GOLD_CODE ? walkGold(reader, item) : 0 });
  if (flags & ITEM_FLAG.lowQuality) return wholeHead({ ...item, quality: 0 });
  return wholeHead({ ...item, ...walkGrade(reader, item, "wire") });

  function wholeHead(read: ItemHead): ItemHead | null {
    return reader.overrun() ? null : read;
  }
}

function walkItem(bits: BitStream, item: ItemBits, form: ItemForm, tables: ItemBitTables): ItemBits | null {
  const saved = form === "saved";
  const optional = (width: number, value: number | null) =>
    bits.field(1, value === null ? 0 : 1) === 1 ? bits.field(width, value ?? 0) : null;

  const place = walkPlace(bits, item, form);
  const kind = place && tables.kinds.get(place.code);
  if (!kind) return null;
  const head = { ...item, ...place };
  const { flags, code } = head;

  if (flags & ITEM_FLAG.compact) {
    if (saved) bits.field(3, 0);
    else if (code === GOLD_CODE) return { ...head, gold: walkGold(bits, item) };
    return head;
  }

  const identified = (flags & ITEM_FLAG.identified) !== 0;
  const grade = walkGrade(bits, item, form);
  const { quality } = grade;
  const picture = optional(3, item.picture);
  const autoAffix = optional(11, item.autoAffix);
  const made = walkQuality(bits, item, quality, saved, identified, kind);
  const runeword = flags & ITEM_FLAG.runeword ? bits.field(16, item.runeword) : 0;
  const owner = flags & ITEM_FLAG.personalized ? walkOwner(bits, item.owner, saved) : "";
  const spell = saved && (code === "tbk" || code === "ibk") ? bits.field(5, item.suffix) : null;
  if (saved) bits.field(1, 0);

  const measure = (name: keyof typeof STAT_ROW, value: number) => {
    const stat = tables.stats[STAT_ROW[name]];
    const add = name === "sockets" ? 0 : (stat?.saveAdd ?? 0);
    return bits.field(saved ? SAVED_WIDTH[name] : (stat?.saveBits ?? 0), value + add) - add;
  };
  const defence = kind.table === "armor" ? measure("defence", item.defence) : 0;
  const durabilityMax = kind.table === "misc" ? 0 : measure("durabilityMax", item.durabilityMax);
  const durability = durabilityMax === 0 ? 0 : measure("durability", item.durability);
  const quantity = kind.stackable ? bits.field(9, item.quantity) : 0;
  const sockets = flags & ITEM_FLAG.socketed ? measure("sockets", item.sockets) : 0;
  const known = {
    ...head,
    ...grade,
    picture,
    autoAffix,
    ...made,
    runeword,
    owner,
    defence,
    durabilityMax,
    durability,
    quantity,
    sockets,
    ...(spell === null ? {} : { suffix: spell }),
  };
  if (!saved && !identified) return known;

  const setMask = item.setProperties.reduce((mask, list, i) => (list === null ? mask : mask | (1 << i)), 0);
  const mask = quality === ITEM_QUALITY.set ? bits.field(5, setMask) : 0;
  const list = (properties: readonly ItemProperty[]) => walkProperties(bits, properties, tables.stats, known, saved);
  return {
    ...known,
    properties: list(item.properties),
    setProperties: item.setProperties.map((properties, i) => (mask & (1 << i) ? list(properties ?? []) : null)),
    runewordProperties: flags & ITEM_FLAG.runeword ? list(item.runewordProperties) : [],
  };
}

/** Everything up to the code; null for an ear. */
function walkPlace(bits: BitStream, item: ItemBits, form: ItemForm) {
  const saved = form === "saved";
  if (saved && bits.field(16, TAG) !== TAG) return null;
  const flags = bits.field(32, item.flags);
  bits.field(10, FORMAT_VERSION);
  const mode = bits.field(3, item.mode);
  const onGround = !saved && (mode === ITEM_MODE.ground || mode === ITEM_MODE.dropping);
  const place = onGround ? walkPoint(bits, item) : walkCell(bits, item);
  if (flags & ITEM_FLAG.ear) {
    // In place of a code: the class, the level and the name of whom it was cut from.
    bits.field(3 + 7, 0);
    walkOwner(bits, "", saved);
    return null;
  }
  return { flags, mode, ...place, code: walkCode(bits, item.code) };
}

function walkGold(bits: BitStream, { gold }: ItemBits): number {
  const wide = bits.field(1, gold > 0xfff ? 1 : 0) === 1;
  return bits.field(wide ? 32 : 12, gold);
}

const walkGrade = (bits: BitStream, item: ItemBits, form: ItemForm) => ({
  filled: bits.field(3, item.filled),
  seed: form === "saved" ? bits.field(32, item.seed) : 0,
  level: bits.field(7, item.level),
  quality: bits.field(4, item.quality),
});

const walkPoint = (bits: BitStream, item: ItemBits) => ({
  x: bits.field(16, item.x),
  y: bits.field(16, item.y),
  bodyLoc: 0,
  page: ITEM_PAGE.none,
});

function walkCell(bits: BitStream, item: ItemBits) {
  const bodyLoc = bits.field(4, item.bodyLoc);
  const x = bits.field(4, item.x);
  const y = bits.field(4, item.y);
  const page = bits.field(3, item.page === ITEM_PAGE.none ? 0 : item.page + 1);
  return { x, y, bodyLoc, page: page === 0 ? ITEM_PAGE.none : page - 1 };
}

function walkCode(bits: BitStream, code: string): string {
  const padded = code.padEnd(4);
  const characters = [0, 1, 2, 3].map((i) => String.fromCharCode(bits.field(8, padded.charCodeAt(i))));
  return characters.join("").trimEnd();
}

/** On the wire a zero always ends the name; a saved name of the greatest length has none. */
function walkOwner(bits: BitStream, owner: string, saved: boolean): string {
  let read = "";
  while (!saved || read.length < LONGEST_SAVED_OWNER) {
    const character = bits.field(7, owner.charCodeAt(read.length) || 0);
    if (character === 0) break;
    read += String.fromCharCode(character);
  }
  return read;
}

/** The fields that depend on the quality. The wire form leaves out what an unidentified item hides. */
function walkQuality(
  bits: BitStream,
  item: ItemBits,
  quality: number,
  saved: boolean,
  identified: boolean,
  kind: ItemKind,
): Partial<ItemBits> {
  const revealed = saved || identified;
  if (saved && quality >= ITEM_QUALITY.crafted) return walkRare(bits, item, revealed);
  switch (quality) {
    case ITEM_QUALITY.inferior:
    case ITEM_QUALITY.superior:
      return { fileIndex: bits.field(3, item.fileIndex) };
    case ITEM_QUALITY.normal:
      return saved ? {} : walkPlain(bits, item, identified, kind.types);
    case ITEM_QUALITY.magic:
      return revealed ? { prefix: bits.field(11, item.prefix), suffix: bits.field(11, item.suffix) } : {};
    case ITEM_QUALITY.set:
    case ITEM_QUALITY.unique:
      return revealed ? { fileIndex: bits.field(12, item.fileIndex) } : {};
    case ITEM_QUALITY.rare:
    case ITEM_QUALITY.crafted:
      return walkRare(bits, item, revealed);
    case ITEM_QUALITY.tempered:
      return identified ? { names: walkNames(bits, item) } : {};
    default:
      return {};
  }
}

const walkNames = (bits: BitStream, { names: [first, second] }: ItemBits) =>
  [bits.field(8, first), bits.field(8, second)] as const;

const walkRare = (bits: BitStream, item: ItemBits, revealed: boolean): Partial<ItemBits> => ({
  names: revealed ? walkNames(bits, item) : item.names,
  affixes: item.affixes.map((id) => (bits.field(1, id === 0 ? 0 : 1) === 1 ? bits.field(11, id) : 0)),
});

function walkPlain(
  bits: BitStream,
  item: ItemBits,
  identified: boolean,
  types: ReadonlySet<string>,
): Partial<ItemBits> {
  let made: Partial<ItemBits> = {};
  if (types.has("char") && identified) {
    const isPrefix = bits.field(1, item.prefix === 0 ? 0 : 1) === 1;
    made = isPrefix ? { prefix: bits.field(11, item.prefix) } : { suffix: bits.field(11, item.suffix) };
  }
  if (types.has("body") && !types.has("play")) made = { ...made, fileIndex: bits.field(10, item.fileIndex) };
  if (types.has("scrl") || types.has("book")) made = { ...made, suffix: bits.field(5, item.suffix) };
  return made;
}

function walkProperties(
  bits: BitStream,
  properties: readonly ItemProperty[],
  stats: ItemBitTables["stats"],
  item: ItemBits,
  saved: boolean,
): readonly ItemProperty[] {
  const walked: ItemProperty[] = [];
  for (;;) {
    const property = properties[walked.length];
    const stat = bits.field(9, property?.stat ?? END_OF_PROPERTIES);
    if (stat === END_OF_PROPERTIES) return walked;
    const row = stats[stat];
    bits.checkStat?.(stat, row, item);
    // An empty stretch of bits reads as stat 0 over and over.
    const isEmpty = !saved && stat === 0 && walked.at(-1)?.stat === 0;
    if (row === undefined || isEmpty || bits.overrun()) return walked;
    const followers = (saved ? SAVED_FOLLOWERS : FOLLOWERS)[stat] ?? 0;
    const parameter = saved || followers === 0 ? bits.field(row.paramBits, property?.parameter ?? 0) : 0;
    const values = Array.from({ length: 1 + followers }, (_, i) => {
      const { saveBits, saveAdd, valShift } = stats[stat + i] ?? row;
      const shift = followers === 0 ? valShift : 0;
      return (bits.field(saveBits, ((property?.values[i] ?? 0) >> shift) + saveAdd) - saveAdd) << shift;
    });
    walked.push({ stat, parameter, values });
  }
}
