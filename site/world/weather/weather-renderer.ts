/** Draws the rain: ripples on the water, under every wall, and streaks over the whole world. */

import { clampAct, readActPalette, readActPl2 } from "../../drawing/act-palette.ts";
import { cssColour, packedColours } from "../../drawing/colour-index.ts";
import { DRAW_MODE, type DrawRecord, recordDc6, recordPrim } from "../../drawing/drawlist.ts";
import { readDc6 } from "../../drawing/read-dc6.ts";
import { createWeatherCycle } from "../../engine/weather-cycle.ts";
import type { Dc6Sprite } from "../../formats/dc6.ts";
import { PL2_ADDITIVE, PL2_MULTIPLICATIVE } from "../../formats/pl2.ts";
import { errorMessage } from "../../lib/errors.ts";
import { memoize, onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { Xy } from "../../lib/scene.ts";
import {
  type BlendTable,
  type BufferBlender,
  blendTableAt,
  createBufferBlender,
  type PixelBuffer,
} from "../pixel-buffer.ts";
import { createRainDrops, type RainLine } from "./weather-drops.ts";
import { plotRainLine } from "./weather-line.ts";
import { createRippleRng } from "./weather-ripple-offset.ts";
import { createRipplePool, type Ripple, type RipplePool } from "./weather-ripples.ts";
import type { WaterAnchor } from "./weather-water-anchors.ts";

/** A ripple as it was last drawn, with its canvas anchor. */
export interface DrawnRipple extends Pick<Ripple, "wx" | "wy" | "frame" | "waterCell"> {
  readonly path: string;
  readonly sx: number;
  readonly sy: number;
}

/** Who looks at the weather, and when. */
export interface RainView {
  /** Of the canvas. */
  readonly width: number;
  readonly height: number;
  /** In game ticks. */
  readonly tick: number;
  /** The camera's position on the engine's screen, and its canvas column. */
  readonly camera: Xy;
  readonly centreX: number;
}

/** The near and the far ripple. */
const LAYERS = ["DATA\\GLOBAL\\UncompOverlays\\Rain3.dc6", "DATA\\GLOBAL\\UncompOverlays\\Rain4.dc6"] as const;
const FRAMES = 10;
/** No ripple lives this long. */
const MAX_CATCH_UP_TICKS = 64;
const CONTROL_PANEL_HEIGHT = 47;
/** A view of this many pixels shows as many drops as the intensity says. */
const BASE_VIEW_AREA = 800 * 600;
const LINE_MODE = 127;
const MAX_ERRORS = 64;

export function createWeatherRenderer({ read }: { readonly read: ReadAsset }) {
  const cycle = createWeatherCycle();
  const drops = createRainDrops();
  const rng = createRippleRng();
  const errors: string[] = [];
  // Automation compares frames of a fixed view. The render worker has no window.
  const parity = globalThis.window?.__q9Entry?.parity ?? true;
  let raining = false;
  let act = 1;
  let cycleTick: number | null = null;
  let pool: RipplePool | null = null;
  let poolTick = 0;
  let ripples: DrawnRipple[] = [];

  function attempt<T>(subject: string, load: () => T): T | null {
    try {
      return load();
    } catch (error) {
      if (errors.length < MAX_ERRORS) errors.push(`${subject}: ${errorMessage(error)}`);
      return null;
    }
  }

  const paletteOf = memoize((act: number) =>
    attempt(`palette for act ${act}`, () => {
      const bytes = readActPalette(read, act);
      const styles = Array.from({ length: 256 }, (_, i) => cssColour(bytes, i));
      return { colours: packedColours(bytes), styles };
    }),
  );

  const additiveOf = memoize((act: number): { blend: BufferBlender; table: BlendTable } | null => {
    const colours = paletteOf(act)?.colours;
    if (!colours) return null;
    return attempt(`PL2 for act ${act}`, () => {
      const pl2 = readActPl2(read, act);
      if (pl2.length < PL2_MULTIPLICATIVE) throw new RangeError(`${pl2.length} bytes, need ${PL2_MULTIPLICATIVE}`);
      return { table: blendTableAt(pl2, PL2_ADDITIVE, "under"), blend: createBufferBlender(colours) };
    });
  });

  const rippleCels = onFirstUse((): readonly Dc6Sprite[] | null => {
    const loaded = LAYERS.map((path) =>
      attempt(path, () => {
        const cel = readDc6(read, path.toLowerCase());
        if (cel.frames.length < FRAMES) throw new RangeError(`${cel.frames.length} frames, need ${FRAMES}`);
        return cel;
      }),
    );
    return loaded.every((cel) => cel !== null) ? loaded : null;
  });

  function advancePool(files: readonly Dc6Sprite[], tick: number, anchors: readonly WaterAnchor[]): RipplePool {
    if (!pool) {
      pool = createRipplePool(
        rng,
        files.map(({ frames }) => frames.length),
      );
      poolTick = tick;
    }
    if (tick < poolTick) pool.reset(tick);
    for (let owed = Math.min(tick - poolTick, MAX_CATCH_UP_TICKS); owed > 0; owed--) pool.tick();
    poolTick = tick;
    pool.spawnPass(tick, cycle.intensity, anchors);
    return pool;
  }

  /** Brings the page's own drops up to this tick, and returns their streaks. */
  function ownStreaks({ width, height, tick, camera }: RainView): RainLine[] {
    const scale = parity ? 1 : (width * height) / BASE_VIEW_AREA;
    drops.resize(width, height, Math.round(cycle.intensity * scale));
    drops.advance(Math.floor(tick), camera.x, camera.y);
    return drops.lines(Math.floor(tick));
  }

  return {
    cycle,
    ownStreaks,
    get ripples(): readonly DrawnRipple[] {
      return ripples;
    },
    /** The files that could not be loaded; what needs them is not drawn. */
    get errors(): readonly string[] {
      return [...errors];
    },
    active: (): boolean => raining,

    /** It rains on a level whose `rain` value is above 0. The act counts from 0. */
    setLevel(rain: number, act0?: number): void {
      raining = rain > 0;
      if (act0 !== undefined && Number.isFinite(act0)) act = clampAct(act0 + 1);
    },

    /** Runs the cycle up to this tick, on dry levels too. */
    advance(tick: number): void {
      const now = Math.floor(tick);
      if (cycleTick !== null && now > cycleTick) cycle.tick(now - cycleTick);
      cycleTick = now;
    },

    /** Draws the ripples. */
    draw(ground: PixelBuffer, view: RainView, waterAnchors: readonly WaterAnchor[] = []): DrawRecord[] {
      const { width, height, tick, camera, centreX } = view;
      ripples = [];
      if (!raining) {
        pool = null;
        return [];
      }
      const cels = rippleCels();
      if (!cels) return [];
      const { slots } = advancePool(cels, Math.floor(tick), waterAnchors);
      const blending = additiveOf(act);
      if (!blending) return [];

      const records: DrawRecord[] = [];
      for (const ripple of slots) {
        if (!ripple) continue;
        const { wx, wy, layer, frame, waterCell } = ripple;
        const sx = wx - camera.x + centreX;
        const sy = wy - camera.y + height / 2;
        if (sx < 0 || sx >= width || sy < 0 || sy >= height - CONTROL_PANEL_HEIGHT) continue;
        const cel = cels[layer]!.frames[frame]!;
        const path = LAYERS[layer]!;
        const left = Math.trunc(sx + cel.offsetX);
        const top = Math.trunc(sy + cel.offsetY - cel.height + 1);
        blending.blend(ground, cel, left, top, blending.table);
        records.push(recordDc6(path, frame, cel, left, top, { mode: DRAW_MODE.add }));
        ripples.push({ path, wx, wy, sx, sy, frame, waterCell });
      }
      return records;
    },

    /** Draws the engine's lines when it has any list of them, else the page's own drops. */
    drawStreaks(
      ctx: CanvasRenderingContext2D,
      view: RainView,
      engineDrops?: readonly RainLine[] | null,
    ): readonly RainLine[] {
      const styles = raining ? paletteOf(act)?.styles : undefined;
      if (!styles) return [];
      const lines = engineDrops ?? ownStreaks(view);
      paintLines(ctx, lines, styles);
      return lines;
    },
  };
}

export type WeatherRenderer = ReturnType<typeof createWeatherRenderer>;

function paintLines(ctx: CanvasRenderingContext2D, lines: readonly RainLine[], styles: readonly string[]): void {
  ctx.save();
  try {
    for (const { x0, y0, x1, y1, colour } of lines) {
      ctx.fillStyle = styles[colour]!;
      plotRainLine(ctx, x0, y0, x1, y1);
      recordPrim("line", x0, y0, x1, y1, colour, LINE_MODE);
    }
  } finally {
    ctx.restore();
  }
}
