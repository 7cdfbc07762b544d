/** The iron frame and the scroll bar of the game's text boxes, which are made of cels 12 pixels apart. */
import type { Box } from "../lib/scene.ts";
import type { CelPiece } from "./panel-chrome.ts";

export const BOX_ART = Object.freeze({
  pieces: "data\\global\\ui\\MENU\\boxpieces.dc6",
  slider: "data\\global\\ui\\MENU\\textslid.dc6",
});

/** Frames of the scroll bar's sheet. */
export const SLIDER_FRAME = Object.freeze({
  ...{ down: 8, up: 9, downHeld: 10, upHeld: 11 },
  ...{ track: 13, thumb: 14, thumbBottom: 15, thumbTop: 16 },
});

export interface Corners {
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
}

export const boxOf = ({ x1, y1, x2, y2 }: Corners): Box => ({ x: x1, y: y1, width: x2 - x1, height: y2 - y1 });

const PIECE = 12;

/** How many pieces begin before `end`. */
const piecesBetween = (start: number, end: number) => Math.max(0, Math.ceil((end - start) / PIECE));
const run = (count: number, piece: (i: number) => CelPiece) => Array.from({ length: count }, (_, i) => piece(i));

/** The frame around a box, by its parts in the usual drawing order. Each side cycles through its variants. */
export function frameParts({ x1, y1, x2, y2 }: Corners) {
  const top = Math.floor((x2 - x1 - 14) / PIECE);
  const left = piecesBetween(y1 + 22, y2);
  const phase = 2 * top + 1;
  return {
    top: run(top, (i) => [2 + ((i + 1) % 6), x1 + PIECE * (i + 1), y1 + PIECE]),
    bottom: run(piecesBetween(x1 + 13, x2 - PIECE), (i) => [16 + ((i + top + 1) % 6), x1 + 13 + PIECE * i, y2 + 10]),
    left: run(left, (i) => [10 + ((i + phase) % 3), x1 - 4, y1 + 22 + PIECE * i]),
    right: run(piecesBetween(y1 + 24, y2), (i) => [13 + ((i + phase + left) % 3), x2 - 7, y1 + 24 + PIECE * i]),
    upperCorners: [[0, x1, y1 + PIECE] as const, [1, x2 - PIECE, y1 + PIECE] as const],
    lowerCorners: [[8, x1, y2 + 1] as const, [9, x2 - PIECE, y2 + 1] as const],
  };
}

export const menuFramePieces = (box: Corners): readonly CelPiece[] => Object.values(frameParts(box)).flat();

export const celColumn = (count: number, frame: number, x: number, bottom: number): readonly CelPiece[] =>
  run(count, (i) => [frame, x, bottom + PIECE * i]);

export interface ScrollBar {
  readonly x: number;
  /** The bottom row of the upper arrow. The lower one lies over the end of the track. */
  readonly bottom: number;
  readonly cels: number;
  readonly arrows?: { readonly up: number; readonly down: number };
  readonly thumb: { readonly cels: number; readonly y: number } | null;
}

export function scrollBarPieces({ x, bottom, cels, arrows = SLIDER_FRAME, thumb }: ScrollBar): readonly CelPiece[] {
  const bar: readonly CelPiece[] = [
    [arrows.up, x, bottom],
    ...celColumn(cels, SLIDER_FRAME.track, x, bottom + PIECE),
    [arrows.down, x, bottom + PIECE * cels],
  ];
  if (!thumb) return bar;
  return [
    ...bar,
    [SLIDER_FRAME.thumbTop, x - 1, thumb.y],
    ...celColumn(thumb.cels - 2, SLIDER_FRAME.thumb, x - 1, thumb.y + PIECE),
    [SLIDER_FRAME.thumbBottom, x - 1, thumb.y + PIECE * (thumb.cels - 1)],
  ];
}
