/** Draws map objects: chests, torches, waypoints, portals and the like. */
import { DRAW_MODE, recordSprite } from "../../../drawing/drawlist.ts";
import type { CanvasSource } from "../../../drawing/frame-canvas.ts";
import type { Engine } from "../../../engine/engine.ts";
import type { ObjectPresentation } from "../../../engine/parsers/object-presentations.ts";
import type { CofLayer } from "../../../formats/cof.ts";
import { dc6FrameToRgba } from "../../../formats/palette.ts";
import { createBoundedCache } from "../../../lib/bounded-cache.ts";
import { orNull } from "../../../lib/errors.ts";
import { getOrCreate } from "../../../lib/memo.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import { COMPONENT, type LayeredAnimation, layerDrawMode } from "../layered-animation.ts";
import { createLoadBudget, type MayLoad } from "../load-budget.ts";
import { type Placement, paintComposed, paintLayer, type RasterCache, rasterKey } from "../rasters.ts";
import { createUnitShadowRenderer, type UnitShadowBlit } from "../shadow/unit-shadow-renderer.ts";
import { animationBytes } from "../sprite-files.ts";
import { type PictureBox, pictureReport } from "../sprite-metrics.ts";
import { type Act, createActColours } from "../unit-colours.ts";
import { loadObjectAnimation, type ObjectArt, objectLayerName, objectModeToken } from "./object-animation.ts";
import { createObjectLayerRasterCache } from "./object-layer-raster-cache.ts";
import { createObjectShadowPolicy, type ObjectShadowDecision } from "./object-shadow-policy.ts";

export type DrawnObject = ObjectArt & Pick<ObjectPresentation, "id" | "classId" | "direction" | "framePrecise">;

/** What a draw result says of the object itself. Throws if its layers can't be put together. */
const reportOf = (object: DrawnObject, animation: LayeredAnimation, frame: number) => ({
  id: object.id,
  classId: object.classId,
  token: object.token,
  mode: objectModeToken(object.mode),
  direction: animation.cofDirection,
  frame,
  components: animation.components.size,
  ...pictureReport(animation.composed(frame)),
});

interface DrawnLayer extends Pick<CofLayer, "transparent" | "drawEffect" | "shadow"> {
  readonly component: string;
  readonly path: string;
  /** `DRAW_MODE`. */
  readonly mode: number;
}

export interface ObjectDrawResult extends Readonly<ReturnType<typeof reportOf>> {
  readonly layers: readonly DrawnLayer[];
  readonly shadow: UnitShadowBlit | null;
  readonly shadowLayers: number;
  readonly shadowDecision: ObjectShadowDecision;
}

export interface ObjectRendererOptions {
  readonly shadow?: boolean;
  readonly mayLoad?: MayLoad;
  /** Asked which objects cast a shadow; without it the data table is read. */
  readonly engine?: Engine | null;
  // Only scripts set the sizes of the caches.
  readonly rasterLimit?: number;
  readonly rasterByteLimit?: number;
  readonly animationLimit?: number;
  readonly failureLimit?: number;
}

const CACHE_ENTRIES = 256;
const SHADOWS_OFF: ObjectShadowDecision = { draw: false, reason: "shadow-disabled", drawUnder: null };

const animationKey = ({ token, mode, direction, componentMask }: DrawnObject) =>
  `${token}:${objectModeToken(mode)}:${direction}:${componentMask}`;

const frameOf = (object: DrawnObject, { cof }: LayeredAnimation) =>
  (object.framePrecise >>> 8) % cof.framesPerDirection;

function requireCount(subject: string, limit: number): void {
  if (!Number.isInteger(limit) || limit < 1)
    throw new RangeError(`object ${subject} cache limit must be a positive integer`);
}

export function createObjectRenderer(
  read: ReadAsset,
  documentObject: CanvasSource,
  {
    shadow = false,
    mayLoad,
    engine,
    rasterLimit,
    rasterByteLimit,
    animationLimit = CACHE_ENTRIES,
    failureLimit = CACHE_ENTRIES,
  }: ObjectRendererOptions = {},
) {
  requireCount("animation", animationLimit);
  requireCount("failure", failureLimit);
  const coloursOf = createActColours(read);
  const shadows = createUnitShadowRenderer(read);
  const shadowPolicy = shadow ? createObjectShadowPolicy(read, engine) : null;
  const animations = createBoundedCache<LayeredAnimation>({ limit: animationLimit, byteSize: animationBytes });
  /** First in, first out. */
  const loaded = { get: animations.peek, set: animations.set };
  /** Only to be counted: `getOrCreate` knows when an animation that failed is to be tried again. */
  const failedKeys = createBoundedCache<true>({ limit: failureLimit });
  const pictures = createObjectLayerRasterCache(documentObject, { limit: rasterLimit, byteLimit: rasterByteLimit });
  const rasters: Pick<RasterCache, "get"> = {
    get: (plane, palette) =>
      pictures.get(rasterKey(plane, palette), plane.width, plane.height, () =>
        dc6FrameToRgba({ indices: plane.indexed, opaque: plane.opaque }, palette),
      ),
  };
  const budget = createLoadBudget(mayLoad, (key) => animations.peek(key) !== undefined);
  let lastResult: ObjectDrawResult | null = null;

  const load = (key: string, object: DrawnObject) =>
    orNull(() => getOrCreate(loaded, key, () => loadObjectAnimation(read, object, object.direction)));

  function animationOf(object: DrawnObject, key = animationKey(object)): LayeredAnimation | null {
    if (!object.token) return null;
    const animation = load(key, object);
    if (!animation) failedKeys.set(key, true);
    return animation;
  }

  function paint(at: Placement, object: DrawnObject, animation: LayeredAnimation, frame: number): DrawnLayer[] {
    if (!animation.blends) paintComposed(at, animation.composed(frame), rasters);
    return animation.layers(frame).map(({ record, plane }) => {
      const drawnMode = animation.blends ? paintLayer(at, plane, layerDrawMode(record), rasters) : DRAW_MODE.opaque;
      const mode = at.highlight ? DRAW_MODE.highlighted : drawnMode;
      const path = objectLayerName(object, record).toLowerCase();
      recordSprite({ op: "dcc", path, frame, x: at.x, y: at.y, mode });
      const { component, transparent, drawEffect } = record;
      return { component: COMPONENT[component]!, path, mode, transparent, drawEffect, shadow: record.shadow };
    });
  }

  function buildRasters(animation: LayeredAnimation, act: Act): number {
    const { palette } = coloursOf(act);
    for (let frame = 0; frame < animation.cof.framesPerDirection; frame++) {
      const composed = animation.composed(frame);
      const opaqueLayers = animation.layers(frame).filter(({ record }) => layerDrawMode(record) === DRAW_MODE.opaque);
      const planes = animation.blends ? opaqueLayers.map(({ plane }) => plane) : [composed];
      for (const plane of planes) rasters.get(plane, palette);
    }
    return animation.cof.framesPerDirection;
  }

  return {
    /** Draws with the anchor at `x`, `y`. Returns null if the art is missing or damaged, or has to wait its turn. */
    draw(
      ctx: CanvasRenderingContext2D,
      x: number,
      y: number,
      object: DrawnObject,
      act: Act,
      highlight = false,
    ): ObjectDrawResult | null {
      const wanted = animationKey(object);
      const shown = object.token ? budget.choose(object.id, wanted, () => void load(wanted, object)) : null;
      const animation = shown && animationOf(object, shown.animation);
      if (!animation) return null;
      const frame = shown.frame ?? frameOf(object, animation);
      budget.markShown(object.id, shown.animation, frame);
      const report = reportOf(object, animation, frame);
      const { id, classId, token, direction } = report;
      const colours = coloursOf(act);

      const shadowDecision = shadowPolicy?.decide(object) ?? SHADOWS_OFF;
      const shadow = shadowDecision.draw
        ? shadows.draw(ctx, x, y, animation, { kind: "object", id, classId, token, direction, frame, act })
        : null;
      const layers = paint({ ctx, x, y, colours, highlight }, object, animation, frame);
      lastResult = { ...report, layers, shadow, shadowLayers: shadow?.layers ?? 0, shadowDecision };
      return lastResult;
    },
    /** The box that `draw` covers, which is the same in every act. It never waits, and draws nothing. */
    measure(object: DrawnObject): (PictureBox & { readonly layers: number }) | null {
      const animation = animationOf(object);
      if (!animation) return null;
      const frame = frameOf(object, animation);
      return orNull(() => {
        const { width, height, xOffset, yOffset } = animation.composed(frame);
        return { width, height, xOffset, yOffset, layers: animation.layers(frame).length };
      });
    },
    /** Builds every frame of the current mode ahead of time, and returns their number. */
    prepare(object: DrawnObject, act: Act): number {
      const animation = animationOf(object);
      return (animation && orNull(() => buildRasters(animation, act))) ?? 0;
    },
    get rasters() {
      return pictures.size;
    },
    get decoded() {
      return animations.size;
    },
    get failures() {
      return failedKeys.size;
    },
    get lastEvidence() {
      return lastResult;
    },
  };
}

export type ObjectRenderer = ReturnType<typeof createObjectRenderer>;
