/** The levels table: how each level's map is drawn and whether it rains there. */

import { onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { numberCell, readRows, textCell } from "./rows.ts";

/** Both return −1 for a level that the file lacks. */
export interface LevelTable {
  levelType(levelId: number): number;
  rain(levelId: number): number;
}

export function createLevelTable(read: ReadAsset): LevelTable {
  const rows = onFirstUse(
    () =>
      new Map(
        readRows(read, "levels")
          .filter((row) => textCell(row, "id") !== "")
          .map((row) => [numberCell(row, "id", -1), row]),
      ),
  );
  const cellOf = (levelId: number, column: string, otherwise: number) => {
    const row = rows().get(levelId);
    return row ? numberCell(row, column, otherwise) : -1;
  };
  return {
    levelType: (levelId) => cellOf(levelId, "leveltype", -1),
    rain: (levelId) => cellOf(levelId, "rain", 0),
  };
}
