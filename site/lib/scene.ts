/** Where the 800 × 600 scene of a front-end screen lies on a canvas, and points and boxes on it. */

export const SCENE = { width: 800, height: 600 } as const;

export type Point = readonly [x: number, y: number];
/** A canvas pixel, and the size of the canvas. */
export type CanvasPoint = readonly [x: number, y: number, w: number, h: number];
/** A point as engine records have it. */
export interface Xy {
  readonly x: number;
  readonly y: number;
}
/** Canvas points of named controls, for fingers and game controllers to aim at. */
export type TargetMap = Readonly<Record<string, Point>>;

export interface SceneTransform {
  readonly scale: number;
  readonly left: number;
  readonly top: number;
}

/** As large as the canvas allows, in its middle. */
export function sceneTransform(w: number, h: number): SceneTransform {
  const scale = Math.min(w / SCENE.width, h / SCENE.height);
  return { scale, left: Math.round((w - SCENE.width * scale) / 2), top: Math.round((h - SCENE.height * scale) / 2) };
}

/** Runs `draw` in scene coordinates. What shrinks is smoothed, or thin letters lose strokes; what grows keeps its pixels. */
export function drawInScene<T>(
  context: CanvasRenderingContext2D,
  { scale, left, top }: SceneTransform,
  draw: () => T,
): T {
  context.save();
  try {
    context.translate(left, top);
    context.scale(scale, scale);
    context.imageSmoothingEnabled = scale < 1;
    return draw();
  } finally {
    context.restore();
  }
}

export function toScene(x: number, y: number, w: number, h: number): Point {
  const { scale, left, top } = sceneTransform(w, h);
  return [(x - left) / scale, (y - top) / scale];
}

/** A scene point as a whole canvas pixel. */
export function toCanvas(x: number, y: number, w: number, h: number): Point {
  const { scale, left, top } = sceneTransform(w, h);
  return [Math.round(left + x * scale), Math.round(top + y * scale)];
}

/** The middle of a scene's box as a whole canvas pixel. */
export const middleOnCanvas = ({ x, y, width, height }: Box, w: number, h: number): Point =>
  toCanvas(x + width / 2, y + height / 2, w, h);

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** The left and top edges belong to a box, the right and bottom ones don't. */
export const inBox = (box: Box, x: number, y: number): boolean =>
  x >= box.x && x < box.x + box.width && y >= box.y && y < box.y + box.height;
