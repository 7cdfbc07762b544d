/** Exports that write the hero's save file and his automap files. */
import { MA0_CELL, MA0_CHUNK, MA0_FILE } from "../../../site/engine/records/engine-files.ts";
import { AUTOMAP_SAVE_CELL, type AutomapSaveCell } from "../../../site/engine/records/hud.ts";
import { groupBy } from "../../../site/lib/group-by.ts";
import { joinBytes } from "../../../site/lib/record.ts";
import { toExpansion } from "../../server/save.ts";
import type { EngineContext, Exports } from "../exports.ts";

const ERROR = { none: 0, noGame: 1, tooLong: 2 };
const BIG_STASH = { columns: 10, rows: 10 };
const LAYERS = 100;

export const sessionSaveExports = ({ memory, data, local }: EngineContext): Exports => {
  let error = ERROR.none;

  return {
    q9_session_save_q9s(out, capacity) {
      const { session } = local;
      const length = session ? memory.put(out, session.server.saveHero(session.hero), capacity) : 0;
      error = length > 0 ? ERROR.none : session ? ERROR.tooLong : ERROR.noGame;
      return length;
    },
    q9_session_save_q9s_error: () => error,

    q9_session_convert_expansion(file, length, _difficulty, out, capacity) {
      const converted = toExpansion(memory.HEAPU8.slice(file, file + length));
      return converted ? memory.put(out, converted, capacity) : 0;
    },

    q9_session_save_ma0(cells, count, out, capacity) {
      const read = Array.from({ length: count }, (_, i) =>
        AUTOMAP_SAVE_CELL.read(memory.view, cells + i * AUTOMAP_SAVE_CELL.size),
      );
      return count > 0 ? memory.put(out, mapFile(read), capacity) : 0;
    },

    /** The tables must be there, since the smaller stash is theirs. */
    q9_session_configure_coffrel_stash_grid(isBig, isAlone) {
      if (data.rows.levels.size === 0) return 0;
      local.setStashGrid(isBig && isAlone ? BIG_STASH : null);
      return 1;
    },
  };
};

/** One chunk a layer, its floors before its walls. */
function mapFile(cells: readonly AutomapSaveCell[]): Uint8Array {
  const layers: number[] = new Array(LAYERS).fill(0);
  const parts: Uint8Array[] = [];
  let size = MA0_FILE.size;
  const groups = [...groupBy(cells, (cell) => cell.layer)].sort(([a], [b]) => a - b);
  for (const [layer, own] of groups) {
    const [floors, walls] = [own.filter(({ wall }) => wall === 0), own.filter(({ wall }) => wall !== 0)];
    const [floorBytes, wallBytes] = [floors.length * MA0_CELL.size, walls.length * MA0_CELL.size];
    const head = MA0_CHUNK.bytes({ layer, floorBytes, wallBytes });
    const chunk = joinBytes([head, ...[...floors, ...walls].map(MA0_CELL.bytes)]);
    layers[layer] = size;
    parts.push(chunk);
    size += chunk.length;
  }
  return joinBytes([MA0_FILE.bytes({ layers }), ...parts]);
}
