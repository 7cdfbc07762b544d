/** Where the grids, the worn items and the belt's boxes lie in the panels. */

import { CLASS_NAMES } from "../../engine/values.ts";
import { onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { numberCell, type Row, readRows, textCell } from "./rows.ts";

/** Each record stands twice in its file, for the small picture first and then for the 800×600 one. */
const INVENTORY_RECORDS_PER_RESOLUTION = 16;
const BELTS_PER_RESOLUTION = 7;

/** The numbers of a grid, in this order. */
const INVENTORY_COLUMNS: readonly string[] = Object.freeze([
  "invleft",
  "invright",
  "invtop",
  "invbottom",
  "gridx",
  "gridy",
  "gridleft",
  "gridright",
  "gridtop",
  "gridbottom",
  "gridboxwidth",
  "gridboxheight",
]);

/** The places of worn items; each has six numbers. */
const COMPONENT_PREFIX = ["rarm", "torso", "larm", "head", "neck", "rhand", "lhand", "belt", "feet", "gloves"];
const COMPONENT_COLUMNS = COMPONENT_PREFIX.flatMap((place) =>
  ["left", "right", "top", "bottom", "width", "height"].map((side) => place + side),
);

export interface InventoryTable {
  gridAt(record: number, higherRes?: boolean | number): readonly number[] | null;
  /** By the record's name, in any letter case. */
  grid(name: string): readonly number[] | null;
  components(name: string): readonly number[] | null;
  /** Name of a class's record, or null for no class. */
  playerRow(classId: number, expansion?: boolean): string | null;
}

export interface BeltBox {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
}

export interface BeltTable {
  boxes(record: number, higherRes?: boolean | number): readonly BeltBox[] | null;
}

export function createInventoryTable(read: ReadAsset): InventoryTable {
  const rows = onFirstUse(() => readRows(read, "inventory"));
  const named = (name: string) => rows().find((row) => textCell(row, "class").toLowerCase() === name.toLowerCase());
  const numbers = (row: Row | undefined, columns: readonly string[]) =>
    row ? columns.map((column) => numberCell(row, column)) : null;
  return {
    gridAt: (record, higherRes = 1) =>
      numbers(rows()[record + (higherRes ? INVENTORY_RECORDS_PER_RESOLUTION : 0)], INVENTORY_COLUMNS),
    grid: (name) => numbers(named(name), INVENTORY_COLUMNS),
    components: (name) => numbers(named(name), COMPONENT_COLUMNS),
    playerRow(classId, expansion = true) {
      const name = CLASS_NAMES[classId]?.toLowerCase();
      if (name === undefined) return null;
      return expansion && named(`${name}2`) ? `${name}2` : name;
    },
  };
}

export function createBeltTable(read: ReadAsset): BeltTable {
  const rows = onFirstUse(() => readRows(read, "belts"));
  return {
    boxes(record, higherRes = 1) {
      const row = rows()[BELTS_PER_RESOLUTION * Number(higherRes) + record];
      if (!row) return null;
      const side = (box: number, name: string) => numberCell(row, `box${box}${name}`);
      return Array.from({ length: numberCell(row, "numboxes") }, (_, i) => ({
        left: side(i + 1, "left"),
        right: side(i + 1, "right"),
        top: side(i + 1, "top"),
        bottom: side(i + 1, "bottom"),
      }));
    },
  };
}
