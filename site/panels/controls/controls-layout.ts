/** The geometry of the CONFIGURE CONTROLS panel in the 800 × 600 frame, and what a point of it lands on. */
import { type Box, inBox } from "../../lib/scene.ts";
import { celColumn, menuFramePieces, SLIDER_FRAME } from "../../panel-basics/box-frame.ts";
import type { CelPiece } from "../../panel-basics/panel-chrome.ts";
import type { ScrollDirection } from "./configure-scroll-hold.ts";
import type { Cell } from "./control-bindings.ts";
import { CONFIGURE_CONTROLS_SLOTS } from "./control-slots.ts";

export const CONFIGURE_CONTROLS_LAYOUT = Object.freeze({
  fill: { x: 90, y: 70, width: 620, height: 369 },
  /** The left edges of the three columns, and the right edge of the last. */
  columns: [108, 298, 488, 678],
  textInset: 12,
  headerY: 100,
  rowY: 122,
  rowPitch: 18,
  rows: 15,
  buttons: { Cancel: 171, Default: 374, Accept: 583 },
  buttonY: 421,
  slider: { x: 679, thumbX: 678, top: 129, troughCels: 21, thumbCels: 5, travel: 186, upY: 117, downY: 375 },
} as const);

const { columns, rowY, rowPitch, rows, buttons, buttonY, slider } = CONFIGURE_CONTROLS_LAYOUT;

export type FooterButton = keyof typeof buttons;
export const FOOTER_BUTTONS = Object.keys(buttons) as readonly FooterButton[];
export const MAX_SCROLL = CONFIGURE_CONTROLS_SLOTS.length - rows;

export const lineY = (line: number): number => rowY + rowPitch * line;
export const thumbY = (scrollIndex: number): number =>
  slider.top + Math.floor((slider.travel * scrollIndex) / MAX_SCROLL);

const buttonBox = (name: FooterButton): Box => ({ x: buttons[name] - 45, y: buttonY - 20, width: 135, height: 36 });
const arrowBox = (y: number): Box => ({ x: 671, y: y - 12, width: 25, height: 24 });
const lineBox = (line: number): Box => ({
  x: columns[0],
  y: lineY(line) - 17,
  width: columns[3] - columns[0],
  height: 19,
});

/** The buttons and arrows by name, and the cells of the lines that show as "line,cell". */
export function controlsBoxes(): Readonly<Record<string, Box>> {
  const cells = Array.from({ length: rows }, (_, line) =>
    ([0, 1] as const).map((cell) => {
      const [x, end] = [columns[cell + 1]!, columns[cell + 2]!];
      return [`${line},${cell}`, { ...lineBox(line), x, width: end - x }] as const;
    }),
  );
  const footer = FOOTER_BUTTONS.map((name) => [name, buttonBox(name)] as const);
  return {
    ...Object.fromEntries([...footer, ...cells.flat()]),
    up: arrowBox(slider.upY),
    down: arrowBox(slider.downY),
  };
}

export interface ControlsHit {
  readonly button?: FooterButton;
  readonly scroll?: ScrollDirection;
  /** A line of the list; with `cell`, one of its two keys. */
  readonly slot?: number;
  readonly cell?: Cell;
}

export function controlsHitAt(x: number, y: number, scrollIndex: number): ControlsHit | null {
  const button = FOOTER_BUTTONS.find((name) => inBox(buttonBox(name), x, y));
  if (button) return { button };
  if (inBox(arrowBox(slider.upY), x, y)) return { scroll: -1 };
  if (inBox(arrowBox(slider.downY), x, y)) return { scroll: 1 };
  for (let line = 0; line < rows; line++) {
    if (!inBox(lineBox(line), x, y)) continue;
    const slot = scrollIndex + line;
    return x < columns[1] ? { slot } : { slot, cell: x < columns[2] ? 0 : 1 };
  }
  return null;
}

/** The frame around the whole panel, then the one around its footer. */
export const FRAME_PIECES: readonly CelPiece[] = [
  ...menuFramePieces({ x1: 90, y1: 73, x2: 708, y2: 439 }),
  ...menuFramePieces({ x1: 90, y1: 393, x2: 708, y2: 439 }),
];

export const sliderPieces = (scrollIndex: number): readonly CelPiece[] => [
  ...celColumn(slider.troughCels, SLIDER_FRAME.track, slider.x, slider.top),
  ...celColumn(slider.thumbCels, SLIDER_FRAME.thumb, slider.thumbX, thumbY(scrollIndex)),
  [SLIDER_FRAME.upHeld, slider.x, slider.upY],
  [SLIDER_FRAME.downHeld, slider.x, slider.downY],
];
