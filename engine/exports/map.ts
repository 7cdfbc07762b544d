/** Exports for the tiles of a joined game's revealed rooms. */
import { Q9_DRLG_CLIENT_ROOM_INFO } from "../../site/engine/records/terrain.ts";
import type { LaidTiles } from "../client/tiles.ts";
import { ROOM_TILES, roomCorner, roomKey } from "../map/ground.ts";
import { type EngineMemory, keptBlock, writeRecords } from "../memory.ts";
import type { EngineContext, Exports } from "./exports.ts";

/** Writes NUL-terminated strings back to back and returns how many fitted. */
export function writeFileList(
  memory: EngineMemory,
  address: number,
  capacity: number,
  files: readonly string[],
): number {
  let at = address;
  let written = 0;
  for (const file of files) {
    if (at + file.length + 1 > address + capacity) break;
    memory.writeText(at, file.length + 1, file);
    at += file.length + 1;
    written++;
  }
  return written;
}

const NONE: LaidTiles = {
  count: 0,
  tiles: new Uint8Array(),
  entries: new Uint8Array(),
  coordLists: new Uint8Array(),
  files: [],
};

export const mapExports = ({ memory, data, joined }: EngineContext): Exports => {
  const tileBlock = keptBlock(memory);
  const entryBlock = keptBlock(memory);
  let laid = NONE;
  /** The next game's world counts its revisions from 0 again. */
  let laidFor: { readonly world: object; readonly revision: number } | null = null;

  /** Cached: the page reads the list in pieces, and again only after the revision has changed. */
  function tiles(): LaidTiles {
    const { hero, rooms, world, staticData } = joined.client;
    if (!hero) return NONE;
    if (laidFor?.world !== world || laidFor.revision !== world.revision) {
      laid = staticData.tiles.lay([...rooms.keys()], hero.at);
      laidFor = { world, revision: world.revision };
    }
    return laid;
  }

  return {
    q9_drlg_init: () => Number(data.rows.levels.size > 0),
    q9_drlg_client_tile_count: () => tiles().count,
    q9_drlg_client_tiles: () => (tiles().count === 0 ? 0n : tileBlock(tiles().tiles)),
    q9_drlg_client_tile_entries: () => (tiles().count === 0 ? 0n : entryBlock(tiles().entries)),
    q9_drlg_client_tile_files: (out, capacity) => writeFileList(memory, out, capacity, tiles().files),

    q9_drlg_client_room_info(x, y, _level, out) {
      const room = roomKey(x, y);
      const level = joined.client.rooms.get(room);
      if (level === undefined) return 0;
      const corner = roomCorner(room);
      const size = { tileWidth: ROOM_TILES, tileHeight: ROOM_TILES };
      return writeRecords(memory, out, Q9_DRLG_CLIENT_ROOM_INFO, [
        {
          version: 1,
          size: Q9_DRLG_CLIENT_ROOM_INFO.size,
          level,
          tileX: corner.x,
          tileY: corner.y,
          ...size,
          active: 1,
        },
      ]);
    },
  };
};
