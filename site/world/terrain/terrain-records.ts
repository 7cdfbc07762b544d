/** Reads the engine's placed tiles and the list of tile libraries that they come from. */
import type { Engine } from "../../engine/engine.ts";
import {
  Q9_SESSION_TILE,
  type Q9SessionTile,
  TILE_COORD_LIST,
  TILE_ENTRY,
  type TileCoordList,
} from "../../engine/records/terrain.ts";
import { TILE_FLAG } from "../../engine/values.ts";
import { viewOf } from "../../lib/record.ts";

export interface PlacedTile extends Q9SessionTile {
  /** The index of the tile's art in its library, as the engine picked it. */
  entry?: number;
  /** Walls only: the part of a room that the wall belongs to. */
  coord?: TileCoordList | null;
  /** Walls only; absent where the engine can't tell, and then the wall never fades. */
  hidesPlayer?: boolean;
  /** The tile belongs to a neighbouring level. */
  seam?: boolean;
}

export interface LevelTiles {
  readonly tiles: readonly PlacedTile[];
  /** The archive paths that a tile's `librarySlot` indexes. */
  readonly files: readonly string[];
}

export const TILE_LAYER = Object.freeze({ floors: 0, walls: 1, roofs: 2 });
export const SESSION_TILE_BYTES = Q9_SESSION_TILE.size;

/** Which of its room's two floor arrays holds the tile: 1 or 2. */
export const floorSelector = (tile: Pick<PlacedTile, "flags">): number => (tile.flags & TILE_FLAG.floorSelector) >> 14;

export function parseSessionTiles(heap: Uint8Array, address: number, count: number): PlacedTile[] {
  const view = viewOf(heap);
  const { fields } = Q9_SESSION_TILE;
  const tiles: PlacedTile[] = [];
  // Thousands of tiles are parsed within a frame, and a literal is built ten times faster than by the layout's `read`.
  for (let at = address; tiles.length < count; at += SESSION_TILE_BYTES) {
    tiles.push({
      room: view.getUint32(at + fields.room.offset, true),
      layer: view.getUint32(at + fields.layer.offset, true),
      ordinal: view.getUint32(at + fields.ordinal.offset, true),
      orientation: view.getInt32(at + fields.orientation.offset, true),
      mainIndex: view.getInt32(at + fields.mainIndex.offset, true),
      subIndex: view.getInt32(at + fields.subIndex.offset, true),
      frameIndex: view.getInt32(at + fields.frameIndex.offset, true),
      worldX: view.getInt32(at + fields.worldX.offset, true),
      worldY: view.getInt32(at + fields.worldY.offset, true),
      screenX: view.getInt32(at + fields.screenX.offset, true),
      screenY: view.getInt32(at + fields.screenY.offset, true),
      width: view.getInt32(at + fields.width.offset, true),
      height: view.getInt32(at + fields.height.offset, true),
      flags: view.getUint32(at + fields.flags.offset, true),
      librarySlot: view.getUint32(at + fields.librarySlot.offset, true),
      libraryIndex: view.getUint32(at + fields.libraryIndex.offset, true),
      entryHint: view.getInt32(at + fields.entryHint.offset, true),
      pop: view.getUint32(at + fields.pop.offset, true),
    });
  }
  return tiles;
}

/** Gives each tile its word of the entry array at this address; 0 is no array. */
export function addTileEntries(tiles: readonly PlacedTile[], heap: Uint8Array, address: number): void {
  if (address === 0) return;
  const view = viewOf(heap);
  for (let i = 0; i < tiles.length; i++) tiles[i]!.entry = view.getUint32(address + i * TILE_ENTRY.size, true);
}

/** The coordinate list of the tile with this index, or null when it has none. */
export function readCoordList(view: DataView, address: number, index: number): TileCoordList | null {
  const coord = TILE_COORD_LIST.read(view, address + index * TILE_COORD_LIST.size);
  return coord.nIndex < 0 ? null : coord;
}

export type TileFilesExport =
  "q9_session_level_tile_files" | "q9_session_seam_tile_files" | "q9_drlg_client_tile_files";

const FILE_LIST_BYTES = 4096;
/** What the table of level types holds in a slot that it doesn't use. */
const UNUSED_SLOT = "0";

/** The library paths without the unused slots, which is how tiles count them. */
export function readLevelTileFiles(
  engine: Engine,
  exportName: TileFilesExport = "q9_session_level_tile_files",
  cap = FILE_LIST_BYTES,
): string[] {
  return engine.withScratch(cap, (address) => {
    const slots = engine.call(exportName, BigInt(address), cap);
    const bytes = engine.copy(address, cap);
    const files: string[] = [];
    for (let slot = 0, at = 0; slot < slots && at < bytes.length; slot++, at++) {
      let path = "";
      for (; bytes[at]; at++) path += String.fromCharCode(bytes[at]!);
      if (path !== "" && path !== UNUSED_SLOT) files.push(path);
    }
    return files;
  });
}
