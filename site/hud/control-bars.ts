/** The two bars of the control panel, stamina and experience. Both are drawn in the panel's frame. */
import type { ActArt } from "../drawing/act-art.ts";
import { cssColour } from "../drawing/colour-index.ts";
import { DRAW_MODE, recordPrim } from "../drawing/drawlist.ts";
import { expBarPixels, rulesBound, staminaBar, staminaColours } from "../engine/client-rules.ts";
import type { HudOrbValues } from "../engine/records/session-hero.ts";
import type { Advancement } from "../joined/hero-progress.ts";
import { orNull } from "../lib/errors.ts";
import { clamp } from "../lib/numbers.ts";
import type { HudOrigin } from "../panel-basics/hud-origin.ts";
import { CONTROL_LAYOUT, HUD_LAYOUT, PANEL_ACT, PANEL_SCREEN_TOP } from "./control-layout.ts";

/** In whole points. */
export interface Stamina {
  readonly value: number;
  readonly maximum: number;
}

export type Experience = Pick<Advancement, "experience" | "nextExperience" | "prevExperience">;

const BAR = HUD_LAYOUT.stamina;

const resourceRatio = (value: number, maximum: number): number =>
  Number.isFinite(value) && Number.isFinite(maximum) && maximum > 0 ? clamp(value / maximum, 0, 1) : 0;

const experienceBarRatio = (experience: number, next: number, levelStart = 0): number =>
  resourceRatio(experience - levelStart, next - levelStart);

export function experiencePixels(points: Experience): number {
  // The record's words are signed, and the last levels need all 32 bits.
  const [have, next, start] = [points.experience >>> 0, points.nextExperience >>> 0, points.prevExperience >>> 0];
  return rulesBound()
    ? expBarPixels(Math.max(0, have - start), Math.max(0, next - start))
    : Math.floor(experienceBarRatio(have, next, start) * CONTROL_LAYOUT.experienceWidth);
}

export function drawExperienceBar(ctx: CanvasRenderingContext2D, pixels: number): void {
  const { experienceX, experienceY, experienceHeight } = CONTROL_LAYOUT;
  if (pixels <= 0) return;
  ctx.fillStyle = "#FFFFFF";
  ctx.fillRect(experienceX, PANEL_SCREEN_TOP + experienceY, pixels, experienceHeight);
}

/** The filled width of the stamina bar, and its palette index. */
export interface StaminaFill {
  readonly pixels: number;
  readonly colour: number;
}

export function createStaminaBar(art: ActArt) {
  const palette = art.palette(PANEL_ACT);
  const indices = new Uint8Array(BAR.width * BAR.height);
  const opaque = new Uint8Array(indices.length).fill(1);
  let colours: readonly number[] | null = null;

  /** Prefers the finer values of `orbs`. */
  function measure({ value, maximum }: Stamina, orbs: HudOrbValues | null | undefined): StaminaFill {
    if (!rulesBound()) return { pixels: Math.floor(resourceRatio(value, maximum) * BAR.width), colour: BAR.index };
    const { width, slot } = orbs ? staminaBar(orbs.stamina, orbs.staminaMax) : staminaBar(value << 8, maximum << 8);
    colours ??= staminaColours(palette);
    return { pixels: Math.min(BAR.width, width), colour: colours?.[slot] ?? BAR.index };
  }

  function draw(ctx: CanvasRenderingContext2D, frame: HudOrigin, { pixels, colour }: StaminaFill): void {
    if (pixels <= 0) return;
    const blend = orNull(() => art.blender(PANEL_ACT));
    if (blend) {
      // A blend works in canvas pixels, whatever the context's transform.
      const { scale, x, y } = frame;
      const size = { width: Math.round(pixels * scale), height: Math.round(BAR.height * scale) };
      const [left, top] = [Math.round(x + BAR.x * scale), Math.round(y + BAR.y * scale)];
      blend(ctx, { ...size, indices: indices.fill(colour), opaque }, left, top, DRAW_MODE.quarter);
    } else {
      ctx.fillStyle = cssColour(palette, colour);
      ctx.fillRect(BAR.x, BAR.y, pixels, BAR.height);
    }
    // The game's own log names the first of the palette's tables so.
    recordPrim("box", BAR.x, BAR.y, BAR.x + pixels, BAR.y + BAR.height, colour, DRAW_MODE.threeQuarters);
  }

  return { measure, draw };
}
