/**
 * Drawing helpers for the front-end screens, and the unscaled 800 × 600 scene canvas that they draw on.
 */
import { actArt, celCorner, type FIXED_PALETTES } from "../drawing/act-art.ts";
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import { DRAW_MODE, drawListActive, recordDc6 } from "../drawing/drawlist.ts";
import {
  type CanvasSource,
  composeTiled,
  createCanvas,
  READ_BACK,
  type TiledBackground,
} from "../drawing/frame-canvas.ts";
import { FRONTEND } from "../drawing/frontend-files.ts";
import { loadFont } from "../drawing/load-font.ts";
import { readDc6 } from "../drawing/read-dc6.ts";
import { drawBg, present, wideBg } from "../drawing/widebg.ts";
import type { Dc6Frame } from "../formats/dc6.ts";
import { getOrCreate, memoize } from "../lib/memo.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { type Box, drawInScene, type Point, SCENE, sceneTransform, toScene } from "../lib/scene.ts";
import { frontEndTicks } from "./front-end-clock.ts";

/** Frames in a row of a full-screen background. */
const TITLE_COLUMNS = 4;
/** Button labels are cut into the stone: their own colours are darkened by this much. */
const LABEL_TINT = 0x64 / 0xff;
/** Darkens the screen behind a popup. */
export const VEIL = "rgba(0, 0, 0, 0.5)";

export interface SceneArt {
  readonly read: ReadAsset;
  readonly documentObject: CanvasSource;
}

/** One picture of a sheet, ready to be drawn. */
export interface Cel {
  readonly path: string;
  readonly index: number;
  readonly frame: Dc6Frame;
  readonly canvas: HTMLCanvasElement;
}

export interface Background {
  readonly path: string;
  readonly tiled: TiledBackground;
}

type PaletteName = keyof typeof FIXED_PALETTES;

export type SceneKit = ReturnType<typeof createSceneKit>;

const kits = new WeakMap<ReadAsset, SceneKit>();

/** One for all screens of the same archives: only one of them draws at a time. */
export const sceneKit = (art: SceneArt): SceneKit => getOrCreate(kits, art.read, () => createSceneKit(art));

function createSceneKit({ read, documentObject }: SceneArt) {
  const { canvas, context } = createCanvas(documentObject, SCENE.width, SCENE.height, READ_BACK);
  const art = actArt(read, documentObject);
  const backgroundSheet = memoize((path: string) => readDc6(read, path));

  return {
    ...art,
    /** Reads the file of a background. That is half of the work of making it, and can be done in a step of its own. */
    backgroundSheet,
    canvas,
    context,
    cels: memoize((path: string, palette: PaletteName = "sky"): readonly Cel[] => {
      // A palette that can't be read fails here, and not in a frame.
      art.palette(palette);
      return art.frames(path).map((frame, index) => ({
        path,
        index,
        frame,
        get canvas() {
          return art.image(palette, frame);
        },
      }));
    }),
    background: memoize(
      (path: string, palette: PaletteName = "sky"): Background => ({
        path,
        tiled: composeTiled(backgroundSheet(path), art.palette(palette), TITLE_COLUMNS, documentObject),
      }),
    ),
    /** A font in a text colour; 0 leaves it in the palette's own colours. */
    font: (path: string, colour?: number, palette: PaletteName = "sky") => art.font(palette, path, colour),
    /** A font whose letters darken what lies under them. */
    labelFont: memoize((path: string, palette: PaletteName) => {
      const darkened = art.palette(palette).map((value, i) => (i % 4 === 3 ? value : Math.round(value * LABEL_TINT)));
      const drawAs = { op: "celcolor", mode: DRAW_MODE.multiply, blend: art.blender(palette) } as const;
      return loadFont(read, path, darkened, documentObject, 0, drawAs);
    }),
    drawBackground({ path, tiled }: Background): void {
      // A background may leave rows at its edges clear.
      context.fillStyle = "#000";
      context.fillRect(0, 0, SCENE.width, SCENE.height);
      drawBg(context, path, tiled.canvas);
      for (const { i, frame, left, top } of tiled.placements) recordDc6(path, i, frame, left, top);
    },
    /** Blends a cel with the scene by a palette's tables, with its top left corner at the point. */
    blendCelAt(cel: Omit<Cel, "canvas">, x: number, y: number, mode: number, palette: PaletteName = "sky"): void {
      art.blender(palette)(context, cel.frame, x, y, mode);
      recordDc6(cel.path, cel.index, cel.frame, x, y, { mode });
    },
    /** Puts the scene on the output, and the painting of its background around it. A popup darkens both. */
    present(out: CanvasRenderingContext2D, w: number, h: number, background: string, hasPopup = false): void {
      const view = sceneTransform(w, h);
      present(out, canvas, { scale: view.scale, ox: view.left, oy: view.top }, background);
      if (!hasPopup) return;
      out.fillStyle = VEIL;
      out.fillRect(0, 0, w, h);
      drawInScene(out, view, () => out.drawImage(canvas, 0, 0));
    },
  };
}

/** Draws a cel with its top left corner at the point; its own offsets don't count. */
export function drawCelAt(context: CanvasRenderingContext2D, cel: Cel, x: number, y: number): void {
  context.drawImage(cel.canvas, x, y);
  recordDc6(cel.path, cel.index, cel.frame, x, y);
}

/** Draws a cel with its left column and its bottom row on the anchor, moved by its own offsets. */
export function drawCel(context: CanvasRenderingContext2D, cel: Cel, x: number, bottom: number): void {
  drawCelAt(context, cel, ...celCorner(cel.frame, x, bottom));
}

/** The scene pixel under the pointer; null once the pointer has left the canvas, which negative coordinates signal. */
export function pointedAt(x: number, y: number, w: number, h: number): Point | null {
  if (x < 0 || y < 0) return null;
  const [sceneX, sceneY] = toScene(x, y, w, h);
  return [Math.trunc(sceneX), Math.trunc(sceneY)];
}

/** Draws the hand one row above the pointer, over the whole output: the scene would cut it off at its sides. */
export function drawHand(out: CanvasRenderingContext2D, w: number, h: number, hand: Cel, [x, y]: Point): void {
  drawInScene(out, sceneTransform(w, h), () => drawCel(out, hand, x, y - 1));
}

/** The x at which a text is centred in a width, never left of its start. */
export const centredPen = (font: BitmapFont, text: string, x: number, width: number): number =>
  x + Math.max(Math.trunc((width - font.measure(text)) / 2), 0);

/** Cuts a label into its button, this many rows below the middle. */
export function drawLabel(
  context: CanvasRenderingContext2D,
  font: BitmapFont,
  text: string,
  { x, y, width, height }: Box,
  lower = 4,
): void {
  const bottom = y + height - 1 + lower - Math.trunc((height - font.lineHeight) / 2);
  font.drawAnchored(context, text, centredPen(font, text, x, width), bottom);
}

/** A button whose sheet holds its states one after another, each made of cels side by side. */
export interface ButtonArt {
  readonly width: number;
  readonly height: number;
  /** Up first, held second. */
  readonly states: readonly (readonly Cel[])[];
}

export function buttonArt(cels: readonly Cel[], celsPerState: number): ButtonArt {
  const states: Cel[][] = [];
  for (let i = 0; i + celsPerState <= cels.length; i += celsPerState) states.push(cels.slice(i, i + celsPerState));
  const up = states[0];
  if (!up) throw new RangeError("a button's sheet has too few frames");
  return {
    width: up.reduce((sum, { frame }) => sum + frame.width, 0),
    height: Math.max(...up.map(({ frame }) => frame.height)),
    states,
  };
}

/** Where a button stands whose left column and bottom row these are. */
export const buttonBox = ({ width, height }: Pick<ButtonArt, "width" | "height">, x: number, bottom: number): Box => ({
  x,
  y: bottom - height + 1,
  width,
  height,
});

/** What a button shows now: its first state, unless it is held and has a second one. */
export const stateShown = <State>(states: readonly State[], held: boolean): State =>
  ((held && states[1]) || states[0]) as State;

export function drawButton(
  context: CanvasRenderingContext2D,
  { states }: ButtonArt,
  held: boolean,
  x: number,
  y: number,
): void {
  let left = x;
  for (const cel of stateShown(states, held)) {
    drawCelAt(context, cel, left, y);
    left += cel.frame.width;
  }
}

/** The name of the game over every menu: iron letters with fire running in them. */
export interface Logo {
  /** Draws the logo as it stands at this update of the screen's clock. */
  draw(tick: number): void;
}

const LOGO = { x: 400, bottom: 120 } as const;

/** Made in steps, a picture each. */
export function* createLogo(kit: SceneKit, palette: PaletteName): Generator<void, Logo> {
  const halves: { readonly fire: boolean; readonly cels: readonly Cel[] }[] = [];
  for (const side of [0, 1] as const) {
    for (const fire of [false, true]) {
      const sheet = (fire ? FRONTEND.logoFire : FRONTEND.logoBlack)[side];
      yield;
      // The fire is blended with what lies under it, which needs no picture.
      for (const frame of fire ? [] : kit.frames(sheet)) {
        kit.image(palette, frame);
        yield;
      }
      halves.push({ fire, cels: kit.cels(sheet, palette) });
    }
  }
  return {
    draw(tick) {
      const shown = frontEndTicks(tick);
      for (const { fire, cels } of halves) {
        // A sheet's last frame closes its loop and is never shown.
        const cel = cels[shown % (cels.length - 1)];
        if (!cel) continue;
        const corner = celCorner(cel.frame, LOGO.x, LOGO.bottom);
        if (fire) kit.blendCelAt(cel, ...corner, DRAW_MODE.add);
        else drawCelAt(kit.context, cel, ...corner);
      }
    },
  };
}

/**
 * Caches a screen's last picture while its state and background are unchanged, so that such a frame costs one copy.
 * Without a state, or with the draw log on, everything is redrawn.
 */
export function createStill(scene: HTMLCanvasElement, documentObject: CanvasSource) {
  const { canvas: kept, context: keep } = createCanvas(documentObject, SCENE.width, SCENE.height, READ_BACK);
  const context = scene.getContext("2d") as CanvasRenderingContext2D;
  let last: { readonly state: string; readonly painting: unknown } | null = null;
  return (state: string | null, background: string, draw: () => void): void => {
    const painting = wideBg(background);
    if (last && last.state === state && last.painting === painting && !drawListActive()) {
      context.drawImage(kept, 0, 0);
      return;
    }
    draw();
    keep.drawImage(scene, 0, 0);
    last = state === null ? null : { state, painting };
  };
}

/** Runs all remaining steps of an incremental job at once. */
export function finish<T>(steps: Generator<unknown, T>): T {
  for (;;) {
    const { done, value } = steps.next();
    if (done) return value;
  }
}
