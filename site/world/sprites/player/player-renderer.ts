/** Draws players and their corpses from the class's art, dressed in what they wear. */
import type { CanvasSource } from "../../../drawing/frame-canvas.ts";
import { getOrCreate } from "../../../lib/memo.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { createActColours } from "../act-colours.ts";
import { COMPONENT, isDeathToken } from "../layered-animation.ts";
import { createRasterCache, paintComposed } from "../rasters.ts";
import { createRenderCache, MIB } from "../render-cache.ts";
import { createUnitShadowRenderer } from "../shadow/unit-shadow-renderer.ts";
import { cachingReader, decodedBytes } from "../sprite-files.ts";
import { loadPlayerAnimation, type PlayerAnimation } from "./player-animation.ts";
import { playerClassInfo } from "./player-classes.ts";
import { createPlayerCompositeResolver, START_BASE } from "./player-composite.ts";
import { logPlayerDraw, type PlayerDrawResult, playerDrawResult } from "./player-draw-result.ts";
import { selectPlayerFrame } from "./player-frame.ts";
import { drawnPlayerState, type PlayerFigure, playerModeToken } from "./player-state.ts";

export interface PlayerRenderer {
  /** Draws with the anchor at `x`, `y`. Throws, and draws nothing, if art or tables are missing or damaged. */
  draw(ctx: CanvasRenderingContext2D, x: number, y: number, state: PlayerFigure): PlayerDrawResult;
  readonly decodedModes: number;
  readonly decodedBytes: number;
  readonly rasterizedFrames: number;
  readonly lastEvidence: PlayerDrawResult | null;
}

export interface PlayerRendererOptions {
  readonly shadow?: boolean;
  /** Of the decoded animations; only scripts set it. */
  readonly decodeCacheByteLimit?: number;
}

const PLAYER_DECODE_CACHE_ENTRIES = 128;
const PLAYER_DECODE_CACHE_BYTES = 64 * MIB;
const PLAYER_RASTER_CACHE_ENTRIES = 256;
const PLAYER_RASTER_CACHE_BYTES = 16 * MIB;
/** The files of the last few modes, so that turning reads nothing and facings share their direction blocks. */
const FILE_CACHE_ENTRIES = 64;
const FILE_CACHE_BYTES = 8 * MIB;

export function createPlayerRenderer(
  read: ReadAsset,
  documentObject: CanvasSource,
  { shadow = false, decodeCacheByteLimit = PLAYER_DECODE_CACHE_BYTES }: PlayerRendererOptions = {},
): PlayerRenderer {
  const composites = createPlayerCompositeResolver(read);
  const coloursOf = createActColours(read);
  const shadows = shadow ? createUnitShadowRenderer(read) : null;
  const readCached = cachingReader(read, FILE_CACHE_ENTRIES, FILE_CACHE_BYTES);
  const animations = createRenderCache<PlayerAnimation>({
    limit: PLAYER_DECODE_CACHE_ENTRIES,
    maxBytes: decodeCacheByteLimit,
    byteSize: ({ components }) => [...components.values()].reduce((sum, art) => sum + decodedBytes(art), 0),
  });
  const rasters = createRasterCache(documentObject, {
    limit: PLAYER_RASTER_CACHE_ENTRIES,
    maxBytes: PLAYER_RASTER_CACHE_BYTES,
  });
  let lastResult: PlayerDrawResult | null = null;

  return {
    draw(ctx, x, y, given) {
      const state = drawnPlayerState(given);
      const token = playerModeToken(state.mode);
      const classToken = playerClassInfo(state.playerClass).token;
      const direction64 = state.direction ?? 0;
      const weaponClass = isDeathToken(token) ? "hth" : state.weaponClass;
      const composition = composites.resolve(state.items, START_BASE, weaponClass, state.primaryWeaponId);
      const variants = COMPONENT.map((_, component) => composition.components[component]);
      const key = `${classToken}:${token}:${composition.weaponClass}:${variants}:${direction64}`;
      const animation = getOrCreate(animations, key, () =>
        loadPlayerAnimation(readCached, state.playerClass, state.mode, { direction64, composition }),
      );

      const { act } = state;
      const colours = coloursOf(act);
      const selection = selectPlayerFrame(animation, state);
      const { direction, componentDirections, frame } = selection;
      const result = playerDrawResult(animation, composition, direction64, selection);
      shadows?.draw(ctx, x, y, animation, {
        kind: "player",
        classToken,
        token,
        direction,
        componentDirections,
        frame,
        act,
      });
      paintComposed({ ctx, x, y, colours, highlight: false }, selection.composed, rasters);
      logPlayerDraw(result, x, y);
      lastResult = result;
      return result;
    },
    get decodedModes() {
      return animations.size;
    },
    get decodedBytes() {
      return animations.retainedBytes;
    },
    get rasterizedFrames() {
      return rasters.size;
    },
    get lastEvidence() {
      return lastResult;
    },
  };
}

/** The page doesn't call it. */
export const createAmazonPlayerRenderer = (read: ReadAsset, documentObject: CanvasSource): PlayerRenderer =>
  createPlayerRenderer(read, documentObject);
