/** Tables of how item stats are stored and displayed, and of the names of affixes, unique items and set items. */

import { onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { numberCell, type Row, readRows, textCell } from "./rows.ts";

export interface ItemStatTable {
  get(id: number): ItemStat | null;
  /** By id, with gaps where no row gives one. */
  readonly all: readonly (ItemStat | undefined)[];
}

/** `key` names a text of the string tables. */
export interface Affix {
  readonly key: string;
  readonly levelReq: number;
}

export interface AffixTable {
  magicPrefix(id: number): Affix | null;
  magicSuffix(id: number): Affix | null;
  rare(id: number): Pick<Affix, "key"> | null;
  unique(id: number): Affix | null;
  setItem(id: number): Affix | null;
}

export type ItemStat = Readonly<ReturnType<typeof itemStat>>;

const itemStat = (row: Row, id: number) => ({
  id,
  name: textCell(row, "stat"),
  // How an item's bits store a value.
  saveBits: numberCell(row, "save bits"),
  saveAdd: numberCell(row, "save add"),
  paramBits: numberCell(row, "save param bits"),
  valShift: numberCell(row, "valshift"),
  // How a tooltip line displays it; the texts are keys of the string tables.
  priority: numberCell(row, "descpriority"),
  func: numberCell(row, "descfunc"),
  val: numberCell(row, "descval"),
  strPos: textCell(row, "descstrpos"),
  strNeg: textCell(row, "descstrneg"),
  str2: textCell(row, "descstr2"),
  // The wording of a whole group of stats that are alike.
  group: numberCell(row, "dgrp"),
  groupFunc: numberCell(row, "dgrpfunc"),
  groupVal: numberCell(row, "dgrpval"),
  groupStrPos: textCell(row, "dgrpstrpos"),
  groupStrNeg: textCell(row, "dgrpstrneg"),
  groupStr2: textCell(row, "dgrpstr2"),
  // How it grows with another stat of the hero; `opBase` −1: it doesn't.
  op: numberCell(row, "op"),
  opParam: numberCell(row, "op param"),
  opBase: numberCell(row, "op base", -1),
});

/** Some editions of the tables head the ids "*ID", a heading that the game itself passes over. */
export const idCell = (row: Row, otherwise: number): number => numberCell(row, "*id" in row ? "*id" : "id", otherwise);

export function createItemStatTable(read: ReadAsset): ItemStatTable {
  const stats = onFirstUse(() => {
    const byId: ItemStat[] = [];
    readRows(read, "itemstatcost").forEach((row, place) => {
      const id = idCell(row, place);
      if (textCell(row, "stat") !== "") byId[id] = itemStat(row, id);
    });
    return byId;
  });
  return {
    get: (id) => stats()[id] ?? null,
    get all() {
      return stats();
    },
  };
}

export function createAffixTable(read: ReadAsset): AffixTable {
  const table = (name: string) =>
    onFirstUse(() => readRows(read, name).filter((row) => (row.name ?? row.index) !== "Expansion"));
  const prefixes = table("magicprefix");
  const suffixes = table("magicsuffix");
  const uniques = table("uniqueitems");
  const setItems = table("setitems");
  const rareSuffixes = table("raresuffix");
  const rarePrefixes = table("rareprefix");

  const affixOf = (row: Row | undefined): Affix | null =>
    row ? { key: textCell(row, "name"), levelReq: numberCell(row, "levelreq") } : null;
  const namedItem = (row: Row | undefined): Affix | null =>
    row ? { key: textCell(row, "index"), levelReq: numberCell(row, "lvl req") } : null;

  return {
    magicPrefix: (id) => affixOf(prefixes()[id - 1]),
    magicSuffix: (id) => affixOf(suffixes()[id - 1]),
    /** The second halves of rare names come first, the first halves after them. */
    rare(id) {
      const row = rareSuffixes()[id - 1] ?? rarePrefixes()[id - 1 - rareSuffixes().length];
      return row ? { key: textCell(row, "name") } : null;
    },
    unique: (id) => namedItem(uniques()[id]),
    setItem: (id) => namedItem(setItems()[id]),
  };
}
