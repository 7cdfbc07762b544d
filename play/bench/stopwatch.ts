/** Times pieces of work against each other, in Node and in a browser. */

export type Work = () => unknown;

export const ROUNDS = 15;
/** Short work is repeated until the clock can tell how long it takes. */
const MIN_SAMPLE_MS = 4;

export async function millisecondsOf(work: Work, times: number): Promise<number> {
  const start = performance.now();
  for (let i = 0; i < times; i++) await work();
  return (performance.now() - start) / times;
}

/** Returns the work's time divided by the baseline's. They alternate, so that other load affects both alike. */
export async function ratio(work: Work, baseline: Work): Promise<number> {
  const runners = [];
  for (const run of [work, baseline]) {
    runners.push({ run, times: Math.ceil(MIN_SAMPLE_MS / (await millisecondsOf(run, 1))), best: Infinity });
  }
  for (let round = 0; round < ROUNDS; round++) {
    for (const runner of runners) {
      runner.best = Math.min(runner.best, await millisecondsOf(runner.run, runner.times));
    }
  }
  return runners[0]!.best / runners[1]!.best;
}
