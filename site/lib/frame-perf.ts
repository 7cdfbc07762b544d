/**
 * Measures where a frame's time goes, as a distribution for each named pass: a steady cost and an
 * occasional stall can share a mean and are different faults. While it is off, no clock is read.
 */

declare global {
  interface Window {
    /** Exactly true switches the measuring on, from the next frame. */
    __q9Perf?: unknown;
  }
}

const MAX_SAMPLES = 4000;

export const perfState = {
  on: false,
  /** The samples of each pass as they came. */
  passes: new Map<string, number[]>(),
  /** What each pass took since the frame began; unlike the samples it has no end. */
  frame: new Map<string, number>(),
  frames: 0,
  resets: 0,
};

export function perfSync(): boolean {
  perfState.on = window.__q9Perf === true;
  return perfState.on;
}

export const perfEnabled = (): boolean => perfState.on;

/** Opens a pass: the stamp that `perfT` closes it with, or 0 while off. */
export const perfT0 = (): number => (perfState.on ? performance.now() : 0);

export function perfT(name: string, start: number): void {
  if (perfState.on && start !== 0) perfSample(name, performance.now() - start);
}

/** Most passes record milliseconds, a few a count. */
export function perfSample(name: string, value: number): void {
  if (!perfState.on || !Number.isFinite(value)) return;
  let samples = perfState.passes.get(name);
  if (!samples) {
    samples = [];
    perfState.passes.set(name, samples);
  }
  if (samples.length < MAX_SAMPLES) samples.push(value);
  perfState.frame.set(name, (perfState.frame.get(name) ?? 0) + value);
}

/** For passes that consist of many short timings in one loop: `add` sums them, `record` makes one sample of each sum. */
export function createPerfSums<Name extends string>(names: readonly Name[]) {
  const sums = new Map<Name, number>();
  return {
    add(name: Name, start: number): void {
      if (start !== 0) sums.set(name, (sums.get(name) ?? 0) + performance.now() - start);
    },
    record(): void {
      if (!perfState.on) return;
      for (const name of names) perfSample(name, sums.get(name) ?? 0);
      sums.clear();
    },
  };
}

export const perfFrameStart = (): void => perfState.frame.clear();

/** The heaviest passes of this frame, in whole milliseconds. */
export function perfFrameTop(n = 5): Record<string, number> {
  const heaviest = [...perfState.frame].sort(([, a], [, b]) => b - a).slice(0, n);
  return Object.fromEntries(heaviest.map(([name, total]) => [name, Math.round(total)]));
}

export function perfCountFrame(): void {
  if (perfState.on) perfState.frames += 1;
}

export function perfReset(): void {
  perfState.passes.clear();
  perfState.frames = 0;
  perfState.resets += 1;
}

/** Nearest rank: every number reported is one that some frame took. */
export function percentile(sorted: readonly number[], p: number): number {
  const rank = Math.ceil((p / 100) * sorted.length) - 1;
  return sorted[Math.min(Math.max(rank, 0), sorted.length - 1)] ?? 0;
}

const toMicroseconds = (value: number) => Math.round(value * 1000) / 1000;

export function perfReport() {
  const passes = [...perfState.passes].map(([name, samples]) => {
    const sorted = [...samples].sort((a, b) => a - b);
    const figures = {
      n: sorted.length,
      p50: toMicroseconds(percentile(sorted, 50)),
      p95: toMicroseconds(percentile(sorted, 95)),
      max: toMicroseconds(percentile(sorted, 100)),
      mean: toMicroseconds(sorted.reduce((sum, value) => sum + value, 0) / sorted.length),
    };
    return [name, figures] as const;
  });
  const { frames, on, resets } = perfState;
  return { frames, on, resets, passes: Object.fromEntries(passes) };
}
