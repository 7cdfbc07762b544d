/** The `.ma0` file that keeps a character's automap between games. The page reads it; the engine writes it. */
import type { Engine } from "../../engine/engine.ts";
import { MA0_CELL, MA0_CHUNK, MA0_FILE } from "../../engine/records/engine-files.ts";
import { AUTOMAP_SAVE_CELL, type AutomapSaveCell } from "../../engine/records/hud.ts";
import { viewOf } from "../../lib/record.ts";

/** The point is in pixels of the full-size map. */
export interface SavedCell {
  readonly frame: number;
  readonly x: number;
  readonly y: number;
  readonly wall: boolean;
}

/** By layer number. */
export type SavedLayers = ReadonlyMap<number, readonly SavedCell[]>;

const MOST_CHUNKS = 1000;
const LEAST_CAPACITY = 0x10000;

/** Never throws: damage ends the layer that it is in. */
export function parseMa0(bytes: Uint8Array): SavedLayers {
  if (bytes.length < MA0_FILE.size) return new Map();
  const view = viewOf(bytes);
  const layers = MA0_FILE.read(view).layers.map((first, layer) => [layer, readChain(view, first)] as const);
  return new Map(layers.filter(([, cells]) => cells.length > 0));
}

function readChain(view: DataView, first: number): SavedCell[] {
  const cells: SavedCell[] = [];
  // A chain that leads back into itself has nothing more to give.
  const visited = new Set<number>();
  let at = first;
  while (at !== 0 && !visited.has(at) && visited.size < MOST_CHUNKS && MA0_CHUNK.matches(view, at)) {
    visited.add(at);
    const { next, floorBytes, wallBytes } = MA0_CHUNK.read(view, at);
    const floors = Math.floor(floorBytes / MA0_CELL.size);
    const count = floors + Math.floor(wallBytes / MA0_CELL.size);
    const start = at + MA0_CHUNK.size;
    if (start + count * MA0_CELL.size > view.byteLength) break;
    for (let i = 0; i < count; i++)
      cells.push({ ...MA0_CELL.read(view, start + i * MA0_CELL.size), wall: i >= floors });
    at = next;
  }
  return cells;
}

/** Null without cells, and when the engine writes no file. */
export function composeMa0(engine: Engine, cells: readonly AutomapSaveCell[]): Uint8Array | null {
  if (cells.length === 0 || !engine.has("q9_session_save_ma0")) return null;
  // Enough even for an engine that gives every cell a chunk of its own.
  const capacity = Math.max(LEAST_CAPACITY, MA0_FILE.size + cells.length * (MA0_CHUNK.size + MA0_CELL.size));
  return engine.withScratch(cells.length * AUTOMAP_SAVE_CELL.size, (input) => {
    const view = engine.view(input, cells.length * AUTOMAP_SAVE_CELL.size);
    for (const [i, cell] of cells.entries()) AUTOMAP_SAVE_CELL.write(view, i * AUTOMAP_SAVE_CELL.size, cell);
    return engine.withScratch(capacity, (out) => {
      const length = engine.call("q9_session_save_ma0", BigInt(input), cells.length, BigInt(out), capacity);
      return length > 0 ? engine.copy(out, length) : null;
    });
  });
}
