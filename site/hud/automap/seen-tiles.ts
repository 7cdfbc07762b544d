/** Records what the hero sees. Runs on every frame, with the map open or closed, so it skips all it can. */
import type { LevelRect } from "../../engine/records/terrain.ts";
import { isTownLevel } from "../../engine/towns.ts";
import { TILE_FLAG } from "../../engine/values.ts";
import { perfSample, perfT, perfT0 } from "../../lib/frame-perf.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { Xy } from "../../lib/scene.ts";
import {
  projectionAround,
  SUBTILES_PER_TILE,
  TILE_SCREEN_H,
  TILE_SCREEN_W,
  UNIT_CENTRE_Y,
} from "../../world/terrain/projection.ts";
import type { PlacedTile } from "../../world/terrain/terrain-records.ts";
import { ACT2_TOWN, automapObjectCell, type MapObject, TOWN_PICTURES, townPictureCells } from "./landmarks.ts";
import { type Layer, RANK, tileKey, tileMapPoint } from "./layers.ts";
import type { AutomapSource } from "./source.ts";
import type { AutomapRecord, TileIdentity } from "./tables.ts";

export type MapTile = TileIdentity & Pick<PlacedTile, "worldX" | "worldY" | "layer" | "flags" | "seam">;

/** What one frame shows of the world. */
export interface Sight {
  readonly level: number;
  /** From 1. */
  readonly act: number;
  readonly tiles: readonly MapTile[];
  readonly objects: readonly MapObject[];
  /** The hero's position, and the canvas column that he stands on. */
  readonly hero: Xy;
  readonly heroX: number;
  readonly width: number;
  readonly height: number;
  /** Of the automap sheet in use. */
  readonly frameCount: number;
}

export interface FillRules {
  readonly source: AutomapSource;
  selectRecord(levelType: number, tile: TileIdentity): AutomapRecord | null;
  /** The frame of an object class; 0 for none. */
  objectCell(classId: number): number;
}

/** Rooms are known by their origin, because the engine frees them and builds them again. */
interface RevealState {
  readonly revealed: Set<string>;
  /** Revealed on entering a town; their tiles count even when off the screen. */
  readonly entryRooms: Set<string>;
  /** The room in which the hero first came into the level. */
  arrivalRoom: string | null;
  pictureLaid: boolean;
  /** The tiles seen for which the automap's table or sheet has no art. */
  readonly unnamed: Set<string>;
}

const roomKey = ({ x, y }: LevelRect) => `${x},${y}`;

const roomAt = (rooms: readonly LevelRect[], px: number, py: number) =>
  rooms.find(({ x, y, w, h }) => px >= x && px < x + w && py >= y && py < y + h);

/** Looks again on every frame, as a server may send the other rooms after the hero's own. */
function revealAround(state: RevealState, rooms: readonly LevelRect[], { hero, level }: Sight): void {
  const here = roomAt(rooms, hero.x, hero.y);
  if (!here) return;
  state.arrivalRoom ??= roomKey(here);
  const arrivesInTown = isTownLevel(level) && roomKey(here) === state.arrivalRoom;
  for (const room of rooms) {
    const isNeighbour = Math.abs(room.x - here.x) <= here.w && Math.abs(room.y - here.y) <= here.h;
    if (arrivesInTown || isNeighbour) state.revealed.add(roomKey(room));
    if (arrivesInTown) state.entryRooms.add(roomKey(room));
  }
}

const placeHash = ({ worldX, worldY, layer }: MapTile) =>
  Math.imul(worldX, 73856093) ^ Math.imul(worldY, 19349663) ^ Math.imul(layer, 83492791);

/** Changes when the tiles do, whatever their order. */
function tileReadSignature(tiles: readonly MapTile[]): number {
  let sum = tiles.length;
  for (const tile of tiles) {
    const identity =
      Math.imul(tile.orientation, 2654435761) ^ Math.imul(tile.mainIndex, 40503) ^ Math.imul(tile.subIndex, 2246822519);
    sum = (sum + (placeHash(tile) ^ identity ^ (tile.seam ? 1 : 0))) | 0;
  }
  return sum;
}

/** Returns the test of whether a tile's floor diamond meets the canvas. */
function onScreenTest({ hero, heroX, width, height }: Sight): (tile: MapTile) => boolean {
  const project = projectionAround(hero, heroX, height / 2 + UNIT_CENTRE_Y);
  return ({ worldX, worldY }) => {
    const [x, y] = project(worldX * SUBTILES_PER_TILE, worldY * SUBTILES_PER_TILE);
    return x + TILE_SCREEN_W > 0 && x - TILE_SCREEN_W < width && y + 2 * TILE_SCREEN_H > 0 && y < height;
  };
}

/** Returns the function that adds one frame's sight to its level's layer, and returns how many tiles have no art. */
export function createAutomapFill({ source, selectRecord, objectCell }: FillRules) {
  const states = new Map<number, RevealState>();
  /** All that the last pass over the tiles depended on. */
  let lastPass = "";

  const newState = (): RevealState => ({
    revealed: new Set(),
    entryRooms: new Set(),
    arrivalRoom: null,
    pictureLaid: false,
    unnamed: new Set(),
  });

  function addTiles(layer: Layer, state: RevealState, rooms: readonly LevelRect[], sight: Sight): void {
    const levelType = source.levelType();
    const heroTile = [sight.hero.x, sight.hero.y].map((subtile) => Math.floor(subtile / SUBTILES_PER_TILE));
    const pass = [sight.level, levelType, state.revealed.size, heroTile, tileReadSignature(sight.tiles)].join();
    if (pass === lastPass) return;
    const isOnScreen = onScreenTest(sight);
    for (const tile of sight.tiles) {
      if (tile.seam || tile.flags & TILE_FLAG.hidden) continue;
      const onScreen = isOnScreen(tile);
      if (!onScreen && state.entryRooms.size === 0) continue;
      const point = tileMapPoint(tile.worldX, tile.worldY);
      const key = tileKey(point, tile.layer);
      if (layer.cells.has(key)) continue;
      const room = roomAt(rooms, tile.worldX * SUBTILES_PER_TILE, tile.worldY * SUBTILES_PER_TILE);
      if (!room || !(onScreen ? state.revealed : state.entryRooms).has(roomKey(room))) continue;
      const frames = selectRecord(levelType, tile)?.frames;
      if (!frames || frames[0]! >= sight.frameCount) {
        state.unnamed.add(key);
        continue;
      }
      state.unnamed.delete(key);
      // The choice depends on the place alone, so it is the same in every game.
      layer.set(key, { ...point, frame: frames[Math.abs(placeHash(tile)) % frames.length]!, rank: tile.layer });
    }
    lastPass = pass;
  }

  function addObjects(layer: Layer, state: RevealState, rooms: readonly LevelRect[], sight: Sight): void {
    for (const object of sight.objects) {
      const cell = automapObjectCell(object, objectCell(object.classId), sight.act - 1, sight.level);
      if (!cell || cell.frame >= sight.frameCount) continue;
      const key = `o,${cell.x},${cell.y},${cell.frame}`;
      const room = !layer.cells.has(key) && roomAt(rooms, object.x, object.y);
      if (room && state.revealed.has(roomKey(room))) layer.set(key, { ...cell, rank: RANK.object });
    }
  }

  function addTownPicture(layer: Layer, state: RevealState, level: number): void {
    if (state.pictureLaid || !TOWN_PICTURES[level]) return;
    const pickedFile = level === ACT2_TOWN ? source.pickedFile(level) : null;
    const picture = townPictureCells(level, source.levelRect(level), pickedFile);
    if (!picture) return;
    const { family, cells } = picture;
    for (const cell of cells) layer.set(`p,${level},${cell.frame}`, { ...cell, family, rank: RANK.picture });
    state.pictureLaid = true;
  }

  return (layer: Layer, sight: Sight): number => {
    const state = getOrCreate(states, sight.level, newState);
    if (sight.tiles.length > 0) {
      const roomsBegan = perfT0();
      const rooms = source.rooms(sight.level);
      perfT("automap-rooms", roomsBegan);
      revealAround(state, rooms, sight);
      const tilesBegan = perfT0();
      addTiles(layer, state, rooms, sight);
      perfT("automap-absorb", tilesBegan);
      perfSample("automap-tiles", sight.tiles.length);
      addObjects(layer, state, rooms, sight);
    }
    addTownPicture(layer, state, sight.level);
    return state.unnamed.size;
  };
}
