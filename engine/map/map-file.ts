/**
 * The two files that a level is built from, as far as the rules of the world read them: the map with
 * its cells and what stands on it, and of a tile library the headers without the pictures.
 */
import { i32, nested, raw, record, u8, u16, u32, viewOf } from "../../site/lib/record.ts";

export interface MapCell {
  readonly orientation: number;
  readonly mainIndex: number;
  readonly subIndex: number;
}

/** What the map places: the hero's start (type 0), a person or monster, an object, or an exit to level `id`. */
export interface MapObject {
  readonly type: number;
  readonly id: number;
  /** Subtiles from the map's corner. */
  readonly x: number;
  readonly y: number;
  /** 1: a monster is a champion, a chest is locked. */
  readonly flags: number;
}

/** Layers hold a cell a tile, row by row, and null where nothing is drawn. */
export interface MapFile {
  readonly width: number;
  readonly height: number;
  readonly walls: readonly (readonly (MapCell | null)[])[];
  readonly floors: readonly (readonly (MapCell | null)[])[];
  readonly shadows: readonly (MapCell | null)[];
  readonly objects: readonly MapObject[];
}

const FORMAT = 18;
const SHADOW = 13;
/** Orientations that mark a place and are never drawn. */
const MARKERS = new Set([10, 11]);

export function readMapFile(bytes: Uint8Array): MapFile {
  const view = viewOf(bytes);
  let at = 0;
  const word = () => {
    at += 4;
    return view.getUint32(at - 4, true);
  };
  if (word() !== FORMAT) throw new RangeError("the map has an unknown format");
  const width = word() + 1;
  const height = word() + 1;
  at += 8; // the act and the way of substitution
  for (let libraries = word(); libraries > 0; libraries--) at = bytes.indexOf(0, at) + 1;
  const wallLayers = word();
  const floorLayers = word();

  const words = () => Array.from({ length: width * height }, word);
  const cells = (layer: readonly number[], orientation: (cell: number) => number) =>
    layer.map((value, i): MapCell | null => {
      const drawn = (value & 0xff) !== 0 && value >>> 31 === 0 && !MARKERS.has(orientation(i));
      return drawn
        ? { orientation: orientation(i), mainIndex: (value >>> 20) & 0x3f, subIndex: (value >>> 8) & 0xff }
        : null;
    });
  const walls = Array.from({ length: wallLayers }, () => {
    const layer = words();
    const orientations = words();
    return cells(layer, (i) => orientations[i] as number);
  });
  const floors = Array.from({ length: floorLayers }, () => cells(words(), () => 0));
  const shadows = cells(words(), () => SHADOW);
  const objects = Array.from({ length: word() }, () => ({
    type: word(),
    id: word(),
    x: word(),
    y: word(),
    flags: word(),
  }));
  return { width, height, walls, floors, shadows, objects };
}

const LIBRARY_HEAD = record(276, { tileCount: u32(268), tilesAt: u32(272) });
const TILE_HEAD = record(96, {
  roofHeight: u16(4),
  materialFlags: u8(6),
  cell: nested(20, record(12, { orientation: i32(0), mainIndex: i32(4), subIndex: i32(8) })),
  rarity: i32(32),
  subtileFlags: raw(40, 25),
});

export interface TileHead extends MapCell {
  readonly rarity: number;
  readonly roofHeight: number;
  readonly materialFlags: number;
  /** 5 × 5, row by row; bit 0: nobody walks here. */
  readonly subtileFlags: Uint8Array;
}

/** The tiles of a library in file order. */
export function readTileHeads(bytes: Uint8Array): readonly TileHead[] {
  const view = viewOf(bytes);
  const { tileCount, tilesAt } = LIBRARY_HEAD.read(view);
  return Array.from({ length: tileCount }, (_, i) => {
    const { cell, ...head } = TILE_HEAD.read(view, tilesAt + i * TILE_HEAD.size);
    return { ...head, ...cell };
  });
}
