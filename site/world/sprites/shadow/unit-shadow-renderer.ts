/** Draws a unit's shadow: each pixel under it is replaced by its darker counterpart from the act's light tables. */
import { clampAct, readActPl2 } from "../../../drawing/act-palette.ts";
import { createColourIndex, packedColours } from "../../../drawing/colour-index.ts";
import { PL2_LIGHT_LEVELS } from "../../../formats/pl2.ts";
import { orNull } from "../../../lib/errors.ts";
import { perfT, perfT0 } from "../../../lib/frame-perf.ts";
import { getOrCreate } from "../../../lib/memo.ts";
import type { ReadAsset } from "../../../lib/read-asset.ts";
import type { FrameLayer, LayeredAnimation } from "../layered-animation.ts";
import type { Act } from "../unit-colours.ts";
import { type PixelRect, type Span, shadowBounds, shadowVisibleSpans } from "./unit-shadow-raster.ts";

/** Who casts the shadow. It is repeated in the result, and its act selects the tables. */
export interface ShadowIdentity {
  readonly kind: "player" | "monster" | "object";
  readonly act: Act;
  readonly frame: number;
  readonly [detail: string]: unknown;
}

export interface UnitShadowBlit extends ShadowIdentity {
  readonly x: number;
  readonly y: number;
  readonly layers: number;
  readonly components: readonly number[];
  /** Pixel writes, and those of them that made a pixel darker. */
  readonly pixels: number;
  readonly darkened: number;
  readonly method: "pl2-lightlevel-7";
  readonly projection: "x=-0.5h,y=-0.5h";
  /** False if the shadow lies wholly outside the canvas. */
  readonly rasterized: boolean;
  readonly rect: PixelRect | null;
}

declare global {
  /** While it is a list, every shadow that is drawn is added to it. */
  var __q9UnitShadows: UnitShadowBlit[] | null | undefined;
}

const LIGHT_LEVEL_7 = PL2_LIGHT_LEVELS + 7 * 256;
const MAX_BANDS = 4;
const MIN_BAND_ROWS = 8;

interface Shades {
  indexOf(pixel: number): number;
  /** The pixel that each palette index becomes in shadow. */
  readonly shaded: Uint32Array;
}

function loadShades(read: ReadAsset, act: number): Shades | null {
  const pl2 = orNull(() => readActPl2(read, act));
  if (!pl2 || pl2.length < LIGHT_LEVEL_7 + 256) return null;
  const colours = packedColours(pl2);
  return { indexOf: createColourIndex(colours), shaded: colours.map((_, i) => colours[pl2[LIGHT_LEVEL_7 + i]!]!) };
}

const castsShadow = ({ record }: FrameLayer) => record.shadow !== 0 && !(record.transparent && record.drawEffect === 0);

const brightness = (pixel: number) => (pixel & 255) + ((pixel >> 8) & 255) + ((pixel >> 16) & 255);

/** Shades the spans in one read-back, and returns how many pixels became darker. */
function shadeSpans(ctx: CanvasRenderingContext2D, spans: readonly Span[], { indexOf, shaded }: Shades): number {
  const [left, top, width, height] = shadowBounds(spans);
  const image = ctx.getImageData(left, top, width, height);
  const pixels = new Uint32Array(image.data.buffer, image.data.byteOffset, width * height);
  let darkened = 0;
  for (const span of spans) {
    const row = (span.y - top) * width - left;
    for (let at = row + span.left; at < row + span.right; at++) {
      const lit = pixels[at]!;
      const shade = shaded[indexOf(lit)]!;
      pixels[at] = shade;
      if (brightness(shade) < brightness(lit)) darkened++;
    }
  }
  ctx.putImageData(image, left, top);
  return darkened;
}

/** A shadow is a diagonal that leaves much of its box untouched, so it is read back in narrower horizontal bands. */
function splitIntoBands(spans: readonly Span[], [, top, , height]: PixelRect): (readonly Span[])[] {
  const count = Math.min(MAX_BANDS, Math.floor(height / MIN_BAND_ROWS));
  if (count <= 1) return [spans];
  const bands = Array.from({ length: count }, (): Span[] => []);
  for (const span of spans) bands[Math.floor(((span.y - top) * count) / height)]!.push(span);
  return bands.filter((band) => band.length > 0);
}

export function createUnitShadowRenderer(read: ReadAsset) {
  const shadesByAct = new Map<number, Shades | null>();

  return {
    /** Returns null if no layer casts a shadow, or the act has no light tables. */
    draw(
      ctx: CanvasRenderingContext2D,
      x: number,
      y: number,
      animation: LayeredAnimation,
      identity: ShadowIdentity,
    ): UnitShadowBlit | null {
      const act = clampAct(identity.act);
      const shades = getOrCreate(shadesByAct, act, () => loadShades(read, act));
      const casting = animation.layers(identity.frame).filter(castsShadow);
      if (!shades || casting.length === 0) return null;

      const started = perfT0();
      const { width, height } = ctx.canvas;
      const spans: Span[] = [];
      const visible: FrameLayer[] = [];
      for (const layer of casting) {
        const layerSpans = shadowVisibleSpans(layer.plane, x, y, width, height);
        if (layerSpans.length > 0) visible.push(layer);
        spans.push(...layerSpans);
      }
      perfT("unit-shadow-footprint", started);

      const rect = spans.length > 0 ? shadowBounds(spans) : null;
      const bands = rect ? splitIntoBands(spans, rect) : [];
      const components = (rect ? visible : casting).map(({ record }) => record.component);
      const shadow = {
        x: Math.round(x),
        y: Math.round(y),
        layers: components.length,
        components,
        pixels: spans.reduce((sum, { left, right }) => sum + right - left, 0),
        darkened: bands.reduce((sum, band) => sum + shadeSpans(ctx, band, shades), 0),
        method: "pl2-lightlevel-7",
        projection: "x=-0.5h,y=-0.5h",
        act,
        rasterized: rect !== null,
        rect,
      } as const;
      const blit = Object.assign({}, identity, shadow);
      perfT("unit-shadow-total", started);
      if (rect) globalThis.__q9UnitShadows?.push(blit);
      return blit;
    },
  };
}
