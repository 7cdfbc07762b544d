/** The engine's light map: the intensity of the 48 × 48 subtiles around the player. */

import type { Engine } from "../../engine/engine.ts";
import { recordAt } from "../../engine/engine-records.ts";
import { LIGHTMAP_BLOCK } from "../../engine/records/terrain.ts";
import { clamp } from "../../lib/numbers.ts";

export type Rgb = readonly [red: number, green: number, blue: number];

/** The plain data of a light map, which can be sent to a worker. */
export interface LightmapData {
  /** The subtile of the first cell. */
  readonly origin: readonly [x: number, y: number];
  readonly ambient: number;
  readonly sources: number;
  /** For each listed source, the engine's five values and then its guid. */
  readonly list: readonly (readonly number[])[];
  readonly colours: readonly Rgb[];
  readonly cells: Uint8Array;
  readonly blocked: Uint8Array;
  readonly ambientColour: Rgb;
  readonly cellColours: Uint8Array;
}

/** The lookups take whole subtiles; outside the map they read the nearest edge cell. */
export interface SessionLightmap extends LightmapData {
  readonly at: (x: number, y: number) => number;
  readonly colourAt: (x: number, y: number) => Rgb;
  /** The 8 × 8 cells that light the floor whose corner is (a, b), from one cell before that corner. */
  readonly grid: (a: number, b: number) => Uint8Array;
}

export const GRID_SIDE = 8;
const MAP_SIDE = 48;
/** In place of an ambient intensity: the engine chooses. */
const ENGINE_AMBIENT = -1;

/** Only scripts change these. */
export interface LightmapOptions {
  /** In place of the engine's own ambient intensity. */
  readonly ambientOverride?: number;
  /** Walls block the light of units as they do that of objects. */
  readonly occludeUnits?: boolean;
  /** 0 also shortens the light radius of other units, 2 is `occludeUnits`. */
  readonly tier?: number;
}

const clampToMap = (cell: number) => clamp(cell, 0, MAP_SIDE - 1);
const unpack = (colour: number): Rgb => [colour & 255, (colour >> 8) & 255, (colour >> 16) & 255];

export function createLightmap(data: LightmapData): SessionLightmap {
  const { cells, cellColours } = data;
  const [left, top] = data.origin;
  const cellAt = (x: number, y: number) => clampToMap(y - top) * MAP_SIDE + clampToMap(x - left);
  return {
    ...data,
    at: (x, y) => cells[cellAt(x, y)]!,
    colourAt(x, y) {
      const at = 3 * cellAt(x, y);
      return [cellColours[at]!, cellColours[at + 1]!, cellColours[at + 2]!];
    },
    grid(a, b) {
      const grid = new Uint8Array(GRID_SIDE * GRID_SIDE);
      for (let j = 0; j < GRID_SIDE; j++) {
        for (let i = 0; i < GRID_SIDE; i++) grid[j * GRID_SIDE + i] = cells[cellAt(a - 1 + i, b - 1 + j)]!;
      }
      return grid;
    },
  };
}

/** A copy of the local or the joined game's light map; null when the engine has none. */
export function readSessionLightmap(
  engine: Engine,
  exportName: "q9_session_lightmap" | "q9_realm_client_lightmap" = "q9_session_lightmap",
  { ambientOverride = ENGINE_AMBIENT, occludeUnits = true, tier = occludeUnits ? 2 : 1 }: LightmapOptions = {},
): SessionLightmap | null {
  const address = engine.has(exportName) ? engine.address(exportName, ambientOverride, tier) : 0;
  const block = recordAt(engine, LIGHTMAP_BLOCK, address);
  if (!block) return null;
  const listed = Math.max(0, block.sources);
  return createLightmap({
    origin: [block.originX, block.originY],
    ambient: block.ambient,
    sources: block.sources,
    list: block.sourceWords.slice(0, listed).map((words, i) => [...words, block.sourceGuids[i]!]),
    colours: block.sourceColours.slice(0, listed).map(unpack),
    cells: block.cells,
    blocked: block.blocked,
    ambientColour: unpack(block.ambientColour),
    cellColours: block.cellColours,
  });
}

/** The opacity of a unit that stands on a cell of this intensity. */
export const unitLightAlpha = (intensity = 0): number => clamp(Math.trunc(intensity) || 0, 0, 255) / 255;
