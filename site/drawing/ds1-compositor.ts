/**
 * Draws a whole DS1 map into one canvas: a plan of tiles, the same at every run, and its picture. The page doesn't use
 * it: its levels come from the engine as lists of tiles.
 */
import { type Ds1Cell, type Ds1Map, decodeDs1, decodeDs1Cell } from "../formats/ds1.ts";
import { type Dt1Library, type Dt1Tile, decodeDt1 } from "../formats/dt1.ts";
import { decodeDatPalette } from "../formats/palette.ts";
import { groupBy } from "../lib/group-by.ts";
import { getOrCreate } from "../lib/memo.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { type CanvasSource, createCanvas, frameCanvas } from "./frame-canvas.ts";

/** From one cell's anchor to the next, as the picture's rhombs are wide and high. */
const TILE_WIDTH = 160;
const TILE_HEIGHT = 80;

const preset = (map: string, palette: string) => ({
  ds1: `data\\global\\tiles\\${map}.ds1`,
  palette: `data\\global\\palette\\${palette}\\pal.dat`,
});

/** One town for each act, from act 1 on. */
const ACT_PRESET_ASSETS = [
  preset("ACT1\\TOWN\\townE1", "ACT1"),
  preset("ACT2\\Town\\port2", "ACT2"),
  preset("ACT3\\Docktown\\docktown3", "ACT3"),
  preset("ACT4\\Fort\\fortress", "ACT4"),
  preset("expansion\\Town\\townWest", "ACT5"),
] as const;
export const { ds1: TOWN_E1_DS1, palette: ACT1_PALETTE } = ACT_PRESET_ASSETS[0];

interface TileOption {
  readonly tile: Dt1Tile;
  readonly libraryIndex: number;
  readonly tileIndex: number;
}

export interface Ds1DrawCommand extends TileOption {
  readonly kind: "floor" | "wall";
  readonly layer: number;
  readonly x: number;
  readonly y: number;
  readonly anchorX: number;
  readonly anchorY: number;
  readonly cell: Ds1Cell;
}

/** The archive path of a tile library that a map names as its author had it on his disk. */
export function normalizeDt1Dependency(path: string): string {
  if (typeof path !== "string" || path === "") throw new TypeError("DT1 dependency path must be non-empty");
  return path
    .replaceAll("/", "\\")
    .replace(/^\\+/, "")
    .replace(/^[a-z]:\\q9\\/i, "")
    .replace(/^q9\\/i, "")
    .replace(/\.tg1$/i, ".dt1");
}

/** Tiles that share it are variants. */
const identityOf = ({ mainIndex, subIndex, orientation }: Pick<Ds1Cell, "mainIndex" | "subIndex" | "orientation">) =>
  `${mainIndex}:${subIndex}:${orientation}`;

function tileOptions(libraries: readonly Dt1Library[]): TileOption[] {
  return libraries.flatMap((library, libraryIndex) => {
    if (!Array.isArray(library?.tiles)) throw new TypeError(`invalid DT1 library ${libraryIndex}`);
    return library.tiles.map((tile, tileIndex) => ({ tile, libraryIndex, tileIndex }));
  });
}

const weight = ({ tile }: TileOption): number => Math.max(0, tile.rarity);

/** Chooses by rarity; the same cell always gets the same tile. */
function selectVariant(options: readonly TileOption[], x: number, y: number, layer: number): TileOption | undefined {
  const total = options.reduce((sum, option) => sum + weight(option), 0);
  if (options.length < 2 || total === 0) return options[0];
  let hash = Math.imul(x + 1, 0x1f123bb5) ^ Math.imul(y + 1, 0x05491333) ^ Math.imul(layer + 1, 0x2c1b3c6d);
  hash ^= hash << 13;
  hash ^= hash >>> 17;
  hash ^= hash << 5;
  let value = (hash >>> 0) % total;
  return options.find((option) => {
    value -= weight(option);
    return value < 0;
  });
}

const HIDDEN = 0x80000000;
/** Orientations that mark a place and show nothing. */
const MARKERS: ReadonlySet<number> = new Set([10, 11]);
/** A corner's second half is a tile of its own, which maps leave out. */
const CORNER = 3;
const CORNER_REST = 4;

/** `libraries` stand in the order of the map's dependencies. */
export function composeDs1Map(map: Ds1Map, libraries: readonly Dt1Library[]) {
  if (!map?.floors || !map.walls || !Array.isArray(libraries)) {
    throw new TypeError("decoded DS1 and DT1 libraries are required");
  }
  const variants = groupBy(tileOptions(libraries), ({ tile }) => identityOf(tile));
  const floors: Ds1DrawCommand[] = [];
  const walls: Ds1DrawCommand[] = [];

  const add = (kind: "floor" | "wall", layer: number, x: number, y: number, raw: number, orientation: number) => {
    const cell = decodeDs1Cell(raw, orientation);
    if (cell.prop1 === 0 || raw & HIDDEN) return false;
    const option = selectVariant(variants.get(identityOf(cell)) ?? [], x, y, layer);
    if (!option) return false;
    const anchorX = (x - y) * (TILE_WIDTH / 2);
    const anchorY = (x + y) * (TILE_HEIGHT / 2);
    (kind === "floor" ? floors : walls).push({ ...option, kind, layer, x, y, anchorX, anchorY, cell });
    return true;
  };
  for (let y = 0, at = 0; y < map.height; y++) {
    for (let x = 0; x < map.width; x++, at++) {
      map.floors.forEach((floor, layer) => add("floor", layer, x, y, floor[at]!, 0));
      map.walls.forEach((wall, layer) => {
        const orientation = map.orientations[layer]![at]!;
        if (MARKERS.has(orientation)) return;
        const isDrawn = add("wall", layer, x, y, wall[at]!, orientation);
        if (isDrawn && orientation === CORNER) add("wall", layer + map.walls.length, x, y, wall[at]!, CORNER_REST);
      });
    }
  }
  walls.sort((a, b) => a.x + a.y - (b.x + b.y) || a.y - b.y || a.layer - b.layer);
  return {
    width: map.width,
    height: map.height,
    /** How many there are of each. */
    dependencies: map.dependencies.length,
    libraries: libraries.length,
    libraryTileCount: libraries.reduce((sum, library) => sum + library.tiles.length, 0),
    identityCount: variants.size,
    floorCount: floors.length,
    wallCount: walls.length,
    floors,
    walls,
    /** In drawing order. */
    commands: [...floors, ...walls],
  };
}

export function loadActPresetComposition(read: ReadAsset, act0: number) {
  const asset = ACT_PRESET_ASSETS[act0];
  if (!asset) throw new RangeError(`unsupported act ${act0 + 1}`);
  const map = decodeDs1(read(asset.ds1));
  const libraries = map.dependencies.map((path) => decodeDt1(read(normalizeDt1Dependency(path))));
  const palette = decodeDatPalette(read(asset.palette));
  return { act0, asset, map, libraries, palette, plan: composeDs1Map(map, libraries) };
}

export type Ds1Composition = ReturnType<typeof loadActPresetComposition>;

export const loadTownE1Composition = (read: ReadAsset): Ds1Composition => loadActPresetComposition(read, 0);

/** Where the anchor of the map's first cell lies on the canvas, and how many different tiles it shows. */
export interface Ds1CanvasNotes {
  readonly q9OriginX: number;
  readonly q9OriginY: number;
  readonly q9TileCacheSize: number;
}

export function createDs1Canvas(
  { plan, palette }: Pick<Ds1Composition, "plan" | "palette">,
  documentObject: CanvasSource | undefined = globalThis.document,
): HTMLCanvasElement & Ds1CanvasNotes {
  if (!documentObject) throw new TypeError("canvas document is unavailable");
  if (plan.commands.length === 0) throw new TypeError("DS1 composition contains no drawable tiles");

  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  const placed = plan.commands.map(({ tile, anchorX, anchorY }) => {
    const x = anchorX - TILE_WIDTH / 2 + tile.pixels.originX;
    const y = anchorY + tile.pixels.originY;
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x + tile.pixels.width);
    bottom = Math.max(bottom, y + tile.pixels.height);
    return { tile, x, y };
  });

  const { canvas, context } = createCanvas(documentObject, Math.ceil(right - left), Math.ceil(bottom - top));
  context.imageSmoothingEnabled = false;
  const pictures = new Map<Dt1Tile, HTMLCanvasElement>();
  for (const { tile, x, y } of placed) {
    if (tile.pixels.width === 0) continue;
    const picture = getOrCreate(pictures, tile, () => frameCanvas(tile.pixels, palette, documentObject));
    context.drawImage(picture, x - left, y - top);
  }
  return Object.assign(canvas, { q9OriginX: 0 - left, q9OriginY: 0 - top, q9TileCacheSize: pictures.size });
}
