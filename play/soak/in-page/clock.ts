/**
 * Takes over the page's clock, its animation frames and its intervals, so that time passes only on request, as fast as
 * it can. It loads before the page's own scripts.
 */
import { STEP } from "../../../site/lib/game-clock.ts";

const HANG_TIMEOUT_MS = 120_000;

export const shell = () => window.__q9Shell!;

interface Interval {
  run(): void;
  readonly ms: number;
  due: number;
}

const { setInterval, clearInterval } = globalThis;
/** A test may hold up the messages that the page sends. */
const { postMessage } = MessagePort.prototype;
/** By id. */
export const intervals = new Map<number, Interval>();
const frameRequests: FrameRequestCallback[] = [];
let now = 0;
/** The time that animation frames report. It moves by one update per frame, so the frame loop catches nothing up. */
let frameTime = 0;

window.setInterval = ((handler: (...args: unknown[]) => void, ms = 0, ...args: unknown[]) => {
  const run = () => handler(...args);
  const id = setInterval(() => window.heldClock || run(), ms) as unknown as number;
  intervals.set(id, { run, ms, due: now + ms });
  return id;
}) as typeof setInterval;
window.clearInterval = (id) => {
  clearInterval(id);
  intervals.delete(Number(id));
};

export async function holdClock(): Promise<void> {
  if (window.heldClock) return;
  const lastFrame = new Promise(requestAnimationFrame);
  window.requestAnimationFrame = (callback) => frameRequests.push(callback);
  frameTime = await lastFrame;
  now = performance.now();
  performance.now = () => now;
  for (const { prototype } of [PointerEvent, KeyboardEvent]) {
    Object.defineProperty(prototype, "timeStamp", { get: () => now });
  }
  window.heldClock = heldClock;
  for (const interval of intervals.values()) interval.due = now + interval.ms;
}

/** Runs this many updates, the last of them in the page's own frame loop, which then draws. */
export async function pass(updates: number): Promise<void> {
  // While the clock stands, the page leaves every redraw to the next frame.
  shell().stepClock(updates - 1);
  now += updates * STEP;
  frameTime += STEP;
  for (const interval of intervals.values()) {
    if (interval.due > now) continue;
    interval.due = Math.max(interval.due + interval.ms, now);
    interval.run();
  }
  for (const callback of frameRequests.splice(0)) callback(frameTime);
  const { frameErrors, frameError, sessionError, sessionEntering, fromPackets } = shell();
  if (frameErrors > 0) throw new Error(`the frame failed: ${frameError}`);
  if (sessionError && !sessionEntering && !fromPackets) throw new Error(`the game failed: ${sessionError}`);
  // Saves and loads finish in tasks of their own.
  await new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => resolve(port1.close());
    Reflect.apply(postMessage, port2, [null]);
  });
}

/** Lets time pass until the function returns something truthy, and returns that. */
export async function passUntil<T>(found: () => T): Promise<NonNullable<T>> {
  for (const end = Date.now() + HANG_TIMEOUT_MS; Date.now() < end; ) {
    const value = found();
    if (value) return value;
    const isPlaying = shell().screen === "game" && !shell().sessionEntering;
    // Outside a game the page waits for files, films and saves, which take real time.
    if (!isPlaying) await new Promise((resolve) => setTimeout(resolve, STEP));
    await pass(isPlaying ? 6 : 1);
  }
  throw new Error(`waited in vain for ${found}`);
}

/** Lets time pass until the page has finished something. */
async function passDuring<T>(work: Promise<T>): Promise<T> {
  let settled = false;
  const settle = () => {
    settled = true;
  };
  work.then(settle, settle);
  await passUntil(() => settled);
  return work;
}

const heldClock = { pass, passUntil, passDuring };
window.holdClock = holdClock;

declare global {
  interface Window {
    holdClock?(): Promise<void>;
    /** Set once the clock is held, for tests that steer the page from outside. */
    heldClock?: typeof heldClock;
  }
}
