/** Writes tiles into the draw log, in the terms of the game's own renderer. */
import { type DrawRecord, drawListActive } from "../../drawing/drawlist.ts";
import { liesFlat, ORIENTATION } from "./orientation.ts";
import { FLOOR_DX, FLOOR_DY, SUBTILES_PER_TILE } from "./projection.ts";
import { type PlacedTile, TILE_LAYER } from "./terrain-records.ts";
import { libraryKey, type TileResolution } from "./tile-art.ts";
import { isHidden, isPopped, type TerrainDrawEntry, type Viewport, WALL_DY } from "./tile-placement.ts";

interface TileDrawRecord extends DrawRecord {
  /** The tile's corner in subtiles. */
  readonly a: number;
  readonly b: number;
  readonly rect: readonly [left: number, top: number, width: number, height: number];
}

function terrainDrawOp(tile: Pick<PlacedTile, "orientation" | "layer" | "hidesPlayer">) {
  if (liesFlat(tile.orientation)) return "floor";
  if (tile.orientation === ORIENTATION.shadow) return "shadowtile";
  return tile.layer === TILE_LAYER.roofs || tile.hidesPlayer ? "roof" : "wall";
}

export function recordTile({ tile, dt1Tile, file, x, y }: TerrainDrawEntry, op?: string): void {
  if (!drawListActive()) return;
  const { originX, originY, width, height } = dt1Tile.box;
  const record: TileDrawRecord = {
    op: op ?? terrainDrawOp(tile),
    path: `${libraryKey(file) || "?"} ${tile.orientation} ${tile.mainIndex} ${tile.subIndex}`,
    frame: dt1Tile.rarity,
    x: x - originX - (liesFlat(tile.orientation) ? FLOOR_DX : 0),
    y: y - originY,
    mode: 0,
    hash: 0,
    a: tile.worldX * SUBTILES_PER_TILE,
    b: tile.worldY * SUBTILES_PER_TILE,
    rect: [x, y, width, height],
  };
  globalThis.__q9DrawList?.push(record);
}

/** The game also submits the walls and shadows that have no pixels. */
export function recordEmptyTiles(tiles: readonly PlacedTile[], resolutions: readonly TileResolution[], view: Viewport) {
  if (!drawListActive()) return;
  tiles.forEach((tile, index) => {
    const { dt1Tile, file } = resolutions[index]!;
    if (dt1Tile?.blockCount !== 0 || liesFlat(tile.orientation) || isHidden(tile) || isPopped(tile)) return;
    const x = tile.screenX + view.offsetX + FLOOR_DX;
    const y = tile.screenY + view.offsetY + FLOOR_DY + WALL_DY;
    if (x < 0 || x >= view.width || y < 0 || y >= view.height) return;
    recordTile({ tile, dt1Tile, file, x, y }, tile.orientation === ORIENTATION.shadow ? "shadowtile" : "wall");
  });
}
