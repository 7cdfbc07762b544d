/** The game's own mouse cursor: which cel it shows, its idle animation, and where the cel lands. */
import { actArt } from "../drawing/act-art.ts";
import { drawListActive, recordDc6 } from "../drawing/drawlist.ts";
import type { CanvasSource } from "../drawing/frame-canvas.ts";
import type { Dc6Frame } from "../formats/dc6.ts";
import { clamp } from "../lib/numbers.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import type { CursorKind, PointerContext } from "./hover-target.ts";

export const GAME_CURSOR = Object.freeze({
  hand: "data\\global\\ui\\CURSOR\\ohand.dc6",
  attack: "data\\global\\ui\\CURSOR\\protate.dc6",
  talk: "data\\global\\ui\\CURSOR\\orotate.dc6",
  repair: "data\\global\\ui\\CURSOR\\buysell.dc6",
});

const ICON_CURSOR_FRAME: Readonly<Partial<Record<CursorKind, number>>> = {
  identify: 0,
  repair: 1,
  buy: 3,
  sell: 4,
};
/** An icon hangs this many rows below the pointer. */
const ICON_CURSOR_DROP = 33;
/** Without input for this long, the pointer begins to fidget. */
const NATIVE_CURSOR_IDLE_MS = 5000;

const CELS = 8;
const UPDATES_PER_HAND_CEL = 4;
const UPDATES_PER_TURN_CEL = 8;
const HAND_UPDATES = CELS * UPDATES_PER_HAND_CEL;

export interface CursorCel {
  readonly file: string;
  readonly frame: number;
}

const POINTING: CursorCel = { file: GAME_CURSOR.attack, frame: 0 };
const turning = (updates: number): CursorCel => ({
  file: GAME_CURSOR.talk,
  frame: Math.floor(updates / UPDATES_PER_TURN_CEL) % CELS,
});

/** The animation counts updates, not time: call `next` once for each. */
export function createGameCursorClock({ now }: { now(): number }) {
  let lastInput = now();
  /** Updates of the plain pointer since it began to fidget; null before. */
  let idleUpdates: number | null = null;
  let lastKind: CursorKind = "hand";
  let kindUpdates = 0;

  function idleCel(): CursorCel {
    if (idleUpdates === null) {
      if (now() - lastInput > NATIVE_CURSOR_IDLE_MS) idleUpdates = 0;
      return POINTING;
    }
    const updates = idleUpdates++;
    if (updates >= HAND_UPDATES) return turning(updates - HAND_UPDATES);
    return { file: GAME_CURSOR.hand, frame: Math.floor(updates / UPDATES_PER_HAND_CEL) };
  }

  return {
    noteInput(): void {
      lastInput = now();
      idleUpdates = null;
    },
    next(context: PointerContext | null): CursorCel {
      const kind = context?.kind ?? "hand";
      if (kind !== lastKind) kindUpdates = 0;
      lastKind = kind;
      if (kind === "talk") return turning(kindUpdates++);
      if (kind === "attack") return POINTING;
      const icon = ICON_CURSOR_FRAME[kind];
      return icon === undefined ? idleCel() : { file: GAME_CURSOR.repair, frame: icon };
    },
  };
}

export interface CursorPlacement {
  readonly anchorX: number;
  readonly anchorY: number;
  readonly left: number;
  readonly top: number;
}

/** The hot spot of a pointer stays on the canvas; an icon may hang off it. */
export function cursorPlacement(
  kind: CursorKind,
  frame: Pick<Dc6Frame, "offsetX" | "offsetY" | "height">,
  x: number,
  y: number,
  width: number,
  height: number,
): CursorPlacement {
  const icon = kind in ICON_CURSOR_FRAME;
  const px = Math.round(x);
  const py = Math.round(y) - 1;
  const anchorX = icon ? px : clamp(px, 0, width - 1);
  const anchorY = icon ? py + ICON_CURSOR_DROP : clamp(py, 0, height - 1);
  return { anchorX, anchorY, left: anchorX + frame.offsetX, top: anchorY + frame.offsetY - frame.height + 1 };
}

export type GameCursor = ReturnType<typeof createGameCursor>;

export function createGameCursor(options: {
  readonly read: ReadAsset;
  readonly documentObject: CanvasSource;
  now(): number;
}) {
  const { read, documentObject } = options;
  const art = actArt(read, documentObject);
  const files = Object.values(GAME_CURSOR);
  for (const file of files)
    if (art.frames(file).length === 0) throw new Error(`the cursor sheet ${file} has no frames`);
  const clock = createGameCursorClock(options);
  let shown: PointerContext | null = null;
  let cel = clock.next(shown);

  return {
    /** The player moved, pressed or released the pointer. */
    noteInput: clock.noteInput,
    /** Call it on every update. */
    step(): void {
      cel = clock.next(shown);
    },
    /** The number of frames in each cel file. */
    assets: Object.fromEntries(files.map((file) => [file, art.frames(file).length])),
    draw(
      ctx: CanvasRenderingContext2D,
      canvas: { readonly width: number; readonly height: number },
      x: number,
      y: number,
      context: PointerContext | null,
    ) {
      const kind = context?.kind ?? "hand";
      if (kind !== (shown?.kind ?? "hand")) cel = clock.next(context);
      shown = context;
      const { file, frame: wanted } = cel;
      const frames = art.frames(file);
      const index = wanted % frames.length;
      const frame = frames[index]!;
      const placement = cursorPlacement(kind, frame, x, y, canvas.width, canvas.height);
      ctx.drawImage(art.image("units", frame), placement.left, placement.top);
      if (drawListActive()) recordDc6(file, index, frame, placement.left, placement.top);
      return { kind, target: context?.target ?? null, file, frame: index, ...placement };
    },
  };
}
