/** Draws players and their corpses from the class's art, dressed in what they wear. */
import type { CanvasSource } from "../../../drawing/frame-canvas.ts";
import { createBoundedCache } from "../../../lib/bounded-cache.ts";
import { getOrCreate } from "../../../lib/memo.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { COMPONENT, isDeathToken } from "../layered-animation.ts";
import { createRasterCache, paintComposed } from "../rasters.ts";
import { createUnitShadowRenderer } from "../shadow/unit-shadow-renderer.ts";
import { animationBytes, cachingReader } from "../sprite-files.ts";
import { createActColours } from "../unit-colours.ts";
import { loadPlayerAnimation, type PlayerAnimation } from "./player-animation.ts";
import { playerClassInfo } from "./player-classes.ts";
import { createPlayerCompositeResolver, START_BASE } from "./player-composite.ts";
import { logPlayerDraw, type PlayerDrawResult, playerDrawResult } from "./player-draw-result.ts";
import { selectPlayerFrame } from "./player-frame.ts";
import { drawnPlayerState, type PlayerFigure, playerModeToken } from "./player-state.ts";

export interface PlayerRendererOptions {
  readonly shadow?: boolean;
  /** Of the decoded animations; only scripts set it. */
  readonly decodeCacheByteLimit?: number;
}

export function createPlayerRenderer(
  read: ReadAsset,
  documentObject: CanvasSource,
  { shadow = false, decodeCacheByteLimit }: PlayerRendererOptions = {},
) {
  const composites = createPlayerCompositeResolver(read);
  const coloursOf = createActColours(read);
  const shadows = shadow ? createUnitShadowRenderer(read) : null;
  const readCached = cachingReader(read);
  const animations = createBoundedCache<PlayerAnimation>({ maxBytes: decodeCacheByteLimit, byteSize: animationBytes });
  const rasters = createRasterCache(documentObject);
  let lastResult: PlayerDrawResult | null = null;

  return {
    /** Draws with the anchor at `x`, `y`. Throws, and draws nothing, if art or tables are missing or damaged. */
    draw(ctx: CanvasRenderingContext2D, x: number, y: number, given: PlayerFigure): PlayerDrawResult {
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
      // The animation keeps its composed frames; the selection only finds them.
      paintComposed({ ctx, x, y, colours, highlight: false }, animation.composed(frame), rasters);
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

export type PlayerRenderer = ReturnType<typeof createPlayerRenderer>;

/** The page doesn't call it. */
export const createAmazonPlayerRenderer = (read: ReadAsset, documentObject: CanvasSource): PlayerRenderer =>
  createPlayerRenderer(read, documentObject);
