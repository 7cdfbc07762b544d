/** Takes over the page's clock and its animation frames, so that time passes only on request, as fast as it can. */
import { STEP } from "../../../site/lib/game-clock.ts";

const HANG_TIMEOUT_MS = 120_000;

export const shell = () => window.__q9Shell!;

let now = 0;
/** The time that animation frames report. It moves by one update per frame, so the frame loop catches nothing up. */
let frameTime = 0;
const frameRequests: FrameRequestCallback[] = [];

export async function holdClock(): Promise<void> {
  const lastFrame = new Promise(requestAnimationFrame);
  window.requestAnimationFrame = (callback) => frameRequests.push(callback);
  frameTime = await lastFrame;
  now = performance.now();
  performance.now = () => now;
}

/** Runs this many updates, the last of them in the page's own frame loop, which then draws. */
export async function pass(updates: number): Promise<void> {
  // While the clock stands, the page leaves every redraw to the next frame.
  shell().stepClock(updates - 1);
  now += updates * STEP;
  frameTime += STEP;
  for (const callback of frameRequests.splice(0)) callback(frameTime);
  const { frameErrors, frameError, sessionError, sessionEntering, fromPackets } = shell();
  if (frameErrors > 0) throw new Error(`the frame failed: ${frameError}`);
  if (sessionError && !sessionEntering && !fromPackets) throw new Error(`the game failed: ${sessionError}`);
  // Saves and loads finish in tasks of their own.
  await new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => resolve(port1.close());
    port2.postMessage(null);
  });
}

/** Lets time pass until the function returns something truthy, and returns that. */
export async function passUntil<T>(found: () => T): Promise<NonNullable<T>> {
  for (const end = Date.now() + HANG_TIMEOUT_MS; Date.now() < end; ) {
    const value = found();
    if (value) return value;
    await pass(4);
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  throw new Error(`waited in vain for ${found}`);
}
