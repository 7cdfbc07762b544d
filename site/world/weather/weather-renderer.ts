/** Draws the rain: ripples on the water, under every wall, and streaks over the whole world. */
import type { DrawRecord } from "../../drawing/drawlist.ts";
import type { PixelBuffer } from "../pixel-buffer.ts";
import type { WeatherCycle } from "./weather-cycle.ts";
import type { RainLine } from "./weather-drops.ts";
import type { WaterAnchor } from "./weather-water-anchors.ts";

export interface WeatherRenderer {
  readonly cycle: WeatherCycle;
  readonly ripples: readonly object[];
  readonly errors: readonly string[];
  active(): boolean;
  setLevel(rain: number, act0?: number): void;
  advance(tick: number): void;
  draw(
    ground: PixelBuffer,
    width: number,
    height: number,
    tick: number,
    cx: number,
    cy: number,
    waterAnchors?: readonly WaterAnchor[],
    centreX?: number,
  ): DrawRecord[];
  drawStreaks(
    ctx: CanvasRenderingContext2D,
    width: number,
    height: number,
    tick: number,
    cx: number,
    cy: number,
    engineDrops?: readonly RainLine[] | null,
  ): readonly RainLine[];
}

export function createWeatherRenderer(_options: { readonly read: (path: string) => Uint8Array }): WeatherRenderer {
  throw new Error("TODO(terrain)");
}
