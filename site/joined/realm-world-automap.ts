/** The automap's geometry in a joined game: the rooms and levels that the engine's client built from the packets. */
import type { Engine } from "../engine/engine.ts";
import { recordAt, recordsAt, writtenRecord } from "../engine/engine-records.ts";
import {
  LEVEL_RECT,
  type LevelRect,
  Q9_DRLG_CLIENT_ROOM_INFO,
  type Q9DrlgClientRoomInfo,
  type Q9SessionTile,
  SEAM_EDGE,
} from "../engine/records/terrain.ts";

const SUBTILES_PER_TILE = 5;
const ANY_LEVEL = -1;
const NO_RECT: LevelRect = Object.freeze({ x: 0, y: 0, w: 0, h: 0 });

export type ClientRoom = Pick<Q9DrlgClientRoomInfo, "level" | "tileX" | "tileY" | "tileWidth" | "tileHeight">;
type PlacedTile = Pick<Q9SessionTile, "room" | "worldX" | "worldY">;

/** Returns a reader of the room that holds a subtile. */
export const readClientRoomInfo =
  (engine: Engine) =>
  (x: number, y: number): ClientRoom | null =>
    writtenRecord(engine, Q9_DRLG_CLIENT_ROOM_INFO, (out) =>
      engine.call("q9_drlg_client_room_info", x, y, ANY_LEVEL, out),
    );

export interface LevelGeometry {
  levelRect(levelId: number): LevelRect;
  /** Which of a town's pictures the level builder picked. */
  pickedFile(levelId: number): number | null;
  seamEdges(destinationLevel: number, hereLevel: number): (readonly number[])[];
}

export const readClientLevelGeometry = (engine: Engine): LevelGeometry => ({
  levelRect: (levelId) =>
    recordAt(engine, LEVEL_RECT, engine.address("q9_realm_client_level_rect", levelId)) ?? NO_RECT,
  pickedFile(levelId) {
    const file = engine.call("q9_realm_client_level_picked_file", levelId);
    return file < 0 ? null : file;
  },
  seamEdges(destinationLevel, hereLevel) {
    const count = engine.call("q9_realm_client_seam_edges", destinationLevel, hereLevel);
    const address = count > 0 ? engine.address("q9_realm_client_seam_edge_data") : 0;
    return address === 0 ? [] : recordsAt(engine, SEAM_EDGE, address, count).map(({ words }) => words);
  },
});

export interface AutomapSourceOptions {
  readonly tiles: () => readonly PlacedTile[];
  readonly roomInfo: (x: number, y: number) => ClientRoom | null;
  readonly levelType: (levelId: number) => number;
  readonly currentLevel: () => number;
  readonly geometry?: LevelGeometry;
}

export function createRealmAutomapSource({ tiles, roomInfo, levelType, currentLevel, geometry }: AutomapSourceOptions) {
  let built = { tiles: [] as readonly PlacedTile[], length: 0, rooms: new Map<number, LevelRect[]>() };
  return {
    levelType: (): number => levelType(currentLevel()),
    /** In subtiles. */
    rooms(levelId: number): readonly LevelRect[] {
      const placed = tiles();
      if (placed !== built.tiles || placed.length !== built.length) {
        built = { tiles: placed, length: placed.length, rooms: roomsByLevel(placed, roomInfo) };
      }
      return built.rooms.get(levelId) ?? [];
    },
    levelRect: (levelId: number): LevelRect => geometry?.levelRect(levelId) ?? NO_RECT,
    pickedFile: (levelId: number): number | null => geometry?.pickedFile(levelId) ?? null,
    seamEdges: (destinationLevel: number) => geometry?.seamEdges(destinationLevel, currentLevel()) ?? [],
  };
}

function roomsByLevel(tiles: readonly PlacedTile[], roomInfo: AutomapSourceOptions["roomInfo"]) {
  const rooms = new Map<number, LevelRect[]>();
  const seen = new Set<number>();
  const subtiles = (tileCount: number) => tileCount * SUBTILES_PER_TILE;
  for (const { room, worldX, worldY } of tiles) {
    if (seen.has(room)) continue;
    seen.add(room);
    const info = roomInfo(subtiles(worldX), subtiles(worldY));
    if (!info) continue;
    const { level, tileX, tileY, tileWidth, tileHeight } = info;
    const rect = { x: subtiles(tileX), y: subtiles(tileY), w: subtiles(tileWidth), h: subtiles(tileHeight) };
    rooms.set(level, [...(rooms.get(level) ?? []), rect]);
  }
  return rooms;
}
