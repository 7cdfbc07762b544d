/** Times the page's own animation frames, updates included, while the benchmarks of the game play it. */

interface FrameTimes {
  /** The milliseconds of each frame that has drawn the world. */
  readonly frames: number[];
  /** When the first of them ended. */
  firstEnd: number | null;
  /** The milliseconds of full read-backs and writes of the canvas, taken between the frames. */
  readonly baselines: number[];
}

declare global {
  interface Window {
    benchTimes: FrameTimes;
    /** Starts `benchTimes` afresh. */
    benchRecord(withBaseline: boolean): void;
  }
}

const FRAMES_PER_BASELINE = 5;

const canvas = document.getElementById("game") as HTMLCanvasElement;
const context = canvas.getContext("2d")!;
let takesBaseline = false;

/** Reading a pixel makes the browser carry out the drawing that it has queued. */
function millisecondsOf(draw: () => void): number {
  const start = performance.now();
  draw();
  context.getImageData(0, 0, 1, 1);
  return performance.now() - start;
}

const readAndWrite = () => context.putImageData(context.getImageData(0, 0, canvas.width, canvas.height), 0, 0);

function timeFrame(frame: FrameRequestCallback, now: number): void {
  const milliseconds = millisecondsOf(() => frame(now));
  const { benchTimes: times, __q9Shell: shell } = window;
  if (shell?.lastDrawn !== now || !shell.realmSceneEvidence?.playerDrawn) return;
  times.firstEnd ??= performance.now();
  times.frames.push(milliseconds);
  if (takesBaseline && times.frames.length % FRAMES_PER_BASELINE === 0) {
    times.baselines.push(millisecondsOf(readAndWrite));
  }
}

window.benchRecord = (withBaseline) => {
  takesBaseline = withBaseline;
  window.benchTimes = { frames: [], firstEnd: null, baselines: [] };
};
window.benchRecord(false);

const request = window.requestAnimationFrame.bind(window);
window.requestAnimationFrame = (frame) => request((now) => timeFrame(frame, now));

export {};
