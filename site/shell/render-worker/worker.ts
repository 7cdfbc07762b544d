/** The render worker's thread: connects the core to the message port. */
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { DRAW_PASSES } from "./draw-passes.ts";
import type { FromWorker, ToWorker } from "./messages.ts";
import { createRenderWorkerCore } from "./worker-core.ts";

/** The renderers use nothing of a canvas element that an offscreen canvas lacks. */
const documentObject: CanvasSource = { createElement: () => new OffscreenCanvas(1, 1) as unknown as HTMLCanvasElement };

/** The page uncovers the canvas once it hears of a frame, and the browser shows none before the next animation frame. */
function post(message: FromWorker): void {
  if (message.type === "drawlist") requestAnimationFrame(() => self.postMessage(message));
  else self.postMessage(message);
}

const core = createRenderWorkerCore({ documentObject, passes: DRAW_PASSES, post });

self.onmessage = ({ data }: MessageEvent<ToWorker>) => {
  core.handle(data);
  if (data?.type === "close") self.close();
};
