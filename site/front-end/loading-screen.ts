/** The loading screen of a joined game, shown until its world is ready and again while the hero changes acts. */
import { cssColour, nearestColour, packedColours } from "../drawing/colour-index.ts";
import { DRAW_MODE } from "../drawing/drawlist.ts";
import { type CanvasSource, frameCanvas } from "../drawing/frame-canvas.ts";
import { readDc6 } from "../drawing/read-dc6.ts";
import type { Engine } from "../engine/engine.ts";
import { recordsAt } from "../engine/engine-records.ts";
import { LOADBAR_RECT, type LoadbarRect } from "../engine/records/hud.ts";
import { MOST_RECORDS } from "../engine/records/limits.ts";
import { decodeDatPalette } from "../formats/palette.ts";
import { PL2_ALPHA, PL2_ALPHA_75 } from "../formats/pl2.ts";
import { memoize } from "../lib/memo.ts";
import { clamp } from "../lib/numbers.ts";
import { sceneTransform } from "../lib/scene.ts";

const JOIN_LOADING_TIMEOUT_MS = 180_000;
/** A game joined through a realm. The engine shows a bar only in the modes that upload the character, 6 to 9. */
const REALM_GAME_MODE = 3;
const SWEEP_STEP_MS = 250;
const SWEEP_STEPS = 8;

export type LoadBarRule = ReturnType<typeof engineLoadBar>;

/** The engine's rules for the progress bar. It is looked up on each call, so they can be made before it has loaded. */
export const engineLoadBar = (engineOf: () => Engine) => ({
  /** The fill at one step of the sweep for one chunk of the upload. */
  width: (chunk: number, total: number, step: number) => engineOf().call("q9_client_loadbar_width", chunk, total, step),
  chunks: (saveBytes: number) => engineOf().call("q9_client_loadbar_chunks", saveBytes),
  finalWidth: (chunks: number) => engineOf().call("q9_client_loadbar_final_width", chunks),
  /** The animation steps that loading this many rooms takes. */
  walkCalls: (rooms: number) => engineOf().call("q9_client_loadbar_walk_calls", rooms),
  rects(mode: number, w: number, h: number, suppress: number, fill: number): LoadbarRect[] {
    const engine = engineOf();
    const most = MOST_RECORDS.q9_client_loadbar_rects;
    return engine.withScratch(most * LOADBAR_RECT.size, (out) => {
      const count = engine.call("q9_client_loadbar_rects", mode, w, h, suppress, fill, BigInt(out));
      return recordsAt(engine, LOADBAR_RECT, out, clamp(count, 0, most));
    });
  },
});

export interface JoinLoadingOptions {
  readonly now: () => number;
  readonly wasm?: LoadBarRule;
  readonly mode?: number;
}

export function createJoinLoading({ now, wasm, mode = REALM_GAME_MODE }: JoinLoadingOptions) {
  let shown = false;
  let startedAt = 0;
  let steps = 0;
  /** One fill width per sweep step; the last one stays. */
  let timeline: readonly number[] = [0];

  const fill = () => (shown ? (timeline[Math.floor((now() - startedAt) / SWEEP_STEP_MS)] ?? timeline.at(-1)!) : 0);

  function hide(): boolean {
    const wasShown = shown;
    shown = false;
    return wasShown;
  }

  return {
    /** `saveBytes` is the size of a character file that is being uploaded. */
    start({ saveBytes = 0 } = {}): void {
      shown = true;
      startedAt = now();
      steps = 0;
      timeline = wasm && saveBytes > 0 ? uploadTimeline(wasm, saveBytes) : [0];
    },
    bar: (w = 800, h = 600): LoadbarRect[] => wasm?.rects(mode, w, h, 0, fill()) ?? [],
    /** The world is up. Like `fail`, it hides the screen and returns whether it was shown. */
    ready: hide,
    fail: hide,
    expired: () => shown && now() - startedAt >= JOIN_LOADING_TIMEOUT_MS,
    step(rooms?: number): void {
      if (shown) steps += wasm && rooms !== undefined ? wasm.walkCalls(rooms) : 1;
    },
    get shown() {
      return shown;
    },
    /** Steps of the animation since the start. */
    get steps() {
      return steps;
    },
    /** The bar's fill width now. The page doesn't read it. */
    get fill() {
      return fill();
    },
  };
}

function uploadTimeline(rule: LoadBarRule, saveBytes: number): number[] {
  const sweep = (chunk: number, total: number) =>
    Array.from({ length: SWEEP_STEPS }, (_, step) => rule.width(chunk, total, step));
  const total = rule.chunks(saveBytes);
  const upload = Array.from({ length: total }, (_, chunk) => sweep(chunk, total));
  return [...sweep(0, 0), ...upload.flat(), rule.finalWidth(total)];
}

export const LOADING_FILES = Object.freeze({
  cels: "data\\global\\ui\\Loading\\loadingscreen.dc6",
  palette: "data\\global\\palette\\Loading\\pal.dat",
  blends: "data\\global\\palette\\Loading\\Pal.PL2",
});

const CEL_BOX = { left: 272, top: 172, size: 256 } as const;
/** Yellow and dark red, as pixels: red is the low byte. */
const BAR_OUTLINE = 0x00ffff;
const BAR_FILL = 0x000060;

export interface JoinLoadingArt {
  draw(out: CanvasRenderingContext2D, w: number, h: number, steps: number, bar?: readonly LoadbarRect[]): void;
}

interface ArtSource {
  readonly read: (path: string) => Uint8Array;
  readonly documentObject: CanvasSource;
}

export function createJoinLoadingArt({ read, documentObject }: ArtSource): JoinLoadingArt {
  const palette = decodeDatPalette(read(LOADING_FILES.palette));
  const overBlack = readBlendOverBlack(read);
  const { frames } = readDc6(read, LOADING_FILES.cels);
  // Each is made in a frame of its own, while the game is built.
  const celOf = memoize((index: number) => frameCanvas(frames[index]!, palette, documentObject));
  const colours = packedColours(palette);
  const barColours = [nearestColour(colours, BAR_OUTLINE), 0, nearestColour(colours, BAR_FILL)];

  function styleOf({ colour, mode }: LoadbarRect): string {
    const plain = barColours[colour] ?? 0;
    const index = mode === DRAW_MODE.half ? (overBlack?.[plain] ?? plain) : plain;
    return cssColour(palette, index);
  }

  return {
    draw(out, w, h, steps, bar = []) {
      const { scale } = sceneTransform(w, h);
      const scaled = (length: number) => Math.round(length * scale);
      // The origin is not rounded first, unlike on the other front-end screens.
      const corner = (x: number, y: number) =>
        [Math.round(w / 2 + (x - 400) * scale), Math.round(h / 2 + (y - 300) * scale)] as const;
      out.fillStyle = "#000";
      out.fillRect(0, 0, w, h);
      for (const rect of bar) {
        out.fillStyle = styleOf(rect);
        const { x0, y0, x1, y1 } = rect;
        out.fillRect(...corner(x0, y0), scaled(x1 - x0), scaled(y1 - y0));
      }
      const cel = celOf(clamp(Math.floor(steps), 0, frames.length - 1));
      const size = CEL_BOX.size * scale;
      out.drawImage(cel, ...corner(CEL_BOX.left, CEL_BOX.top), size, size);
    },
  };
}

/** Each colour at half strength over black. The blend tables are optional. */
function readBlendOverBlack(read: ArtSource["read"]): Uint8Array | null {
  try {
    const tables = read(LOADING_FILES.blends);
    return tables.length >= PL2_ALPHA_75 ? tables.slice(PL2_ALPHA, PL2_ALPHA + 256) : null;
  } catch {
    return null;
  }
}
