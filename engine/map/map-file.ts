/**
 * Reads the parts of a level's files that the rules need: the map's cells and objects, and a tile library's headers.
 */
import { type Ds1Object, decodeDs1, decodeDs1Cell } from "../../site/formats/ds1.ts";
import { DT1_HEADER, DT1_TILE_HEADER } from "../../site/formats/dt1.ts";
import { type RecordOf, viewOf } from "../../site/lib/record.ts";
import type { ReadFile } from "../rules/tables.ts";

/** What the map places: the hero's start (type 0), a person or monster, an object, or an exit to level `id`. */
export type ObjectPlacement = Ds1Object;

/** Names a tile of the level's libraries. */
export interface MapCell {
  readonly orientation: number;
  readonly mainIndex: number;
  readonly subIndex: number;
}

export const identityOf = ({ orientation, mainIndex, subIndex }: MapCell): string =>
  `${orientation}:${mainIndex}:${subIndex}`;

/** Layers hold a cell a tile, row by row, and null where nothing is drawn. */
export interface MapFile {
  readonly width: number;
  readonly height: number;
  readonly walls: readonly (readonly (MapCell | null)[])[];
  readonly floors: readonly (readonly (MapCell | null)[])[];
  readonly shadows: readonly (MapCell | null)[];
  /** Points are subtiles from the map's corner; flag 1: a monster is a champion, a chest is locked. */
  readonly objects: readonly ObjectPlacement[];
}

const SHADOW = 13;
/** Orientations that mark a place and are never drawn. */
const MARKERS = new Set([10, 11]);

export function readMapFile(bytes: Uint8Array): MapFile {
  const { width, height, walls, orientations, floors, shadow, objects } = decodeDs1(bytes);
  const cells = (layer: Uint32Array, orientation: (i: number) => number) =>
    Array.from(layer, (raw, i): MapCell | null => {
      const { prop1, mainIndex, subIndex } = decodeDs1Cell(raw);
      const isDrawn = prop1 !== 0 && raw >>> 31 === 0 && !MARKERS.has(orientation(i));
      return isDrawn ? { orientation: orientation(i), mainIndex, subIndex } : null;
    });
  return {
    width,
    height,
    walls: walls.map((layer, n) => cells(layer, (i) => orientations[n]?.[i] ?? 0)),
    floors: floors.map((layer) => cells(layer, () => 0)),
    shadows: cells(shadow, () => SHADOW),
    objects,
  };
}

export type TileHead = RecordOf<typeof DT1_TILE_HEADER>;

/** The tiles of a library in file order, without reading its pictures; none for a library that is not there. */
export function readTileHeads(readFile: ReadFile, path: string): readonly TileHead[] {
  const header = readFile(path, DT1_HEADER.size);
  if (header === undefined) return [];
  const { tileCount, tileHeadersOffset } = DT1_HEADER.read(viewOf(header));
  const offsetOf = (tile: number) => tileHeadersOffset + tile * DT1_TILE_HEADER.size;
  const view = viewOf(readFile(path, offsetOf(tileCount))!);
  return Array.from({ length: tileCount }, (_, tile) => DT1_TILE_HEADER.read(view, offsetOf(tile)));
}
