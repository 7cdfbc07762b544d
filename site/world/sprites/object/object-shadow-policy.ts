/** Decides whether a map object casts a shadow in its current mode: by the engine's table, or else by objects.txt. */
import type { Engine } from "../../../engine/engine.ts";
import { onFirstUse } from "../../../lib/memo.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { readTable } from "../../../lib/tables.ts";

export interface ObjectShadowDecision {
  readonly draw: boolean;
  readonly reason: "cof-shadow-layer" | "objects-blockslight-0" | "objects-drawunder-2" | "shadow-disabled";
  readonly drawUnder: number | null;
}

const MODES = 8;
/** The `DrawUnder` of an object that is drawn below the floor. */
const BELOW_FLOOR = 2;

function readShadowRows(read: ReadAsset) {
  const table = readTable(read, "objects", { skipLines: "empty" });
  const drawUnder = table.column("DrawUnder");
  const blocksLight = table.column("BlocksLight0");
  if (drawUnder < 0 || blocksLight < 0) throw new Error("Objects.txt lacks DrawUnder or BlocksLight0");
  return table.lines.map((_, row) => ({
    drawUnder: Number(table.cell(row, drawUnder)) || 0,
    blocksLight: Array.from({ length: MODES }, (_, mode) => Boolean(Number(table.cell(row, blocksLight + mode)))),
  }));
}

function decision(blocksLight: boolean, drawUnder: number): ObjectShadowDecision {
  if (!blocksLight) return { draw: false, reason: "objects-blockslight-0", drawUnder };
  if (drawUnder === BELOW_FLOOR) return { draw: false, reason: "objects-drawunder-2", drawUnder };
  return { draw: true, reason: "cof-shadow-layer", drawUnder };
}

export function createObjectShadowPolicy(read: ReadAsset, engine: Engine | null | undefined) {
  const rows = onFirstUse(() => readShadowRows(read));
  return {
    decide({ classId, mode }: { readonly classId: number; readonly mode: number }): ObjectShadowDecision {
      const packed = engine?.has("q9_client_object_shadow_row")
        ? engine.call("q9_client_object_shadow_row", classId, mode)
        : -1;
      if (packed >= 0) return decision((packed & 1) !== 0, packed >> 1);
      const row = rows()[classId];
      return row ? decision(row.blocksLight[mode] ?? false, row.drawUnder) : decision(true, 0);
    },
  };
}
