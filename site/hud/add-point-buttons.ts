/** The two "+1" buttons of the control panel, which are lit while the hero has stat points or skill points to spend. */
import type { Advancement } from "../joined/hero-progress.ts";
import { HUD_LAYOUT } from "./control-layout.ts";
import { type Cel, drawCel, type PlacedCel } from "./replay-cels.ts";

export type UnspentPoints = Pick<Advancement, "statPoints" | "skillPoints">;

export const isLit = ({ frame }: PlacedCel): boolean => frame !== HUD_LAYOUT.levelButtons.disabledFrame;

/** The frame of a lit add-point button; `pressed` is the index of the one being held. */
export const levelButtonFrame = (index: number, pressed = -1): number =>
  pressed === index ? HUD_LAYOUT.levelButtons.pressedFrame : HUD_LAYOUT.levelButtons.litFrame;

/** `sheet` has the pictures of a button, and `pressed` is the index of the one being held. */
export function drawAddPointButtons(
  ctx: CanvasRenderingContext2D,
  sheet: readonly Cel[],
  unspent: UnspentPoints | null,
  pressed = -1,
): PlacedCel[] {
  const { xs, y, w, h, disabledFrame } = HUD_LAYOUT.levelButtons;
  const points = [unspent?.statPoints ?? 0, unspent?.skillPoints ?? 0];
  const buttons = xs.map((left, i) => {
    const frame = points[i]! > 0 ? levelButtonFrame(i, pressed) : disabledFrame;
    return { left, top: y, w, h, frame };
  });
  // The draw log has the lit ones first.
  for (const { frame, left, top } of buttons.toSorted((a, b) => Number(isLit(b)) - Number(isLit(a)))) {
    if (sheet[frame]) drawCel(ctx, sheet[frame], left, top);
  }
  return buttons;
}
