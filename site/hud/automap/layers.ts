/**
 * What the hero has seen. Each tile or object is one cell, a frame of the automap sheet at a point of the map. A layer
 * holds the cells of the levels that are drawn together, and only grows.
 *
 * Map points are pixels of the full-size map, where a tile is a diamond of 16 × 8.
 */
import type { AutomapSaveCell } from "../../engine/records/hud.ts";
import type { Xy } from "../../lib/scene.ts";
import type { PictureFamily } from "./landmarks.ts";
import type { SavedCell, SavedLayers } from "./saved-file.ts";

/** The order in which cells are drawn. The first three are the layers of the terrain's tiles. */
export const RANK = Object.freeze({ floor: 0, wall: 1, roof: 2, object: 3, picture: 4 });

export interface Cell extends Xy {
  readonly frame: number;
  readonly rank: number;
  /** A town picture has a sheet of its own. */
  readonly family?: PictureFamily;
}

export const isTileCell = ({ rank }: Cell): boolean => rank < RANK.object;

export const tileMapPoint = (tileX: number, tileY: number): Xy => ({ x: 8 * (tileX - tileY), y: 4 * (tileX + tileY) });

/** A saved cell and the tile that it was made from have the same key. */
export const tileKey = ({ x, y }: Xy, rank: number): string => `${x},${y},${rank}`;

export interface Layer {
  readonly cells: ReadonlyMap<string, Cell>;
  set(key: string, cell: Cell): void;
  /** By rank, and within a rank in the order of finding. Sorted again only after a change. */
  inDrawOrder(): readonly Cell[];
  /** The tiles, as the saved file keeps them. Listed again only after a change. */
  toSave(): readonly SavedCell[];
}

export function createLayer(): Layer {
  const cells = new Map<string, Cell>();
  let sorted: Cell[] | null = null;
  let listed: SavedCell[] | null = null;
  return {
    cells,
    set(key, cell) {
      cells.set(key, cell);
      sorted = null;
      listed = null;
    },
    inDrawOrder() {
      sorted ??= [...cells.values()].sort((a, b) => a.rank - b.rank);
      return sorted;
    },
    toSave() {
      listed ??= [...cells.values()].filter(isTileCell).map(asSaved);
      return listed;
    },
  };
}

/** Puts saved cells into a layer, in place of those found in this game. Frames that the sheet lacks are left out. */
export function seed(layer: Layer, saved: readonly SavedCell[], frameCount: number): void {
  for (const { frame, x, y, wall } of saved) {
    const rank = wall ? RANK.wall : RANK.floor;
    if (frame < frameCount) layer.set(tileKey({ x, y }, rank), { frame, x, y, rank });
  }
}

const asSaved = ({ frame, x, y, rank }: Cell): SavedCell => ({ frame, x, y, wall: rank !== RANK.floor });

type SaveList = readonly AutomapSaveCell[];

function saveListOf(layer: number, cells: readonly SavedCell[]): SaveList {
  const list = new Map<string, AutomapSaveCell>();
  for (const { frame, x, y, wall } of cells) {
    const key = `${x},${y},${wall}`;
    if (!list.has(key)) list.set(key, { layer, frame, x, y, wall: Number(wall) });
  }
  return [...list.values()];
}

/**
 * Returns the function that lists the cells for the next saved file. Layers that this game never reached are written
 * back as they were loaded. After an evening there are tens of thousands, so only a layer that has changed is listed
 * again, and while none has, the list is the same object.
 */
export function createSaveList() {
  const known = new Map<number, { readonly cells: readonly SavedCell[]; readonly list: SaveList }>();
  let whole: SaveList = [];

  return (layers: ReadonlyMap<number, Layer>, saved: SavedLayers): SaveList => {
    const current = new Map([...saved, ...[...layers].map(([number, layer]) => [number, layer.toSave()] as const)]);
    const changed = [...current].filter(([number, cells]) => known.get(number)?.cells !== cells);
    for (const [number, cells] of changed) known.set(number, { cells, list: saveListOf(number, cells) });
    if (changed.length > 0) whole = [...known.values()].flatMap(({ list }) => list);
    return whole;
  };
}
