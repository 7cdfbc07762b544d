/** The geometry of the CONFIGURE CONTROLS panel in the 800 × 600 frame, and what a point of it lands on. */
import { type Box, inBox } from "../../lib/scene.ts";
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
/** The side of the cels that frame and slider are made of. */
const CEL_STEP = 12;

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

const across = (frames: readonly number[], x: number, y: number): CelPiece[] =>
  Array.from({ length: 50 }, (_, i) => [frames[i % frames.length]!, x + CEL_STEP * i, y]);
const down = (frames: readonly number[], x: number, y: number, length: number): CelPiece[] =>
  Array.from({ length }, (_, i) => [frames[i % frames.length]!, x, y + CEL_STEP * i]);
const corners = (top: number): CelPiece[] => [
  [0, 90, top],
  [1, 696, top],
  [8, 90, 440],
  [9, 696, 440],
];

const EDGE = { top: [3, 4, 5, 6, 7, 2], bottom: [19, 20, 21, 16, 17, 18], left: [12, 10, 11], right: [14, 15, 13] };

/** The frame around the whole panel, then the one around its footer. */
export const FRAME_PIECES: readonly CelPiece[] = [
  ...across(EDGE.top, 102, 85),
  ...across(EDGE.bottom, 103, 449),
  ...down(EDGE.left, 86, 95, 29),
  ...down(EDGE.right, 701, 97, 29),
  ...corners(85),
  ...across(EDGE.top, 102, 405),
  ...across(EDGE.bottom, 103, 449),
  ...down(EDGE.left, 86, 415, 2),
  ...down(EDGE.right, 701, 417, 2),
  ...corners(405),
];

const SLIDER_FRAME = { down: 10, up: 11, trough: 13, thumb: 14 } as const;

export const sliderPieces = (scrollIndex: number): readonly CelPiece[] => [
  ...down([SLIDER_FRAME.trough], slider.x, slider.top, slider.troughCels),
  ...down([SLIDER_FRAME.thumb], slider.thumbX, thumbY(scrollIndex), slider.thumbCels),
  [SLIDER_FRAME.up, slider.x, slider.upY],
  [SLIDER_FRAME.down, slider.x, slider.downY],
];
