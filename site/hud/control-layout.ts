/** The geometry of the bottom control panel, in pixels of the 800 × 600 frame. Every y is a top row. */
import { type CanvasSize, FRAME_WIDTH, type HudOrigin, hudOrigin, toFrame } from "../panel-basics/hud-origin.ts";

/** The panel has the colours of this act in all acts. */
export const PANEL_ACT = 1;

/** The frame row of the panel's top row. */
export const PANEL_SCREEN_TOP = 496;

/** The panel's large pieces; y counts from the panel's top row. */
export const CONTROL_LAYOUT = Object.freeze({
  healthX: 0,
  centerX: 165,
  manaX: 683,
  orbY: 0,
  height: 104,
  experienceX: 256,
  experienceY: 66,
  experienceWidth: 119,
  experienceHeight: 2,
});

const ART = "data\\global\\ui\\PANEL\\";

/** The panel's controls; y counts from the frame's top row. */
export const HUD_LAYOUT = Object.freeze({
  miniPanel: { file: `${ART}minipanel_s.dc6`, frame: 0, x: 323, y: 528, w: 156, h: 26 },
  miniButtons: {
    file: `${ART}minipanelbtn.DC6`,
    /** From left to right. Pressed is the next frame. */
    frames: { character: 0, inventory: 2, skills: 4, automap: 8, messageLog: 10, quest: 12, gameMenu: 14 },
    x: 326,
    y: 531,
    stride: 21,
  },
  /** The arrow that shows and hides the icon row. */
  menuButton: { file: `${ART}menubutton.DC6`, openFrame: 2, closedFrame: 0, x: 392, y: 561 },
  runButton: { file: `${ART}runbutton.dc6`, frame: 0, runFrame: 2, x: 255, y: 571 },
  /** How far the icon row moves while a side panel is open on that side only. */
  miniPanelShift: { left: 131, right: -128, none: 0 },
  stamina: { index: 109, x: 273, y: 573, width: 102, height: 18, pl2Base: 13568 },
  /** The buttons for unspent stat points (left) and skill points (right). */
  levelButtons: {
    file: `${ART}level.DC6`,
    disabledFrame: 2,
    litFrame: 0,
    pressedFrame: 1,
    xs: [206, 563],
    y: 563,
    w: 30,
    h: 30,
  },
} as const);

type MiniIcon = keyof typeof HUD_LAYOUT.miniButtons.frames;
/** In the order of the icon row. */
export const MINI_ICONS = Object.keys(HUD_LAYOUT.miniButtons.frames) as readonly MiniIcon[];
export type ByMiniIcon<T> = Readonly<Record<MiniIcon, T>>;

/** The row where the bar between the two skill buttons begins. */
const BAR_TOP = 553;

/** The panel's left edge on the canvas, in whole pixels. */
const panelOriginX = (width: number, scale: number): number => Math.round((width - FRAME_WIDTH * scale) / 2);

export interface PanelFrame extends HudOrigin {
  /** How far the orbs move outward, in frame pixels, to stand at the edges of a wide canvas. */
  readonly edge: number;
}

/** Where the frame lies whose bottom rows the panel covers. */
export function panelFrame(width: number, height: number): PanelFrame {
  const { scale, y } = hudOrigin(width, height, "bottom");
  const x = panelOriginX(width, scale);
  return { scale, x, y, edge: x / scale };
}

/** The orbs' sockets rise above the band; beside them stand the skill buttons. */
const SOCKET = { orb: 117, all: 165 } as const;

/** The frame's rows that a side panel and its border cover. Below them begins the control panel. */
export const FRAMED_ROWS = Object.freeze({ top: 0, bottom: BAR_TOP });

/** Whether a canvas point is on the panel's picture. `strips`: a wide canvas has its band filled from side to side. */
export function onControlPanel({ width, height }: CanvasSize, x: number, y: number, strips: boolean): boolean {
  const frame = panelFrame(width, height);
  const [left, row] = toFrame(frame, x, y);
  const fromSide = Math.min(left + frame.edge, FRAME_WIDTH + frame.edge - left);
  if (row < PANEL_SCREEN_TOP) return false;
  if (row < BAR_TOP) return fromSide < SOCKET.orb;
  return strips || fromSide < SOCKET.all || (left >= CONTROL_LAYOUT.centerX && left < CONTROL_LAYOUT.manaX);
}
