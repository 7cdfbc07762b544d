/** What a finger on the control panel means: the unused space between the controls, or a near miss of a small one. */
import type { Point } from "../lib/scene.ts";
import { FRAME_HEIGHT, FRAME_WIDTH } from "../panel-basics/hud-origin.ts";
import {
  HUD_CONSOLE_GAP,
  HUD_FINGER_REACH,
  HUD_LAYOUT,
  PANEL_SCREEN_TOP,
  panelPlacement,
  toPanelFrame,
} from "./control-layout.ts";

/** A control as the panel's renderer placed it, in frame pixels. */
export interface ControlBox {
  readonly left: number;
  readonly top: number;
  readonly w: number;
  readonly h: number;
}

/** A control, a panel's rectangle or a belt box. */
export type HudBox =
  | ControlBox
  | { readonly left: number; readonly top: number; readonly width: number; readonly height: number }
  | { readonly left: number; readonly top: number; readonly right: number; readonly bottom: number };

/** The controls of the panel's last draw. */
export interface HudControls {
  readonly menuButton?: ControlBox | null;
  readonly runButton?: ControlBox | null;
  readonly levelButtons?: readonly (ControlBox & { readonly frame: number })[];
  /** Absent while the icon row is hidden. */
  readonly miniPanel?: { readonly buttons: readonly ControlBox[]; readonly offsetX: number } | null;
}

export interface HudTouchOptions {
  /** The canvas's size. */
  readonly width?: number;
  readonly height?: number;
  readonly hud?: HudControls;
  readonly belt?: readonly HudBox[];
  /** Open panels that overlap the band. */
  readonly extra?: readonly HudBox[];
}

export function hudBoxContains(box: HudBox | null | undefined, x: number, y: number): boolean {
  if (!box || x < box.left || y < box.top) return false;
  if ("right" in box) return x < box.right && y < box.bottom;
  if ("w" in box) return x < box.left + box.w && y < box.top + box.h;
  return x < box.left + box.width && y < box.top + box.height;
}

/** Whether a canvas point lies on the bar between the skill buttons, but on no control. */
export function isHudDeadZone(x: number, y: number, options: HudTouchOptions = {}): boolean {
  const { width = FRAME_WIDTH, height = FRAME_HEIGHT, hud = {}, belt = [], extra = [] } = options;
  const placement = panelPlacement(width, height);
  const [rx, ry] = toPanelFrame(placement, x, y);
  const { left, right, top } = HUD_CONSOLE_GAP;
  const bar = { left: left - placement.edge, right: right + placement.edge, top, bottom: FRAME_HEIGHT };
  if (!hudBoxContains(bar, rx, ry)) return false;
  return ![...belt, ...extra, ...pressableControls(hud)].some((box) => hudBoxContains(box, rx, ry));
}

/** The canvas point of the small control that a finger has just missed; null when it hit one or is far from all. */
export function hudAimPoint(
  x: number,
  y: number,
  options: HudTouchOptions & { readonly reach?: number } = {},
): Point | null {
  const { width = FRAME_WIDTH, height = FRAME_HEIGHT, hud = {}, belt = [], extra = [] } = options;
  const { reach = HUD_FINGER_REACH } = options;
  const placement = panelPlacement(width, height);
  const [rx, ry] = toPanelFrame(placement, x, y);
  const controls = pressableControls(hud);
  if ([...belt, ...extra, ...controls].some((box) => hudBoxContains(box, rx, ry))) return null;

  let nearest: ControlBox | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const box of controls) {
    const { left, top, w, h } = box;
    const distance = Math.hypot(Math.max(left - rx, 0, rx - left - w), Math.max(top - ry, 0, ry - top - h));
    if (distance >= least || distance > Math.max(reach, Math.min(w, h) / 2)) continue;
    nearest = box;
    least = distance;
  }
  if (!nearest) return null;
  const { scale, x0, y0 } = placement;
  return [x0 + (nearest.left + nearest.w / 2) * scale, y0 + (nearest.top + nearest.h / 2 - PANEL_SCREEN_TOP) * scale];
}

export function pressableControls({ runButton, menuButton, miniPanel, levelButtons = [] }: HudControls): ControlBox[] {
  const { litFrame, pressedFrame } = HUD_LAYOUT.levelButtons;
  const lit = levelButtons.filter(({ frame }) => frame === litFrame || frame === pressedFrame);
  return [runButton, menuButton, ...(miniPanel?.buttons ?? []), ...lit].filter(
    (box): box is ControlBox => box != null && box.w > 0 && box.h > 0,
  );
}
