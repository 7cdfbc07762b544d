/**
 * An animation of the creation screen. There are some forty, so each is read, and each frame painted, on first use. One
 * that can't be read, or hasn't come yet, has no frames.
 */
import { celCorner } from "../../drawing/act-art.ts";
import { DRAW_MODE } from "../../drawing/drawlist.ts";
import { frameCanvas } from "../../drawing/frame-canvas.ts";
import { readDc6 } from "../../drawing/read-dc6.ts";
import type { Dc6Frame } from "../../formats/dc6.ts";
import { orNull } from "../../lib/errors.ts";
import { onFirstUse } from "../../lib/memo.ts";
import { drawCelAt, type SceneArt, sceneKit } from "../scene-kit.ts";

export interface Animation {
  readonly count: number;
  readonly frame0: Dc6Frame | undefined;
  /** Draws onto the scene, plain or additive. The index wraps around. */
  draw(index: number, anchor: readonly [x: number, y: number], additive?: boolean): void;
}

export interface AnimationArt extends SceneArt {
  /** By default, every file has come. */
  hasCome?(path: string): boolean;
}

export function animation(art: AnimationArt, path: string): Animation {
  const kit = sceneKit(art);
  const canvases: HTMLCanvasElement[] = [];
  const read = onFirstUse((): readonly Dc6Frame[] => orNull(() => readDc6(art.read, path).frames) ?? []);
  let shown: readonly Dc6Frame[] = [];
  const frames = () => {
    // What was read stays, whether or not its file is still at hand.
    if (shown.length === 0 && art.hasCome?.(path) !== false) shown = read();
    return shown;
  };
  return {
    get count() {
      return frames().length;
    },
    get frame0() {
      return frames()[0];
    },
    draw(wanted, anchor, additive = false) {
      const count = frames().length;
      const index = ((wanted % count) + count) % count;
      const frame = frames()[index];
      if (!frame || frame.width === 0 || frame.height === 0) return;
      const corner = celCorner(frame, ...anchor);
      if (additive) {
        kit.blendCelAt({ path, index, frame }, ...corner, DRAW_MODE.add, "fechar");
      } else {
        canvases[index] ??= frameCanvas(frame, kit.palette("fechar"), art.documentObject);
        drawCelAt(kit.context, { path, index, frame, canvas: canvases[index] }, ...corner);
      }
    },
  };
}

/** A looping animation's last frame repeats its first and is never shown. */
export const loopFrame = ({ count }: Animation, step: number): number => step % Math.max(1, count - 1);
