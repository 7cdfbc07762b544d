/**
 * Painted wide backgrounds, served beside the page. Where one is registered for a screen's own background,
 * it replaces that inside the 800 × 600 scene and fills the sides around it.
 */

import { getOrCreate, retryTime } from "../lib/memo.ts";
import { drawInScene, SCENE } from "../lib/scene.ts";
import { type CanvasSource, createCanvas, READ_BACK } from "./frame-canvas.ts";

/** How a painting lies against the 800 × 600 frame, in its own pixels. */
export interface WideBgPlace {
  readonly w: number;
  readonly h: number;
  /** Painting pixels per frame pixel, across and (when it differs) down. */
  readonly s: number;
  readonly sy?: number;
  /** Where the frame's first pixel lies. */
  readonly ox: number;
  readonly oy: number;
}

export interface WideBgEntry extends WideBgPlace {
  readonly img: CanvasImageSource;
}

/** Where a screen's scene lies on the output. */
export interface SceneView {
  readonly scale: number;
  readonly ox: number;
  readonly oy: number;
}

const FOLDER = "widebg/";
/** The colour of a pixel without its alpha. */
const RGB = 0xffffff;
/** A gap up to this wide is filled with the painting's edge; a wider one stays empty rather than smeared. */
const WIDEST_REPEAT = 24;

interface Prepared {
  readonly canvas: HTMLCanvasElement;
  readonly words: Uint32Array;
}
interface Backdrop {
  readonly canvas: HTMLCanvasElement;
  key: string;
}
interface Borrower {
  readonly lender: string;
  readonly canvas: HTMLCanvasElement;
  readonly documentObject: CanvasSource;
}

const entries = new Map<string, WideBgEntry>();
const borrowers = new Map<string, Borrower>();
/** Paintings with another picture in their frame, by the background that borrows them. */
const borrowed = new Map<string, WideBgEntry>();
const prepared = new Map<WideBgEntry, Prepared>();
const backdrops = new Map<WideBgEntry, Backdrop>();
let lastShown: WideBgEntry | null = null;
let layer: HTMLCanvasElement | null = null;

/**
 * Frees memory for a game, where no painting is seen. The copies that each screen has made of its painting take 12 MB
 * on a large display. Only the last screen, to which the game returns, keeps them.
 */
export function forgetOtherPaintings(): void {
  for (const [key, entry] of borrowed) if (entry !== lastShown) borrowed.delete(key);
  for (const made of [prepared, backdrops]) {
    for (const entry of made.keys()) if (entry !== lastShown) made.delete(entry);
  }
}

const keyOf = (path: string) => (path.split("\\").at(-1) ?? "").replace(/\.dc6$/i, "").toLowerCase();

function canvas2d(width: number, height: number, source: CanvasSource = document) {
  const { canvas, context } = createCanvas(source, width, height, READ_BACK);
  context.imageSmoothingQuality = "high";
  return { canvas, context };
}

export const setWideBgEntry = (name: string, entry: WideBgEntry): void => void entries.set(keyOf(name), entry);

/** The painting of a background, once it has arrived. */
export function wideBg(dc6Path: string): WideBgEntry | null {
  const key = keyOf(dc6Path);
  const known = entries.get(key) ?? borrowed.get(key);
  if (known) return known;
  const borrower = borrowers.get(key);
  const lender = borrower && entries.get(borrower.lender);
  if (!lender) return null;
  const { canvas, context } = canvas2d(lender.w, lender.h, borrower.documentObject);
  context.drawImage(lender.img, 0, 0);
  context.drawImage(
    borrower.canvas,
    lender.ox,
    lender.oy,
    SCENE.width * lender.s,
    SCENE.height * (lender.sy ?? lender.s),
  );
  const entry = { ...lender, img: canvas };
  borrowed.set(key, entry);
  return entry;
}

/** A background without a painting takes another's sides around its own picture. */
export function deriveWideBg(
  dc6Path: string,
  fromPath: string,
  canvas: HTMLCanvasElement,
  { documentObject }: { readonly documentObject: CanvasSource },
): void {
  borrowers.set(keyOf(dc6Path), { lender: keyOf(fromPath), canvas, documentObject });
}

/** When a screen that is drawn asks again for the paintings that are missing. */
let reloadAt = Number.POSITIVE_INFINITY;
let onLoaded: () => void;

/** Resolves when the first `loadWideBackgrounds` has finished or failed; it never rejects. The page doesn't use it. */
export const widebgReady = new Promise<void>((resolve) => {
  onLoaded = resolve;
});

/** A download that takes longer has stalled, and is started again. */
let patienceMs = 60_000;

async function fetchFile(name: string): Promise<Response> {
  const response = await fetch(FOLDER + name, { signal: AbortSignal.timeout(patienceMs) });
  if (!response.ok) throw new Error(`${name}: ${response.status}`, { cause: response.status });
  return response;
}

/**
 * Fetches the paintings that are missing, that of the screen `shown` first, and awaits each one's `turn`. Until it has
 * arrived, its screen has the game's own background, with black sides.
 */
export async function loadWideBackgrounds(shown = "", turn = async () => {}): Promise<void> {
  reloadAt = Number.POSITIVE_INFINITY;
  const askAgain = (error: unknown) => {
    const { name, cause } = error as Partial<Error>;
    // What the host doesn't have, or has damaged, won't come later.
    if (cause !== 404 && name !== "SyntaxError") reloadAt = retryTime();
    // The line may just be slow.
    if (name === "TimeoutError") patienceMs *= 2;
  };
  await fetchPaintings(keyOf(shown), turn, askAgain).catch(askAgain);
  onLoaded();
}

/**
 * Not an `ImageBitmap`: an image is decoded when it is drawn, and the browser may drop its pixels again. Six bitmaps of
 * this size would keep 97 MB.
 */
async function loadImage(file: Blob): Promise<HTMLImageElement> {
  const image = new Image();
  const url = URL.createObjectURL(file);
  try {
    await new Promise((resolve, reject) => {
      Object.assign(image, { onload: resolve, onerror: () => reject(new SyntaxError("no image")), src: url });
    });
  } finally {
    URL.revokeObjectURL(url);
  }
  return image;
}

async function fetchPaintings(
  shown: string,
  turn: () => Promise<void>,
  onFailure: (error: unknown) => void,
): Promise<void> {
  const manifest: Record<string, WideBgPlace & { readonly file: string }> = await (
    await fetchFile("manifest.json")
  ).json();
  const isShown = ([name]: readonly [string, unknown]) => Number(keyOf(name) === shown);
  for (const [name, { file, ...place }] of Object.entries(manifest).sort((a, b) => isShown(b) - isShown(a))) {
    if (entries.has(keyOf(name))) continue;
    await turn();
    try {
      const response = await fetchFile(file);
      setWideBgEntry(name, { ...place, img: await loadImage(await response.blob()) });
    } catch (error) {
      onFailure(error);
    }
  }
}

function drawPainting(context: CanvasRenderingContext2D, entry: WideBgEntry, { scale, ox, oy }: SceneView): void {
  const { width, height } = context.canvas;
  const [kx, ky] = [scale / entry.s, scale / (entry.sy ?? entry.s)];
  const { img, w, h } = entry;
  const [left, top, wide, high] = [ox - entry.ox * kx, oy - entry.oy * ky, w * kx, h * ky];
  const small = (gap: number) => gap > 0 && gap <= WIDEST_REPEAT;
  const below = height - top - high;
  const beside = width - left - wide;
  if (small(top)) context.drawImage(img, 0, 0, w, 1, left, 0, wide, top + 1);
  if (small(below)) context.drawImage(img, 0, h - 1, w, 1, left, top + high - 1, wide, below + 1);
  if (small(left)) context.drawImage(img, 0, 0, 1, h, 0, top, left + 1, high);
  if (small(beside)) context.drawImage(img, w - 1, 0, 1, h, left + wide - 1, top, beside + 1, high);
  context.drawImage(img, left, top, wide, high);
}

/** The part of the painting that lies inside the frame, at the frame's size. */
const prepare = (entry: WideBgEntry): Prepared =>
  getOrCreate(prepared, entry, () => {
    const { canvas, context } = canvas2d(SCENE.width, SCENE.height);
    drawPainting(context, entry, { scale: 1, ox: 0, oy: 0 });
    const { data } = context.getImageData(0, 0, SCENE.width, SCENE.height);
    return { canvas, words: new Uint32Array(data.buffer) };
  });

/** Draws a screen's background into its scene: the painting, or the game's own picture. */
export function drawBg(context: CanvasRenderingContext2D, path: string, canvas: HTMLCanvasElement): void {
  const entry = wideBg(path);
  context.drawImage(entry ? prepare(entry).canvas : canvas, 0, 0);
}

/** Puts a finished scene on the output, over its painting where there is one. Fetches missing paintings again. */
export function present(out: CanvasRenderingContext2D, scene: HTMLCanvasElement, view: SceneView, path: string): void {
  if (performance.now() >= reloadAt) void loadWideBackgrounds();
  const entry = wideBg(path);
  if (entry) {
    lastShown = entry;
    out.drawImage(backdropOf(entry, out.canvas.width, out.canvas.height, view), 0, 0);
  }
  // At its own size, as on every phone, the scene's copy of the painting is as sharp as the painting.
  const shown = entry && view.scale !== 1 ? overlayOf(entry, scene) : scene;
  drawInScene(out, { scale: view.scale, left: view.ox, top: view.oy }, () => out.drawImage(shown, 0, 0));
}

/** What the screen drew over its background, the rest clear: the painting shows there at its full sharpness. */
function overlayOf(entry: WideBgEntry, scene: HTMLCanvasElement): HTMLCanvasElement {
  const { words: background } = prepare(entry);
  const context = scene.getContext("2d") as CanvasRenderingContext2D;
  const image = context.getImageData(0, 0, SCENE.width, SCENE.height);
  const words = new Uint32Array(image.data.buffer);
  for (let i = 0; i < words.length; i++) if (((words[i]! ^ background[i]!) & RGB) === 0) words[i] = 0;
  layer ??= canvas2d(SCENE.width, SCENE.height).canvas;
  (layer.getContext("2d") as CanvasRenderingContext2D).putImageData(image, 0, 0);
  return layer;
}

function backdropOf(entry: WideBgEntry, width: number, height: number, view: SceneView) {
  const key = [width, height, view.ox, view.oy, view.scale].join();
  const known = backdrops.get(entry);
  if (known?.key === key) return known.canvas;
  const canvas = known?.canvas ?? canvas2d(width, height).canvas;
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  context.imageSmoothingQuality = "high";
  drawPainting(context, entry, view);
  backdrops.set(entry, { canvas, key });
  return canvas;
}
