/** Frames, buttons and text boxes at any size: the edges of a picture keep their size, and its middle is stretched. */
import { type CanvasSource, createCanvas, READ_BACK } from "../../drawing/frame-canvas.ts";
import type { Box } from "../../lib/scene.ts";
import type { Cel } from "../scene-kit.ts";

export interface Margins {
  readonly side: number;
  readonly top: number;
  readonly bottom: number;
}

export type DrawStretched = (context: CanvasRenderingContext2D, box: Box) => void;

/** The three parts of one axis, each as its start and length in the picture and then in the box. */
const parts = (size: number, wanted: number, before: number, after: number) =>
  [
    [0, before, 0, before],
    [before, size - before - after, before, wanted - before - after],
    [size - after, after, wanted - after, after],
  ] as const;

/** The picture is made of the cels side by side. */
export function stretched(cels: readonly Cel[], margins: Margins, documentObject: CanvasSource): DrawStretched {
  const { canvas: picture, context: joined } = createCanvas(
    documentObject,
    cels.reduce((sum, { frame }) => sum + frame.width, 0),
    Math.max(...cels.map(({ frame }) => frame.height)),
    READ_BACK,
  );
  let left = 0;
  for (const { canvas, frame } of cels) {
    joined.drawImage(canvas, left, 0);
    left += frame.width;
  }

  return (context, { x, y, width, height }) => {
    for (const [sy, sh, dy, dh] of parts(picture.height, height, margins.top, margins.bottom)) {
      for (const [sx, sw, dx, dw] of parts(picture.width, width, margins.side, margins.side)) {
        context.drawImage(picture, sx, sy, sw, sh, x + dx, y + dy, dw, dh);
      }
    }
  };
}
