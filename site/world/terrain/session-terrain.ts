/** The terrain renderer of one act. */
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import type { Dt1Tile } from "../../formats/dt1.ts";
import type { WorldSprite } from "./draw-order.ts";
import type { SessionLightmap } from "./light-map.ts";
import type { Xy } from "./projection.ts";
import type { PlacedTile } from "./terrain-records.ts";

export type FloorGate = (left: number, top: number, right: number, bottom: number, x: number, y: number) => number;
export interface TerrainDrawStats {
  readonly requested: number;
  readonly resolved: number;
  readonly drawn: number;
  readonly missing: number;
  readonly floors: number;
  readonly walls: number;
  readonly sprites: number;
}
export type AfterFloors = (
  ground: import("../pixel-buffer.ts").PixelBuffer,
  floors: readonly { readonly tile: PlacedTile; readonly dt1Tile: Dt1Tile }[],
  viewport: { readonly width: number; readonly height: number; readonly offsetX: number; readonly offsetY: number },
) => void;

export interface SessionTerrain {
  readonly errors: readonly string[];
  preload(path: string): void;
  setBackdrop(word: number | null): void;
  setFloorGate(gate: FloorGate | null): void;
  setFloorFlags(flags: Uint8Array | null): void;
  setLightGrid(map: SessionLightmap | null): void;
  draw(
    ctx: CanvasRenderingContext2D,
    tiles: readonly PlacedTile[],
    files: readonly string[],
    player: Xy,
    width: number,
    height: number,
    sprites?: readonly WorldSprite[],
    afterFloors?: AfterFloors,
    centreX?: number,
  ): TerrainDrawStats;
}

export function createSessionTerrain(_options: {
  readonly read: (path: string) => Uint8Array;
  readonly palettePath: string;
  readonly documentObject?: CanvasSource;
}): SessionTerrain {
  throw new Error("TODO(terrain)");
}
