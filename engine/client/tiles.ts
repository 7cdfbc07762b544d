/**
 * Builds the tile lists of the revealed rooms for drawing. A map names a tile by its identity; where a library has
 * several pictures for one identity, the tile's position picks one.
 */

import { Q9_SESSION_TILE, type Q9SessionTile, TILE_COORD_LIST, TILE_ENTRY } from "../../site/engine/records/terrain.ts";
import { orNull } from "../../site/lib/errors.ts";
import { joinBytes, type RecordLayout, type RecordOf, viewOf } from "../../site/lib/record.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { type Ground, type Level, ROOM_TILES, roomCorner, SUBTILES } from "../map/ground.ts";
import { identityOf, type MapCell, type TileHead } from "../map/map-file.ts";

export interface LaidTiles {
  readonly count: number;
  /** `Q9SessionTile`, `TileEntry` and `TileCoordList` records, one of each a tile. */
  readonly tiles: Uint8Array;
  readonly entries: Uint8Array;
  readonly coordLists: Uint8Array;
  /** The libraries that the tiles name by number. */
  readonly files: readonly string[];
}

/** Where a tile lies, and its number in its layer. */
type Spot = Pick<Q9SessionTile, "worldX" | "worldY" | "layer" | "ordinal" | "flags">;

interface PlacedTile {
  readonly record: Omit<Q9SessionTile, "room" | "librarySlot" | "pop">;
  readonly library: string;
  readonly entry: number;
  readonly house: House | undefined;
}

/** A room's tiles with their records, which are written once. `lay` fills in the fields that depend on the view. */
interface LaidRoom extends Pick<LaidTiles, "tiles" | "entries" | "coordLists"> {
  readonly placed: readonly PlacedTile[];
}

interface House {
  readonly id: number;
  /** In tiles of the world, edges included. */
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

const ORIENTATION = { corner: 3, cornerHalf: 4, roof: 15 };
const LAYER = { floors: 0, walls: 1, roofs: 2 };
const FLOOR_SELECTOR = 14;
const NO_HOUSE = -1;
const MOST_HOUSES = 256;
/** On the screen a roof covers the ground up to this many tiles behind its house. */
const ROOF_COVERS = 2;

/** A deterministic pseudo-random number from 0 to 1 for a tile position. */
function scatter(x: number, y: number): number {
  const mixed = Math.imul(Math.imul(x, 0x9e3779b1) ^ Math.imul(y, 0x85ebca6b), 0xc2b2ae35);
  return ((mixed ^ (mixed >>> 15)) >>> 0) / 0x100000000;
}

interface Picture {
  readonly head: TileHead;
  /** Place in the library. */
  readonly entry: number;
}

type Library = ReadonlyMap<string, readonly Picture[]>;

export function createTileLayer(ground: Ground) {
  const libraries = new Map<string, Library>();
  const houses = new Map<number, readonly House[]>();
  const rooms = new Map<number, LaidRoom>();

  function libraryAt(path: string): Library {
    const known = libraries.get(path);
    if (known) return known;
    const library = new Map<string, Picture[]>();
    ground.tileHeads(path).forEach((head, entry) => {
      const identity = identityOf(head);
      library.set(identity, [...(library.get(identity) ?? []), { head, entry }]);
    });
    libraries.set(path, library);
    return library;
  }

  const housesOf = (level: Level) => {
    const known = houses.get(level.id);
    if (known) return known;
    // Nobody stands in a level that can't be read; one may see it.
    const found = orNull(() => findHouses(level));
    if (found) houses.set(level.id, found);
    return found ?? [];
  };

  const houseAtTile = (level: Level, x: number, y: number) =>
    housesOf(level).find(({ left, top, right, bottom }) => x >= left && x <= right && y >= top && y <= bottom);

  /** The index of the house that contains a point, or −1. */
  function houseAt(at: Xy): number {
    const level = ground.levelAt(Math.floor(at.x), Math.floor(at.y));
    const house = level && houseAtTile(level, Math.floor(at.x / SUBTILES), Math.floor(at.y / SUBTILES));
    return house?.id ?? NO_HOUSE;
  }

  /** The index of the house whose roof is lifted for a hero at this point, inside it or behind it; or −1. */
  function liftedRoofAt({ x, y }: Xy): number {
    for (let ahead = 0; ahead <= ROOF_COVERS * SUBTILES; ahead++) {
      const house = houseAt({ x: x + ahead, y: y + ahead });
      if (house !== NO_HOUSE) return house;
    }
    return NO_HOUSE;
  }

  function placeTile(level: Level, cell: MapCell, spot: Spot): PlacedTile | undefined {
    const { worldX: x, worldY: y } = spot;
    const library = level.row.libraries.find((path) => libraryAt(path).has(identityOf(cell)));
    const pictures = library === undefined ? undefined : libraryAt(library).get(identityOf(cell));
    if (library === undefined || pictures === undefined) return undefined;
    const chosen = pickByRarity(pictures, scatter(x, y));
    const picture = pictures[chosen] as Picture;
    return {
      record: {
        ...spot,
        orientation: cell.orientation,
        mainIndex: cell.mainIndex,
        subIndex: cell.subIndex,
        frameIndex: picture.head.rarity,
        screenX: (x - y) * SUBTILES * 16 - 80,
        screenY: (x + y) * SUBTILES * 8 + 80,
        width: picture.head.width,
        height: picture.head.height,
        libraryIndex: pictures.length - 1 - chosen,
        entryHint: 0,
      },
      library,
      entry: picture.entry,
      house: houseAtTile(level, x, y),
    };
  }

  function roomAt(room: number): LaidRoom {
    const known = rooms.get(room);
    if (known) return known;
    const corner = roomCorner(room);
    const level = ground.levelAt(corner.x * SUBTILES, corner.y * SUBTILES);
    const tiles = level ? orNull(() => layRoom(level, corner)) : [];
    const laid = withRecords(tiles ?? []);
    // A room whose tile libraries can't be fetched now is laid when it is asked for again.
    if (tiles) rooms.set(room, laid);
    return laid;
  }

  function layRoom(level: Level, corner: Xy): readonly PlacedTile[] {
    const { map } = level.layout();
    const [left, top] = [corner.x - level.x / SUBTILES, corner.y - level.y / SUBTILES];
    const tiles: PlacedTile[] = [];
    const counts = [0, 0, 0];
    const put = (cell: MapCell, x: number, y: number, layer: number, flags = 0) => {
      const ordinal = counts[layer] as number;
      const tile = placeTile(level, cell, { worldX: corner.x + x, worldY: corner.y + y, layer, ordinal, flags });
      if (!tile) return;
      counts[layer] = ordinal + 1;
      tiles.push(tile);
    };
    const each = (cells: readonly (MapCell | null)[], place: (cell: MapCell, x: number, y: number) => void) => {
      for (let y = 0; y < ROOM_TILES && top + y < map.height; y++) {
        for (let x = 0; x < ROOM_TILES && left + x < map.width; x++) {
          const cell = cells[(top + y) * map.width + left + x];
          if (cell) place(cell, x, y);
        }
      }
    };
    map.floors.forEach((cells, n) => {
      each(cells, (cell, x, y) => put(cell, x, y, LAYER.floors, (n + 1) << FLOOR_SELECTOR));
    });
    for (const cells of [...map.walls, map.shadows]) {
      each(cells, (cell, x, y) => {
        put(cell, x, y, cell.orientation === ORIENTATION.roof ? LAYER.roofs : LAYER.walls);
        if (cell.orientation === ORIENTATION.corner) {
          put({ ...cell, orientation: ORIENTATION.cornerHalf }, x, y, LAYER.walls);
        }
      });
    }
    return tiles;
  }

  return {
    houseAt,
    liftedRoofAt,
    /** All tiles of these rooms, as seen from this point. */
    lay(held: readonly number[], at: Xy): LaidTiles {
      const here = ground.levelAt(Math.floor(at.x), Math.floor(at.y));
      const lifted = liftedRoofAt(at);
      const levels = held.flatMap((room) => {
        const corner = roomCorner(room);
        return ground.levelAt(corner.x * SUBTILES, corner.y * SUBTILES) ?? [];
      });
      const files = [...new Set([...(here ? [here] : []), ...levels].flatMap(({ row }) => row.libraries))];
      const laid = held.map(roomAt);
      const tiles = joinBytes(laid.map((room) => room.tiles));
      const view = viewOf(tiles);
      const { room, librarySlot, pop } = Q9_SESSION_TILE.fields;
      let count = 0;
      laid.forEach(({ placed }, ordinal) => {
        for (const tile of placed) {
          const base = count++ * Q9_SESSION_TILE.size;
          const isOverhead = tile.record.layer === LAYER.roofs && tile.house?.id === lifted;
          room.set(view, base + room.offset, ordinal);
          librarySlot.set(view, base + librarySlot.offset, files.indexOf(tile.library));
          pop.set(view, base + pop.offset, Number(isOverhead));
        }
      });
      const entries = joinBytes(laid.map((room) => room.entries));
      return { count, tiles, entries, coordLists: joinBytes(laid.map((room) => room.coordLists)), files };
    },
  };
}

const coordListOf = (house: House | undefined) =>
  house ? { nIndex: house.id, x0: house.left, y0: house.top, x1: house.right, y1: house.bottom } : { nIndex: NO_HOUSE };

function withRecords(placed: readonly PlacedTile[]): LaidRoom {
  const packed = <Layout extends RecordLayout>(layout: Layout, of: (tile: PlacedTile) => Partial<RecordOf<Layout>>) => {
    const bytes = new Uint8Array(placed.length * layout.size);
    const view = viewOf(bytes);
    placed.forEach((tile, i) => {
      layout.write(view, i * layout.size, of(tile));
    });
    return bytes;
  };
  return {
    placed,
    tiles: packed(Q9_SESSION_TILE, ({ record }) => record),
    entries: packed(TILE_ENTRY, ({ entry }) => ({ entry })),
    coordLists: packed(TILE_COORD_LIST, ({ house }) => coordListOf(house)),
  };
}

/** Picks a picture weighted by rarity, or uniformly when none has a rarity. */
function pickByRarity(pictures: readonly Picture[], throwOfDice: number): number {
  const weights = pictures.map(({ head }) => Math.max(0, head.rarity));
  const sum = weights.reduce((total, weight) => total + weight, 0);
  if (sum === 0) return Math.floor(throwOfDice * pictures.length);
  let left = throwOfDice * sum;
  return Math.max(
    0,
    weights.findIndex((weight) => {
      left -= weight;
      return left < 0;
    }),
  );
}

/** Roof cells that touch each other are one house. */
function findHouses({ id, layout, x, y }: Level): readonly House[] {
  const { map } = layout();
  const { width } = map;
  const roofs = new Set<number>();
  for (const layer of map.walls) {
    layer.forEach((cell, i) => {
      if (cell?.orientation === ORIENTATION.roof) roofs.add(i);
    });
  }
  const beside = (cell: number) => [
    ...(cell % width > 0 ? [cell - 1] : []),
    ...(cell % width < width - 1 ? [cell + 1] : []),
    ...[cell - width, cell + width],
  ];
  const houses: House[] = [];
  for (const first of roofs) {
    roofs.delete(first);
    const cells = [first];
    for (const cell of cells) cells.push(...beside(cell).filter((next) => roofs.delete(next)));
    const columns = cells.map((cell) => x / SUBTILES + (cell % width));
    const rows = cells.map((cell) => y / SUBTILES + Math.floor(cell / width));
    houses.push({
      id: id * MOST_HOUSES + houses.length,
      left: Math.min(...columns),
      top: Math.min(...rows),
      right: Math.max(...columns),
      bottom: Math.max(...rows),
    });
  }
  return houses;
}
