/** Finds the art of each placed tile in the level's tile libraries, which are read on first use and kept. */

import type { AssetReader } from "../../files/mpq-assets.ts";
import { type Dt1Tile, openDt1 } from "../../formats/dt1.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { groupBy } from "../../lib/group-by.ts";
import { getOrCreate, isTimeFor, retryTime } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { SUBTILES_PER_TILE } from "./projection.ts";
import type { PlacedTile } from "./terrain-records.ts";

declare global {
  /** Set by scripts: the variant to draw, by "x,y,layer,identity" with the tile's corner in subtiles. */
  var __q9VariantOverride: Readonly<Record<string, number>> | undefined;
}

export interface TerrainLibrary {
  /** The variants of each identity, in file order. */
  readonly byKey: ReadonlyMap<string, readonly Dt1Tile[]>;
  readonly byIndex: readonly Dt1Tile[];
  /** Of the file, which stays in memory for the tiles that are not decoded yet. */
  readonly bytes: number;
}

export interface TileResolution {
  /** The library in the tile's own slot. */
  readonly lib: TerrainLibrary;
  /** Absent when no library holds the identity. */
  readonly dt1Tile: Dt1Tile | undefined;
  /** The path of the library that holds it. */
  readonly file: string;
  readonly variants: readonly Dt1Tile[];
  /** Its own library doesn't hold the identity, and another one does. */
  readonly searched: boolean;
  /** How many others hold it. Counting them reads all of the level's libraries. */
  otherMatches(): number;
  /** The engine's entry index named the variant; and that is not the one that the rarity suggests. */
  readonly entryExact: boolean;
  readonly entryDiffers: boolean;
  /** The rarity doesn't single out one variant. */
  readonly rarityAmbiguous: boolean;
}

/** The render worker's reader has no `sliced`. */
export type TerrainReader = ReadAsset & Partial<Pick<AssetReader, "sliced">>;

type Identified = Pick<PlacedTile, "orientation" | "mainIndex" | "subIndex">;

export const identityOf = (tile: Identified): string => `${tile.orientation}:${tile.mainIndex}:${tile.subIndex}`;

/** Archive names ignore case and the kind of slash. */
export const libraryKey = (path: string): string => path.toLowerCase().replaceAll("/", "\\");

const NO_LIBRARY: TerrainLibrary = { byKey: new Map(), byIndex: [], bytes: 0 };

/** Of libraries, unless the hero's own level has more. */
const MAX_BYTES = 64 * 1024 * 1024;

/** Of a file that is read in slices: a few milliseconds of unpacking. */
const PART = 0x40000;

function libraryOf(file: Uint8Array): TerrainLibrary {
  const tiles = openDt1(file);
  return { byKey: groupBy(tiles, identityOf), byIndex: tiles, bytes: file.length };
}

function resolveTile(tile: PlacedTile, files: readonly string[], library: (path?: string) => TerrainLibrary) {
  const identity = identityOf(tile);
  const ownFile = files[tile.librarySlot] ?? "";
  const lib = library(ownFile);
  // The slot counts the libraries of the tile's room, so it is only the first place to look.
  const isElsewhere = (path: string) => library(path).byKey.has(identity);
  const other = lib.byKey.has(identity) ? undefined : files.find(isElsewhere);
  const file = other ?? ownFile;
  const variants = library(file).byKey.get(identity) ?? [];

  const sameRarity = variants.filter(({ rarity }) => rarity === tile.frameIndex);
  // The engine counts variants from the end of the file.
  const estimate =
    sameRarity.length === 1 ? sameRarity[0] : (variants[variants.length - 1 - tile.libraryIndex] ?? variants[0]);
  const named = tile.entry === undefined ? undefined : lib.byIndex[tile.entry];
  const exact = named && identityOf(named) === identity ? named : undefined;
  return {
    lib,
    dt1Tile: exact ?? estimate,
    file,
    variants,
    searched: other !== undefined,
    otherMatches: () => (other === undefined ? 0 : files.filter(isElsewhere).length),
    entryExact: exact !== undefined,
    entryDiffers: exact !== undefined && exact !== estimate,
    rarityAmbiguous: variants.length > 0 && sameRarity.length !== 1,
  };
}

function withOverride(tile: PlacedTile, resolution: TileResolution, overrides: Readonly<Record<string, number>>) {
  const key = [tile.worldX * SUBTILES_PER_TILE, tile.worldY * SUBTILES_PER_TILE, tile.layer, identityOf(tile)].join();
  const dt1Tile = resolution.variants[overrides[key] ?? -1];
  return dt1Tile ? { ...resolution, dt1Tile } : resolution;
}

/** A hash of the fields that decide a tile's art; `sameShape` tells collisions apart. */
function shapeHash(tile: PlacedTile): number {
  const identity = ((tile.librarySlot * 64 + tile.orientation) * 256 + tile.mainIndex) * 256 + tile.subIndex;
  return (identity ^ Math.imul((tile.entry ?? 0) * 64 + tile.libraryIndex, 0x9e3779b1)) & 0x3fffffff;
}

const sameShape = (a: PlacedTile, b: PlacedTile) =>
  a.librarySlot === b.librarySlot &&
  a.orientation === b.orientation &&
  a.mainIndex === b.mainIndex &&
  a.subIndex === b.subIndex &&
  a.libraryIndex === b.libraryIndex &&
  a.frameIndex === b.frameIndex &&
  a.entry === b.entry;

export function createTileResolver(read: TerrainReader) {
  /** The least recently used comes first. */
  const libraries = new Map<string, TerrainLibrary>();
  /** By the keys of the libraries that could not be read. They count as empty until `retryAt`. */
  const errors = new Map<string, string>();
  const arriving = new Map<string, Promise<void>>();
  const damaged = new WeakSet<Dt1Tile>();
  let retryAt = Number.POSITIVE_INFINITY;
  const byShape = new Map<number, { readonly tile: PlacedTile; readonly resolution: TileResolution }[]>();
  let last = { signature: "", tiles: [] as readonly PlacedTile[], resolutions: [] as readonly TileResolution[] };

  function failed(path: string, error: unknown): TerrainLibrary {
    errors.set(libraryKey(path), `${path}: ${error}`);
    retryAt = retryTime();
    return NO_LIBRARY;
  }

  function forgetFailures(): void {
    for (const key of errors.keys()) libraries.delete(key);
    errors.clear();
    retryAt = Number.POSITIVE_INFINITY;
    byShape.clear();
    last = { signature: "", tiles: [], resolutions: [] };
  }

  function load(path: string): TerrainLibrary {
    const start = perfT0();
    try {
      return libraryOf(read(path));
    } catch (error) {
      return failed(path, error);
    } finally {
      perfT("terrain-dt1", start);
    }
  }

  function library(path = ""): TerrainLibrary {
    if (path === "") return NO_LIBRARY;
    const key = libraryKey(path);
    const found = libraries.get(key) ?? load(path);
    libraries.set(key, found);
    return found;
  }

  /** Gives up when a frame has needed the library, and so loaded it, in the meantime. */
  async function loadInSlices(path: string, key: string): Promise<void> {
    try {
      const bytes = (await read.sliced?.(path, PART)) ?? read(path);
      if (!libraries.has(key)) libraries.set(key, libraryOf(bytes));
    } catch (error) {
      if (!libraries.has(key)) libraries.set(key, failed(path, error));
    }
  }

  /** Returns whether there is such a library. */
  function markUsed(key: string): boolean {
    const library = libraries.get(key);
    if (!library) return false;
    libraries.delete(key);
    libraries.set(key, library);
    return true;
  }

  async function preload(path: string): Promise<void> {
    const key = libraryKey(path);
    const load = () => loadInSlices(path, key).finally(() => arriving.delete(key));
    if (!markUsed(key)) await getOrCreate(arriving, key, load);
  }

  /** Call it when the hero comes into another level. What he left long ago is read again when he returns. */
  function forgetOldLibraries(files: readonly string[]): void {
    const present = new Set(files.map(libraryKey));
    for (const key of present) markUsed(key);
    let total = [...libraries.values()].reduce((sum, { bytes }) => sum + bytes, 0);
    for (const [key, { bytes }] of libraries) {
      if (total <= MAX_BYTES || present.has(key)) return;
      libraries.delete(key);
      total -= bytes;
    }
  }

  function resolveShape(tile: PlacedTile, files: readonly string[]): TileResolution {
    const hash = shapeHash(tile);
    const bucket = byShape.get(hash) ?? [];
    for (const known of bucket) if (sameShape(known.tile, tile)) return known.resolution;
    const resolution = resolveTile(tile, files, library);
    byShape.set(hash, [...bucket, { tile, resolution }]);
    return resolution;
  }

  /** Asking again for the same list object costs nothing. */
  function resolveList(tiles: readonly PlacedTile[], files: readonly string[]): readonly TileResolution[] {
    if (isTimeFor(retryAt)) forgetFailures();
    const signature = files.join("|");
    if (signature !== last.signature) {
      byShape.clear();
      forgetOldLibraries(files);
    } else if (tiles === last.tiles) {
      return last.resolutions;
    }
    last = { signature, tiles, resolutions: tiles.map((tile) => resolveShape(tile, files)) };
    return last.resolutions;
  }

  /** The library to read next in search of a tile; undefined once it is found. */
  function nextLibrary(tile: PlacedTile, files: readonly string[]): string | undefined {
    const identity = identityOf(tile);
    for (const path of [files[tile.librarySlot] ?? "", ...files]) {
      const library = path === "" ? NO_LIBRARY : libraries.get(libraryKey(path));
      if (!library) return path;
      if (library.byKey.has(identity)) return undefined;
    }
    return undefined;
  }

  /** Decodes a tile that is about to be drawn. A damaged one leaves a hole. */
  function isWhole({ dt1Tile, file }: { readonly dt1Tile: Dt1Tile; readonly file: string }): boolean {
    if (damaged.has(dt1Tile)) return false;
    try {
      return dt1Tile.pixels !== undefined;
    } catch (error) {
      damaged.add(dt1Tile);
      failed(file, error);
      return false;
    }
  }

  return {
    errors: () => [...errors.values()],
    preload,
    /** The libraries to read next for these tiles; none once all can be drawn. */
    unread: (tiles: readonly PlacedTile[], files: readonly string[]): readonly string[] => [
      ...new Set(tiles.flatMap((tile) => nextLibrary(tile, files) ?? [])),
    ],
    isWhole,
    /** The art of each tile. */
    resolve(tiles: readonly PlacedTile[], files: readonly string[]): readonly TileResolution[] {
      const resolutions = resolveList(tiles, files);
      const overrides = globalThis.__q9VariantOverride;
      return overrides ? tiles.map((tile, i) => withOverride(tile, resolutions[i]!, overrides)) : resolutions;
    },
  };
}
