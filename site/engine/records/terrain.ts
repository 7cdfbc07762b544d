/** Ground, light and weather of the rooms around the hero. */

import { i32, list, type RecordOf, raw, record, u32 } from "../../lib/record.ts";

/** Used by `q9_session_tiles`, `q9_session_seam_tiles`, `q9_drlg_client_tiles`. */
export const Q9_SESSION_TILE = record(84, {
  room: u32(0), // room ordinal
  layer: u32(4), // 0 floors, 1 walls and shadows, 2 roofs
  ordinal: u32(8), // place in that list
  orientation: i32(12), // 0 floor, 13 shadow, 15 roof, 16 to 19 lower walls, others walls
  mainIndex: i32(16), // DT1 main index
  subIndex: i32(20), // DT1 sub index
  frameIndex: i32(24), // rarity of the variant picked
  worldX: i32(40), // tile column
  worldY: i32(44), // tile row
  screenX: i32(48), // where the projection puts the tile's corner
  screenY: i32(52),
  width: i32(56), // carried, not used
  height: i32(60), // carried, not used
  flags: u32(64), // `TILE_FLAG`
  librarySlot: u32(68), // index into the level's list of tile files
  libraryIndex: u32(72), // place among the library's variants of this identity, last in the file first
  entryHint: i32(76), // carried
  pop: u32(80), // 1: a roof region hides the tile
});
export type Q9SessionTile = RecordOf<typeof Q9_SESSION_TILE>;

/**
 * One per tile in tile order. Used by `q9_session_tile_entries`, `q9_session_seam_tile_entries`,
 * `q9_drlg_client_tile_entries`.
 */
export const TILE_ENTRY = record(4, {
  entry: u32(0), // index of the tile in its DT1 library, file order
});
export type TileEntry = RecordOf<typeof TILE_ENTRY>;

/** One per tile in tile order. Used by `q9_session_tile_coordlists`, `q9_session_seam_tile_coordlists`. */
export const TILE_COORD_LIST = record(20, {
  nIndex: i32(0), // list index; negative none
  x0: i32(4), // first box, tiles
  y0: i32(8),
  x1: i32(12),
  y1: i32(16),
});
export type TileCoordList = RecordOf<typeof TILE_COORD_LIST>;

/** Used by `q9_session_lightmap`, `q9_realm_client_lightmap`. */
export const LIGHTMAP_BLOCK = record(13332, {
  originX: i32(0), // subtile of cell column 0; the hero stands near cell (24, 24)
  originY: i32(4), // subtile of cell row 0
  ambient: i32(8), // 0 to 255
  sources: i32(12), // light sources, 64 are listed at most
  cells: raw(16, 2304), // intensity, 48 rows of 48
  blocked: raw(2320, 2304), // flag, same order
  sourceWords: list(4624, 64, (at) => list(at, 5, i32)), // not interpreted
  sourceGuids: list(5904, 64, u32),
  sourceColours: list(6160, 64, u32), // red bits 0 to 7, green 8 to 15, blue 16 to 23
  ambientColour: u32(6416), // same packing
  cellColours: raw(6420, 6912), // red, green, blue of each cell
});

const SESSION_ACTIVE_NEAR_FEED_BYTES = 28;
/** Used by `q9_session_active_near_feed`; a room record, then its floors, selector 1 before 2, rising ordinals. */
export const Q9_SESSION_ACTIVE_NEAR_FEED_RECORD = record(SESSION_ACTIVE_NEAR_FEED_BYTES, {
  kind: u32(0), // 0 room, 1 floor
  roomOrdinal: u32(4), // 0xFFFFFFFF unmapped
  levelId: i32(8),
  tileX: i32(12), // the room's tile column
  tileY: i32(16), // the room's tile row
  floorOrdinal: u32(20), // the tile's `ordinal`
  selector: u32(24), // 1 or 2, the tile's floor selector
});
export type Q9SessionActiveNearFeedRecord = RecordOf<typeof Q9_SESSION_ACTIVE_NEAR_FEED_RECORD>;

/** Canvas pixels. Used by `q9_client_weather_lines_ptr`. */
export const WEATHER_LINE = record(24, {
  x0: i32(0),
  y0: i32(4),
  x1: i32(8),
  y1: i32(12),
  colour: i32(16), // palette index in the low byte
  alpha: i32(20), // low byte kept, not drawn
});
export type WeatherLine = RecordOf<typeof WEATHER_LINE>;

/** Version and size are written and not checked. Used by `q9_drlg_client_room_info`. */
export const Q9_DRLG_CLIENT_ROOM_INFO = record(36, {
  version: u32(0), // not read
  size: u32(4), // not read
  level: u32(8), // level id
  tileX: u32(12), // tiles
  tileY: u32(16), // tiles
  tileWidth: u32(20), // tiles
  tileHeight: u32(24), // tiles
  sightRefs: u32(28), // not read
  active: u32(32), // not read
});
export type Q9DrlgClientRoomInfo = RecordOf<typeof Q9_DRLG_CLIENT_ROOM_INFO>;

/** Used by `q9_session_level_rect`, `q9_realm_client_level_rect`. */
export const LEVEL_RECT = record(16, {
  x: i32(0), // subtiles
  y: i32(4),
  w: i32(8),
  h: i32(12),
});
export type LevelRect = RecordOf<typeof LEVEL_RECT>;

/** Used by `q9_session_seam_edge_data`, `q9_realm_client_seam_edge_data`. */
export const SEAM_EDGE = record(16, {
  words: list(0, 4, i32), // carried for diagnostics; nothing in play reads them
});
