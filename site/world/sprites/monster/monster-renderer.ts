/** Draws monsters, townspeople and players who have taken a monster's form. */
import type { CanvasSource } from "../../../drawing/frame-canvas.ts";
import { MONSTER_MODE } from "../../../engine/values.ts";
import { createBoundedCache } from "../../../lib/bounded-cache.ts";
import { orNull } from "../../../lib/errors.ts";
import { getOrCreate } from "../../../lib/memo.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { isDeathToken, layerDrawMode } from "../layered-animation.ts";
import { createLoadBudget, type MayLoad } from "../load-budget.ts";
import { createRasterCache, type Placement, paintComposed, paintLayer } from "../rasters.ts";
import { createUnitShadowRenderer } from "../shadow/unit-shadow-renderer.ts";
import { animationBytes, cachingReader } from "../sprite-files.ts";
import { type Act, createActColours } from "../unit-colours.ts";
import { createFacingWarmUp } from "./facing-warm-up.ts";
import { type DrawnMonster, type LoadedMonster, loadMonsterAnimation } from "./monster-animation.ts";
import { logMonsterDraw, type MonsterDrawResult, monsterDrawResult } from "./monster-draw-result.ts";
import { advanceMonsterDeadClock, type DeadClock, monsterFrame } from "./monster-frame.ts";

export interface MonsterRendererOptions {
  readonly shadow?: boolean;
  readonly mayLoad?: MayLoad;
  /** Runs what is done in idle time. No read there may wait for the network. */
  readonly whenIdle?: (work: () => void) => void;
}

const WEAPON_MODES: readonly number[] = [MONSTER_MODE.A1, MONSTER_MODE.A2, MONSTER_MODE.SQ];

function animationKey({ code, mode, seqMode, direction, components, baseWeaponClass, cofPath }: DrawnMonster): string {
  const weaponClass = WEAPON_MODES.includes(mode) ? baseWeaponClass : null;
  return `${code}:${mode}:${seqMode}:${direction}:${components}:${weaponClass ?? ""}:${cofPath ?? ""}`;
}

/** In 64 facings: up to three of 16 directions to either side. A pack that turns at once soon faces the right way. */
const NEAR_TURNS = [4, 60, 8, 56, 12, 52];

export function createMonsterRenderer(
  read: ReadAsset,
  documentObject: CanvasSource,
  { shadow = false, mayLoad, whenIdle = (work) => work() }: MonsterRendererOptions = {},
) {
  const coloursOf = createActColours(read);
  const shadows = shadow ? createUnitShadowRenderer(read) : null;
  const readCached = cachingReader(read);
  const animations = createBoundedCache<LoadedMonster>({ byteSize: animationBytes });
  const frameRasters = createRasterCache(documentObject);
  const layerRasters = createRasterCache(documentObject);
  /** To be counted, and to report each once: `getOrCreate` knows when an animation that failed is to be tried again. */
  const failedKeys = new Set<string>();
  const deadClocks = new Map<string, DeadClock>();
  const budget = createLoadBudget(mayLoad, (key) => animations.peek(key) !== undefined);
  let shownAct: Act = null;
  const warmUp = createFacingWarmUp((actor) => whenIdle(() => void load(animationKey(actor), actor, shownAct)));
  let deferred = false;
  let lastResult: MonsterDrawResult | null = null;

  /** Returns the number of frames that could be built. */
  function buildRasters(animation: LoadedMonster, act: Act): number {
    const { palette } = coloursOf(act);
    const { framesPerDirection } = animation.cof;
    for (let frame = 0; frame < framesPerDirection; frame++) {
      const composed = orNull(() => animation.composed(frame));
      if (!composed) return frame;
      if (!animation.blends) frameRasters.get(composed, palette);
    }
    return framesPerDirection;
  }

  const load = (key: string, actor: DrawnMonster, act: Act) =>
    orNull(() =>
      getOrCreate(animations, key, () => {
        const animation = loadMonsterAnimation(readCached, actor);
        // While the frame has time for it: a pack that walks in step would need each next picture at the same moment.
        if (mayLoad) buildRasters(animation, act);
        return animation;
      }),
    );

  function currentFrame(unit: string, actor: DrawnMonster, { cof }: LoadedMonster): number {
    const clock = advanceMonsterDeadClock(actor, deadClocks.get(unit));
    if (clock) deadClocks.set(unit, clock);
    else deadClocks.delete(unit);
    return monsterFrame(clock?.position ?? actor.framePrecise, actor.frameCountPrecise, cof.framesPerDirection);
  }

  /** Returns null, with a warning, if the layers can't be put together. */
  function compose(
    actor: DrawnMonster,
    animation: LoadedMonster,
    frame: number,
    highlight: boolean,
  ): MonsterDrawResult | null {
    try {
      return monsterDrawResult(actor, animation, frame, highlight);
    } catch (error) {
      if (failedKeys.has(animationKey(actor))) return null;
      const { code, mode, direction } = actor;
      console.warn(`monster ${code} mode ${mode} dir ${direction} frame ${frame}: ${(error as Error).message}`);
      return null;
    }
  }

  function paint(at: Placement, animation: LoadedMonster, result: MonsterDrawResult, act: Act): void {
    const { id, classId, code, token, cofDirection: direction, componentDirections, frame } = result;
    if (shadows && !isDeathToken(token)) {
      const identity = {
        kind: "monster",
        id,
        classId,
        code,
        token,
        direction,
        componentDirections,
        frame,
        act,
      } as const;
      shadows.draw(at.ctx, at.x, at.y, animation, identity);
    }
    if (animation.blends) {
      for (const { plane, record } of animation.layers(frame))
        paintLayer(at, plane, layerDrawMode(record), layerRasters);
    } else {
      paintComposed(at, animation.composed(frame), frameRasters);
    }
  }

  return {
    /** Draws with the anchor at `x`, `y`. Returns null if the art is missing or damaged, or has to wait its turn. */
    draw(
      ctx: CanvasRenderingContext2D,
      x: number,
      y: number,
      actor: DrawnMonster,
      act: Act,
      highlight = false,
    ): MonsterDrawResult | null {
      // A player in this form can have the same id.
      const unit = `${actor.code}:${actor.id}`;
      const wanted = animationKey(actor);
      shownAct = act;
      const similar = () =>
        NEAR_TURNS.map((turn) => animationKey({ ...actor, direction: (actor.direction + turn) & 63 }));
      const shown = budget.choose(unit, wanted, () => void load(wanted, actor, act), similar);
      deferred = shown === null;
      if (!shown) return null;

      const animation = load(shown.animation, actor, act);
      const result =
        animation && compose(actor, animation, shown.frame ?? currentFrame(unit, actor, animation), highlight);
      if (!animation || !result) {
        failedKeys.add(shown.animation);
        return null;
      }
      budget.markShown(unit, shown.animation, result.frame);
      paint({ ctx, x, y, colours: coloursOf(act), highlight }, animation, result, act);
      logMonsterDraw(actor, animation, result, x, y);
      lastResult = result;
      return result;
    },
    /** Builds every frame of the current mode and facing ahead of time, and returns their number. */
    prepare(actor: DrawnMonster, act: Act): number {
      const animation = load(animationKey(actor), actor, act);
      return animation ? buildRasters(animation, act) : 0;
    },
    /** Queues the two neighbouring facings for decoding in idle time. */
    warm: warmUp.warm,
    /** Forgets what is stored by unit id, since the next game uses the same ids. */
    resetSession(): void {
      deadClocks.clear();
      budget.reset();
      warmUp.reset();
    },
    /** The last draw returned null because the frame had no time for the decode. */
    get deferred() {
      return deferred;
    },
    get lastEvidence() {
      return lastResult;
    },
    get decodedAnimations() {
      return animations.size;
    },
    get failures() {
      return failedKeys.size;
    },
    get rasterizedLayers() {
      return layerRasters.size;
    },
    get rasterizedLayerBytes() {
      return layerRasters.bytes;
    },
  };
}

export type MonsterRenderer = ReturnType<typeof createMonsterRenderer>;
