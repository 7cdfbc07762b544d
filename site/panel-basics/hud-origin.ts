/** Where the 800 × 600 frame that the HUD and the panels are laid out in lands on a canvas of any size. */
import { type Box, drawInScene, type Point } from "../lib/scene.ts";

export const FRAME_WIDTH = 800;
export const FRAME_HEIGHT = 600;

export type CanvasSize = Readonly<Pick<HTMLCanvasElement, "width" | "height">>;

export type HudAnchor = "centre" | "bottom" | "bottom-left" | "bottom-right";

/** The frame point (fx, fy) lands on the canvas at (x + fx × scale, y + fy × scale). */
export interface HudOrigin {
  readonly scale: number;
  readonly x: number;
  readonly y: number;
}

/** The HUD shrinks on a small canvas and never grows on a large one. */
export const viewScale = (w: number, h: number): number => Math.min(1, w / FRAME_WIDTH, h / FRAME_HEIGHT);

/** The share of the canvas's spare width and height that lies to the left of the frame and above it. */
const ALIGNMENT: Readonly<Record<HudAnchor, { readonly x: number; readonly y: number }>> = {
  centre: { x: 0.5, y: 0.5 },
  bottom: { x: 0.5, y: 1 },
  "bottom-left": { x: 0, y: 1 },
  "bottom-right": { x: 1, y: 1 },
};

export function hudOrigin(w: number, h: number, anchor: HudAnchor = "centre"): HudOrigin {
  const scale = viewScale(w, h);
  const { x, y } = ALIGNMENT[anchor];
  return { scale, x: (w - FRAME_WIDTH * scale) * x, y: (h - FRAME_HEIGHT * scale) * y };
}

/** Returns the point of the frame that lies under a canvas point. */
export const toFrame = ({ scale, x, y }: HudOrigin, px: number, py: number): [x: number, y: number] => [
  (px - x) / scale,
  (py - y) / scale,
];

export const framePoint = (px: number, py: number, w: number, h: number, anchor?: HudAnchor) =>
  toFrame(hudOrigin(w, h, anchor), px, py);

/** Returns the canvas pixel in the middle of a box of the frame. */
export function canvasCentre(box: Box, w: number, h: number, anchor?: HudAnchor): Point {
  const { scale, x, y } = hudOrigin(w, h, anchor);
  return [Math.round(x + (box.x + box.width / 2) * scale), Math.round(y + (box.y + box.height / 2) * scale)];
}

/** Returns a box of the centred frame in whole canvas pixels. */
export function canvasBox(box: Box, w: number, h: number): Box {
  const { scale, x, y } = hudOrigin(w, h);
  const [width, height] = [Math.round(box.width * scale), Math.round(box.height * scale)];
  return { x: Math.round(x + box.x * scale), y: Math.round(y + box.y * scale), width, height };
}

/** Runs `draw` with the context set to the frame's coordinates. */
export const drawInFrame = <T>(ctx: CanvasRenderingContext2D, { scale, x, y }: HudOrigin, draw: () => T): T =>
  drawInScene(ctx, { scale, left: x, top: y }, draw);

/** How far the world moves sideways so that the hero stands in the middle of the half that no panel covers. */
function panelShift(w: number, left: boolean, right: boolean): number {
  if (left === right) return 0;
  return left ? Math.round(w / 4) : -Math.round(w / 4);
}

/** The canvas column of the world's centre. */
export const viewCentreX = (w: number, [left, right]: readonly [left: boolean, right: boolean]): number =>
  w / 2 + panelShift(w, left, right);
