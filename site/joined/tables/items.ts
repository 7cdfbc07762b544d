/** What the game's tables say of each kind of item, and which types of items descend from which. */

import { codeNumber } from "../../engine/item-code.ts";
import { getOrCreate, onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { flagCell, numberCell, type Row, readRows, textCell } from "./rows.ts";

export type ItemKind = "weapons" | "armor" | "misc";

export interface ItemTable {
  /** By the four characters as a number. */
  byCode(code: number): ItemEntry | null;
  byClass(classId: number): ItemEntry | null;
}

export interface ItemTypeTable {
  /** The type itself and all that it descends from. */
  lineage(type: string): ReadonlySet<string>;
  is(type: string, wanted: string): boolean;
}

export type ItemEntry = Readonly<ReturnType<typeof itemEntry>>;

const itemEntry = (row: Row, kind: ItemKind, classId: number) => ({
  classId,
  kind,
  code: textCell(row, "code"),
  name: textCell(row, "name"),
  /** A code of the item types. */
  type: textCell(row, "type"),
  flippyFile: textCell(row, "flippyfile"),
  invFile: textCell(row, "invfile"),
  invWidth: numberCell(row, "invwidth") || 1,
  invHeight: numberCell(row, "invheight") || 1,
  wclass: textCell(row, "wclass"),
  twoHandedWclass: textCell(row, "2handedwclass"),
  twoHanded: flagCell(row, "2handed"),
  /** Record of the belt that it is, else −1. */
  belt: kind === "armor" ? numberCell(row, "belt", -1) : -1,
  level: numberCell(row, "level"),
  levelReq: numberCell(row, "levelreq"),
  reqStr: numberCell(row, "reqstr"),
  reqDex: numberCell(row, "reqdex"),
  minAc: numberCell(row, "minac"),
  maxAc: numberCell(row, "maxac"),
  minDam: numberCell(row, "mindam"),
  maxDam: numberCell(row, "maxdam"),
  minDam2: numberCell(row, "2handmindam"),
  maxDam2: numberCell(row, "2handmaxdam"),
  minMis: numberCell(row, "minmisdam"),
  maxMis: numberCell(row, "maxmisdam"),
  durability: numberCell(row, "durability"),
  speed: numberCell(row, "speed"),
  noDurability: flagCell(row, "nodurability"),
  stackable: flagCell(row, "stackable"),
  useable: numberCell(row, "useable"),
  unique: numberCell(row, "unique"),
  quest: numberCell(row, "quest"),
});

/** Class ids count the items of the three files, one after the other. */
export function createItemTable(read: ReadAsset): ItemTable {
  const load = onFirstUse(() => {
    const entries = (["weapons", "armor", "misc"] as const)
      .flatMap((kind) => readRows(read, kind).map((row) => ({ kind, row })))
      .filter(({ row }) => textCell(row, "code") !== "")
      .map(({ kind, row }, classId) => itemEntry(row, kind, classId));
    return { entries, byCode: new Map(entries.map((entry) => [codeNumber(entry.code), entry])) };
  });
  return {
    byCode: (code) => load().byCode.get(code >>> 0) ?? null,
    byClass: (classId) => load().entries[classId] ?? null,
  };
}

export function createItemTypeTable(read: ReadAsset): ItemTypeTable {
  const parents = onFirstUse(
    () =>
      new Map(
        readRows(read, "itemtypes")
          .filter((row) => textCell(row, "code") !== "")
          .map((row) => [textCell(row, "code"), ["equiv1", "equiv2"].map((column) => textCell(row, column))]),
      ),
  );
  const lineages = new Map<string, ReadonlySet<string>>();
  function findLineage(type: string): ReadonlySet<string> {
    const types = new Set([type]);
    // A set that grows while it is walked: its new members are walked too, and none twice.
    for (const each of types) {
      for (const parent of parents().get(each) ?? []) if (parent !== "") types.add(parent);
    }
    return types;
  }
  const lineage = (type: string) => getOrCreate(lineages, type, () => findLineage(type));
  return { lineage, is: (type, wanted) => lineage(type).has(wanted) };
}
