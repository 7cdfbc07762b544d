/**
 * Where the ornaments of a view wider than 800 pixels go: the strips beside the console, and the stone wall and frame
 * that fill the half of the view behind an open side panel. A low view is laid out larger and drawn smaller.
 */
import { FRAME_WIDTH } from "../../panel-basics/hud-origin.ts";

/** The width and height of each frame of each art file. */
// biome-ignore format: one line a file
const SIZE = {
  Q9MRStoneBack: [[256, 256], [256, 256], [256, 256], [256, 256]],
  Q9MRFancyVerticalBar: [[60, 256], [60, 256], [60, 35]],
  Q9MRFancyHorizontalBar: [[256, 60], [256, 60], [35, 60]],
  Q9MRFancyPanelInvertLeft: [[238, 47]],
  Q9MRFancyPanelInvertRight: [[238, 47]],
  Q9MRFancyPanelInvertHorizontalBar: [[254, 47]],
  NeoQ9MRFancyBorderInterfaceLeft: [[80, 256], [80, 256], [80, 42]],
  NeoQ9MRFancyBorderInterfaceRight: [[80, 256], [80, 256], [80, 42]],
  NeoQ9MRFancyBorderTopLeft: [[256, 60], [28, 60]],
  NeoQ9MRFancyBorderTopRight: [[256, 60], [29, 60]],
  NeoQ9MRFancyBorderBottomLeft: [[256, 62], [28, 62]],
  NeoQ9MRFancyBorderBottomRight: [[256, 62], [28, 62]],
  NeoQ9MRFancyBorderCornerTopLeft: [[58, 60]],
  NeoQ9MRFancyBorderCornerTopRight: [[59, 60]],
  NeoQ9MRFancyBorderCornerBottomLeft: [[59, 62]],
  NeoQ9MRFancyBorderCornerBottomRight: [[59, 62]],
} as const satisfies Record<string, readonly (readonly [number, number])[]>;

type ArtFile = keyof typeof SIZE;
export const WIDEMANTLE_FILES = Object.keys(SIZE) as readonly ArtFile[];

export type Side = "left" | "right";
type Span = readonly [from: number, to: number];

/** One frame at its top left corner in the view. With `clip` it shows only between those two columns. */
export interface WidePart {
  readonly name: ArtFile;
  readonly frame: number;
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
  readonly clip?: Span | undefined;
}

function part(name: ArtFile, frame: number, x: number, y: number, clip?: Span): WidePart {
  const [w, h] = SIZE[name][frame]!;
  return { name, frame, x, y, w, h, clip };
}

/** The numbers from `first` on, `step` apart, that lie before `limit`. */
const steps = (first: number, step: number, limit: number): number[] =>
  Array.from({ length: Math.ceil((limit - first) / step) }, (_, i) => first + i * step);

const TILE = 256;
/** The art was laid out with a gap of one pixel for each 2560 of the view's width. */
const seam = (w: number) => Math.floor(w / 2560);

/** `inset` is the room for an orb and a skill button; `end` and `bar` are the widths of the two kinds of piece. */
const STRIP = { inset: 165, halfConsole: 235, end: 238, bar: 254, height: 48 } as const;

export function barParts(w: number, h: number): WidePart[] {
  if (w <= FRAME_WIDTH) return [];
  const { inset, halfConsole, end, bar } = STRIP;
  const y = h - STRIP.height;
  const left: Span = [inset, w / 2 - halfConsole];
  const right: Span = [w / 2 + halfConsole, w - inset];
  const rightEnd = w - inset - end;
  return [
    part("Q9MRFancyPanelInvertLeft", 0, inset, y, left),
    ...steps(inset + end, bar, left[1]).map((x) => part("Q9MRFancyPanelInvertHorizontalBar", 0, x, y, left)),
    part("Q9MRFancyPanelInvertRight", 0, rightEnd + seam(w), y, right),
    ...steps(rightEnd, -bar, right[0]).map((x) => part("Q9MRFancyPanelInvertHorizontalBar", 0, x - bar, y, right)),
  ];
}

/** Both halves share one lattice, so the pattern runs on through the centre. */
export function stoneTiles(w: number, h: number, side: Side): WidePart[] {
  const centre = w / 2;
  const clip: Span = side === "left" ? [0, centre] : [centre, w];
  return steps(Math.floor((clip[0] - centre) / TILE), 1, (clip[1] - centre) / TILE).flatMap((column) =>
    steps(0, 1, h / TILE).map((row) =>
      part("Q9MRStoneBack", (column & 1) + 2 * (row & 1), centre + TILE * column, TILE * row, clip),
    ),
  );
}

/** From the frame's top: its lower border, the lower horizontal bar, and the start of the bars below it. */
const BELOW_TOP = { border: 492, bar: 494, end: 554 } as const;
const BAR_END = 35;

/** The bars that lead from the frame to the top and the bottom of the view. */
const verticalBars = (x: number, top: number, h: number): WidePart[] => [
  ...(top > 0 ? [part("Q9MRFancyVerticalBar", 2, x, top - BAR_END)] : []),
  ...steps(top - BAR_END, -TILE, 0).map((bottom, i) => part("Q9MRFancyVerticalBar", 1 - (i % 2), x, bottom - TILE)),
  ...steps(top + BELOW_TOP.end, TILE, h).map((y, i) => part("Q9MRFancyVerticalBar", i % 2, x, y)),
];

/** The bar that leads from the frame to the side of the view. Read from the left, its frames are always 0, 1, 2. */
function horizontalBar(w: number, y: number, side: Side): WidePart[] {
  const name = "Q9MRFancyHorizontalBar";
  const parts: WidePart[] = [];
  if (side === "right") {
    for (let x = (w + FRAME_WIDTH) / 2, frame = 0; x < w; frame = (frame + 1) % 3) {
      parts.push(part(name, frame, x, y));
      x += SIZE[name][frame]![0] + (frame === 2 ? seam(w) : 0);
    }
    return parts;
  }
  for (let right = (w - FRAME_WIDTH) / 2, frame = 2; ; frame = (frame + 2) % 3) {
    const x = right - SIZE[name][frame]![0];
    if (x <= -TILE) return parts;
    parts.push(part(name, frame, x, y));
    right = x - (frame === 0 ? seam(w) : 0);
  }
}

type Piece = readonly [name: ArtFile, frame: number, fromCentre: number, fromTop: number];

const HALVES: Readonly<Record<Side, { readonly columns: readonly number[]; readonly pieces: readonly Piece[] }>> = {
  left: {
    columns: [-400, -60],
    pieces: [
      ["NeoQ9MRFancyBorderCornerTopLeft", 0, -58, 0],
      ["NeoQ9MRFancyBorderTopLeft", 0, -342, 0],
      ["NeoQ9MRFancyBorderTopLeft", 1, -86, 0],
      ["NeoQ9MRFancyBorderCornerBottomLeft", 0, -59, BELOW_TOP.border],
      ["NeoQ9MRFancyBorderBottomLeft", 0, -343, BELOW_TOP.border],
      ["NeoQ9MRFancyBorderBottomLeft", 1, -87, BELOW_TOP.border],
      ["NeoQ9MRFancyBorderInterfaceLeft", 0, -400, 0],
      ["NeoQ9MRFancyBorderInterfaceLeft", 1, -400, 256],
      ["NeoQ9MRFancyBorderInterfaceLeft", 2, -400, 512],
    ],
  },
  right: {
    columns: [0, 340],
    pieces: [
      ["NeoQ9MRFancyBorderCornerTopRight", 0, 0, 0],
      ["NeoQ9MRFancyBorderTopRight", 0, 59, 0],
      ["NeoQ9MRFancyBorderTopRight", 1, 314, 0],
      ["NeoQ9MRFancyBorderCornerBottomRight", 0, 0, BELOW_TOP.border],
      ["NeoQ9MRFancyBorderBottomRight", 0, 59, BELOW_TOP.border],
      ["NeoQ9MRFancyBorderBottomRight", 1, 314, BELOW_TOP.border],
      ["NeoQ9MRFancyBorderInterfaceRight", 0, 320, 0],
      ["NeoQ9MRFancyBorderInterfaceRight", 1, 320, 256],
      ["NeoQ9MRFancyBorderInterfaceRight", 2, 320, 512],
    ],
  },
};

/** The frame around a side panel, and the bars that tie it to the edges of the view. */
export function halfParts(w: number, h: number, side: Side): WidePart[] {
  const { columns, pieces } = HALVES[side];
  const top = Math.round(h / 2 - 301);
  return [
    ...columns.flatMap((column) => verticalBars(w / 2 + column, top, h)),
    ...horizontalBar(w, top, side),
    ...horizontalBar(w, top + BELOW_TOP.bar, side),
    ...pieces.map(([name, frame, x, y]) => part(name, frame, w / 2 + x, top + y)),
  ];
}
