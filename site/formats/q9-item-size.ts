/**
 * Computes the byte size of a stored item. Its bit stream has no length field, so every field must be read to find the
 * end; field widths come from the game's tables.
 */
import { type Table, tableOf } from "../lib/tables.ts";

interface StatRule {
  readonly bits: number;
  readonly enc: number;
  readonly pbits: number;
  /** The stat whose value is stored right behind this one's. */
  readonly next?: number;
}

export interface ItemSizeTables {
  /** By stat id. */
  readonly stats: readonly StatRule[];
  /** Item codes. */
  readonly armor: ReadonlySet<string>;
  readonly weapon: ReadonlySet<string>;
  readonly stack: ReadonlySet<string>;
}

/** Stats that are stored with the one after them: least and most damage, and how long it lasts. */
const FOLLOWED: ReadonlySet<number> = new Set([17, 48, 50, 52, 54, 55, 57, 58]);

const tableWithoutGaps = (text: string): Table => tableOf(text, { skipLines: "empty" });

export function itemTables(statCostTxt: string, armorTxt: string, weaponsTxt: string, miscTxt: string): ItemSizeTables {
  const [statCost, armor, weapons, misc] = [statCostTxt, armorTxt, weaponsTxt, miscTxt].map(tableWithoutGaps) as [
    Table,
    Table,
    Table,
    Table,
  ];
  const codes = (table: Table) => table.rows.map((_, row) => table.text(row, "code"));
  const stackable = (table: Table) => codes(table).filter((_, row) => table.text(row, "stackable") === "1");
  return {
    stats: statCost.rows.map((_, id) => ({
      bits: statCost.number(id, "Save Bits"),
      enc: statCost.number(id, "Encode"),
      pbits: statCost.number(id, "Save Param Bits"),
      ...(FOLLOWED.has(id) ? { next: id + 1 } : {}),
    })),
    armor: new Set(codes(armor)),
    weapon: new Set(codes(weapons)),
    stack: new Set([...stackable(weapons), ...stackable(misc)]),
  };
}

const TAG = 0x4d4a;
const SOCKETED = 0x800;
const EAR = 0x10000;
const SIMPLE = 0x200000;
const PERSONALIZED = 0x1000000;
const RUNEWORD = 0x4000000;

const SET_QUALITY = 5;
const END_OF_PROPERTIES = 511;
const MAX_LINKS = 4;

/** Returns a function that measures the item at an offset, including the items in its sockets. */
export function itemSizer(tables: ItemSizeTables) {
  return (bytes: Uint8Array, offset: number): number => {
    const item = measure(tables, bytes, offset);
    let size = item.size;
    for (let i = 0; i < item.socketed; i++) size += measure(tables, bytes, offset + size).size;
    return size;
  };
}

function measure(tables: ItemSizeTables, bytes: Uint8Array, offset: number) {
  const start = offset * 8;
  const end = bytes.length * 8;
  let at = start;
  const skip = (count: number) => {
    at += count;
    if (at > end) throw new Error("item past end");
  };
  const read = (count: number): number => {
    skip(count);
    let value = 0;
    for (let bit = 0; bit < count; bit++) {
      const from = at - count + bit;
      value |= ((bytes[from >>> 3]! >> (from & 7)) & 1) << bit;
    }
    return value;
  };
  const skipIfSet = (count: number) => {
    if (read(1) === 1) skip(count);
  };
  const skipName = () => {
    for (let letters = 0; letters < 16 && read(7) !== 0; letters++);
  };

  if (read(16) !== TAG) throw new Error(`item without JM tag at ${offset}`);
  const flags = read(32);
  skip(10 + 18);
  let code = "";
  let socketed = 0;
  if (flags & EAR) {
    skip(3 + 7);
    skipName();
  } else {
    code = String.fromCharCode(read(8), read(8), read(8), read(8)).replaceAll(" ", "");
    socketed = read(3);
  }
  const done = () => ({ size: Math.ceil((at - start) / 8), socketed });
  if (flags & SIMPLE) return { ...done(), socketed: 0 };

  skip(32 + 7);
  const quality = read(4);
  skipIfSet(3);
  skipIfSet(11);
  if (quality === 1 || quality === 3) skip(3);
  else if (quality === 4) skip(22);
  else if (quality === SET_QUALITY || quality === 7) skip(12);
  else if (quality === 6 || quality >= 8) {
    skip(16);
    for (let affix = 0; affix < 6; affix++) skipIfSet(11);
  }
  if (flags & RUNEWORD) skip(16);
  if (flags & PERSONALIZED) skipName();
  if (code === "tbk" || code === "ibk") skip(5);
  skip(1);
  if (tables.armor.has(code)) skip(11);
  if ((tables.armor.has(code) || tables.weapon.has(code)) && read(8) !== 0) skip(9);
  if (tables.stack.has(code)) skip(9);
  if (flags & SOCKETED) skip(4);
  const setLists = quality === SET_QUALITY ? read(5) : 0;

  const skipProperties = () => {
    for (let id = read(9); id !== END_OF_PROPERTIES; id = read(9)) {
      const ruleOf = (stat: number): StatRule => {
        const rule = tables.stats[stat];
        if (!rule) throw new Error(`bad stat ${stat} in ${code} q${quality}`);
        return rule;
      };
      const { bits, enc, pbits, next } = ruleOf(id);
      if (bits === 0 || enc === 4) throw new Error(`bad stat ${id} in ${code} q${quality}`);
      if (enc === 2) skip(6 + 10 + bits);
      else if (enc === 3) skip(6 + 10 + 8 + 8);
      else skip(pbits + bits);
      let link = next;
      for (let links = 0; link !== undefined && links < MAX_LINKS; links++) {
        const linked = ruleOf(link);
        skip(linked.bits);
        link = linked.next;
      }
    }
  };
  skipProperties();
  for (let list = 0; list < 5; list++) if (setLists & (1 << list)) skipProperties();
  if (flags & RUNEWORD) skipProperties();
  return done();
}
