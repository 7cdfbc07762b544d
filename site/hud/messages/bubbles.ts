/** Speech bubbles: what a unit says overhead floats above it for a few seconds. Points are canvas pixels. */
import { actArt } from "../../drawing/act-art.ts";
import type { CanvasSource, DrawTarget } from "../../drawing/frame-canvas.ts";
import { type Measure, wrapWords } from "../../drawing/wrap-text.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { CHAT_FONT, dimBox, type Edges } from "./chat-text.ts";

const BUBBLE = Object.freeze({
  wrap: 180,
  pad: 20,
  lineHeight: 15,
  extra: 6,
  lift: 50,
  base: 3,
  textX: 10,
  textY: 18,
  mostLines: 10,
});
const UNIT_LIFT = Object.freeze({ player: 30, other: 10 });
const BUBBLE_MS = 5000;
/** A unit this far beside the canvas still shows its bubble. */
const SIDE_MARGIN = 100;

/** By unit key; `time` is when the text arrived. */
export type Bubbles = Map<string, { readonly text: string; readonly time: number }>;

export interface BubbleAnchor {
  readonly key: string;
  readonly x: number;
  readonly y: number;
  readonly player: boolean;
}

export const wrapBubble = (text: string, measure: Measure): string[] => wrapWords(text, measure, BUBBLE.wrap);

/** Null when the bubble would not be on the canvas. */
export function bubbleLayout(
  lines: readonly string[],
  measure: Measure,
  { x, y, player }: Omit<BubbleAnchor, "key">,
  screenW: number,
  screenH: number,
) {
  const anchorY = y - (player ? UNIT_LIFT.player : UNIT_LIFT.other);
  if (lines.length === 0 || anchorY >= screenH || x <= -SIDE_MARGIN || x >= screenW + SIDE_MARGIN) return null;
  const w = Math.max(...lines.map((line) => measure(line))) + BUBBLE.pad;
  const textHeight = lines.length * BUBBLE.lineHeight;
  const h = textHeight + BUBBLE.extra;
  const left = x - Math.floor(w / 2);
  const top = anchorY - BUBBLE.lift - textHeight - BUBBLE.base;
  if (top < 0 || top + h >= screenH) return null;
  const box: Edges = [left, top + 4, left + w, top + h - 1];
  const placed = lines.map((text, i) => ({
    text,
    x: left + BUBBLE.textX,
    y: top + i * BUBBLE.lineHeight + BUBBLE.textY,
  }));
  return { box, lines: placed.slice(-BUBBLE.mostLines) };
}

/** Removes the bubbles whose time is over. */
export function liveBubbles(bubbles: Bubbles, now: number): Bubbles {
  for (const [key, { time }] of bubbles) if (now - time > BUBBLE_MS) bubbles.delete(key);
  return bubbles;
}

export type BubbleRenderer = ReturnType<typeof createBubbleRenderer>;

export function createBubbleRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  return {
    draw({ ctx, w, h }: DrawTarget, act: number, units: readonly BubbleAnchor[], bubbles: Bubbles, now: number) {
      liveBubbles(bubbles, now);
      const font = art.font(act, CHAT_FONT);
      return units.flatMap((unit) => {
        const bubble = bubbles.get(unit.key);
        const layout = bubble && bubbleLayout(wrapBubble(bubble.text, font.measure), font.measure, unit, w, h);
        if (!layout) return [];
        dimBox(ctx, layout.box);
        for (const { text, x, y } of layout.lines) font.drawAnchored(ctx, text, x, y);
        return [{ key: unit.key, box: layout.box, lines: layout.lines.map(({ text }) => text) }];
      });
    },
  };
}
