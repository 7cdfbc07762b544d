/**
 * The terrain renderer of one act. A frame has two halves. The ground (lower walls, floors, ripples, shadows) is
 * composed in memory and written to the canvas once. Walls and sprites are then drawn over it cell by cell, roofs last.
 */

import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { gUnit } from "../../drawing/graphics-trace.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { groupBy } from "../../lib/group-by.ts";
import type { Xy } from "../../lib/scene.ts";
import { type PixelBuffer, pixelBufferOf } from "../pixel-buffer.ts";
import { overlayCompare, overlayKey, type WorldSprite } from "./draw-order.ts";
import { type SessionLightmap, unitLightAlpha } from "./light-map.ts";
import { isLowerWall, ORIENTATION } from "./orientation.ts";
import { roofsNotOver } from "./roof-cull.ts";
import { recordEmptyTiles, recordTile } from "./terrain-draw-identity.ts";
import { type LevelTiles, type PlacedTile, TILE_LAYER } from "./terrain-records.ts";
import { type TerrainDrawStats, terrainStats } from "./terrain-stats.ts";
import { createTileResolver, identityOf, type TerrainReader } from "./tile-art.ts";
import { createTilePainter, wallPassCosts, withAlpha } from "./tile-painter.ts";
import { type FloorGate, placeTiles, type TerrainDrawEntry, type Viewport, viewportOf } from "./tile-placement.ts";
import { createRoofFades, SOLID } from "./wall-fade.ts";

/** Draws into the ground after the floors, which it is given in drawing order, and before the shadows. */
export type AfterFloors = (ground: PixelBuffer, floors: readonly TerrainDrawEntry[], viewport: Viewport) => void;

/** One frame of a level, for a canvas of this size. */
export interface TerrainFrame extends LevelTiles {
  /** The camera's world point, and its canvas column: the middle one unless it is given. */
  readonly player: Xy;
  readonly centreX?: number | undefined;
  readonly width: number;
  readonly height: number;
  readonly sprites?: readonly WorldSprite[];
  readonly afterFloors?: AfterFloors | undefined;
}

export interface SessionTerrainOptions {
  readonly read: TerrainReader;
  readonly palettePath: string;
  readonly documentObject?: CanvasSource;
}

type Entries = readonly TerrainDrawEntry[];
type Order = (a: TerrainDrawEntry, b: TerrainDrawEntry) => number;

const byOrdinal: Order = (a, b) => a.tile.ordinal - b.tile.ordinal;
const byDepth: Order = (a, b) => a.tile.screenY - b.tile.screenY || byOrdinal(a, b);
const byCell: Order = (a, b) => a.tile.worldY - b.tile.worldY || a.tile.worldX - b.tile.worldX || byOrdinal(a, b);

function passOf({ tile }: TerrainDrawEntry) {
  if (tile.layer === TILE_LAYER.floors) return "floors";
  if (tile.orientation === ORIENTATION.shadow) return "shadows";
  if (tile.orientation === ORIENTATION.roof) return "roofs";
  return isLowerWall(tile.orientation) ? "lowerWalls" : "walls";
}

function drawEach(entries: Entries, draw: (entry: TerrainDrawEntry) => void): void {
  for (const entry of entries) {
    draw(entry);
    recordTile(entry);
  }
}

export function createSessionTerrain({ read, palettePath, documentObject = document }: SessionTerrainOptions) {
  const resolver = createTileResolver(read);
  const painter = createTilePainter(read, palettePath, documentObject);
  const fades = createRoofFades();
  const culling = { gate: null as FloorGate | null, flags: null as Uint8Array | null };
  let backdrop: number | null = null;
  let light: SessionLightmap | null = null;
  let groundImage: ImageData | null = null;

  function beginGround(ctx: CanvasRenderingContext2D, { width, height }: Viewport): ImageData {
    if (backdrop === null) return ctx.getImageData(0, 0, width, height);
    if (groundImage?.width !== width || groundImage.height !== height) groundImage = ctx.createImageData(width, height);
    pixelBufferOf(groundImage).words.fill(backdrop);
    return groundImage;
  }

  function fadeAlpha(tile: PlacedTile): number {
    if (tile.layer !== TILE_LAYER.walls || tile.hidesPlayer === undefined) return SOLID;
    const key = `${tile.room}:${tile.ordinal}:${tile.worldX}:${tile.worldY}:${identityOf(tile)}`;
    return fades(key, tile.hidesPlayer, performance.now());
  }

  function drawWall(ctx: CanvasRenderingContext2D, entry: TerrainDrawEntry): void {
    const start = perfT0();
    const alpha = fadeAlpha(entry.tile);
    wallPassCosts.add("terrain-fade", start);
    painter.wall(ctx, entry, alpha);
    recordTile(entry);
  }

  /** A sprite fades into the dark with the ground under it. */
  function drawSprite(ctx: CanvasRenderingContext2D, sprite: WorldSprite): void {
    const start = perfT0();
    const { wx, wy, pass } = sprite;
    gUnit(sprite.u, wx ?? 0, wy ?? 0);
    const cell = wx === undefined || wy === undefined ? undefined : light?.at(Math.round(wx), Math.round(wy));
    withAlpha(ctx, cell === undefined ? 1 : unitLightAlpha(cell), () => sprite.draw(ctx));
    wallPassCosts.add("units", start);
    if (pass && start !== 0) perfT(`units-${pass}`, start);
  }

  function drawStanding(ctx: CanvasRenderingContext2D, walls: Entries, sprites: readonly WorldSprite[]): void {
    const items = [...walls, ...sprites].map((item) => ({ item, key: overlayKey(item) })).sort(overlayCompare);
    for (const { item } of items) {
      if ("draw" in item) drawSprite(ctx, item);
      else drawWall(ctx, item);
    }
  }

  function draw(ctx: CanvasRenderingContext2D, frame: TerrainFrame): TerrainDrawStats {
    const { tiles, files, player, sprites = [], afterFloors } = frame;
    let start = perfT0();
    const view = viewportOf(player, frame.width, frame.height, frame.centreX);
    const resolutions = resolver.resolve(tiles, files);
    const entries = placeTiles(tiles, resolutions, view, culling).filter(resolver.isWhole);
    const {
      lowerWalls = [],
      floors = [],
      shadows = [],
      walls = [],
      roofs = [],
    } = Object.fromEntries(groupBy(entries, passOf));
    recordEmptyTiles(tiles, resolutions, view);
    perfT("terrain-resolve", start);

    start = perfT0();
    painter.beginFrame(light);
    const image = beginGround(ctx, view);
    const ground = pixelBufferOf(image);
    // Cliff faces reach under the ground beside them, so the floors cover them.
    drawEach(lowerWalls.sort(byDepth), (entry) => painter.lowerWall(ground, entry));
    drawEach(floors.sort(byOrdinal), (entry) => painter.floor(ground, entry));
    afterFloors?.(ground, floors, view);
    drawEach(shadows.sort(byCell), (entry) => painter.shadow(ground, entry));
    const composed = perfT0();
    ctx.putImageData(image, 0, 0);
    perfT("lit-floor-put", composed);
    perfT("terrain-floor", start);

    start = perfT0();
    drawStanding(ctx, walls, sprites);
    const shownRoofs = roofsNotOver(roofs, player).sort(byCell);
    for (const roof of shownRoofs) drawWall(ctx, roof);
    perfT("terrain-wall", start);
    wallPassCosts.record();

    return terrainStats(tiles, resolutions, {
      floors,
      walls: entries.filter((entry) => passOf(entry) !== "floors"),
      drawn: entries.length - roofs.length + shownRoofs.length,
      sprites: sprites.length,
    });
  }

  return {
    /** "path: error" for each library that could not be read. Its tiles leave holes. */
    get errors(): readonly string[] {
      return resolver.errors();
    },
    /** Reads a library in many short tasks, so that no frame has to. Never rejects. */
    preload: resolver.preload,
    unread: resolver.unread,
    /** The pixel that shows where no floor is. With null, the canvas's own pixels show, at the cost of reading them. */
    setBackdrop(word: number | null): void {
      backdrop = word;
    },
    setFloorGate(gate: FloorGate | null): void {
      culling.gate = gate;
    },
    setFloorFlags(flags: Uint8Array | null): void {
      culling.flags = flags;
    },
    /** With null everything is drawn unlit. */
    setLightGrid(map: SessionLightmap | null): void {
      light = map;
    },
    draw,
  };
}

export type SessionTerrain = ReturnType<typeof createSessionTerrain>;
