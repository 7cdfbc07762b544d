/** The balloon over a townsperson who has something new to say. */
import { actArt } from "../../drawing/act-art.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { decodeDcc } from "../../formats/dcc.ts";
import { frameTop } from "../../formats/dcc-direction.ts";
import { onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";

const NPC_SPEECH_ALERT = {
  path: "data\\global\\overlays\\NPCSpeechBalloon.dcc",
  additiveMode: 3,
  frames: 16,
  ticksPerFrame: 9,
  offsetX: -5,
  offsetY: -7,
} as const;

export type NpcSpeechAlertRenderer = ReturnType<typeof createNpcSpeechAlertRenderer>;

export function createNpcSpeechAlertRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const { path, additiveMode, ticksPerFrame, offsetX, offsetY } = NPC_SPEECH_ALERT;
  const frames = onFirstUse(() => decodeDcc(read(path), { directions: [0] }).directionRecords[0]?.frames);
  let error = "";
  return {
    /** Why the last balloon that failed was not drawn. */
    get error(): string {
      return error;
    },
    /** (x, y) is the canvas point under the person's feet. Art that can't be read draws nothing. */
    draw(ctx: CanvasRenderingContext2D, x: number, y: number, tick: number, act: number) {
      const index = Math.floor(Math.max(0, tick) / ticksPerFrame) % NPC_SPEECH_ALERT.frames;
      try {
        const frame = frames()?.[index];
        if (!frame) throw new Error(`NPCSpeechBalloon has no frame ${index}`);
        const left = Math.round(x + offsetX) + frame.xOffset;
        const top = Math.round(y + offsetY) + frameTop(frame);
        actArt(read, documentObject).blender(act)(ctx, { ...frame, indices: frame.indexed }, left, top, additiveMode);
        return { drawn: true, frame: index, left, top };
      } catch (failure) {
        error = String(failure);
        return { drawn: false };
      }
    },
  };
}
