/** What a module of this folder exports, to be listed in `play/bench.ts`. */

export interface Benchmark {
  readonly name: string;
  /** What the result counts: usually multiples of a baseline that is timed in the same run. */
  readonly unit: string;
  /** The result should not exceed this. */
  readonly aim: number;
  measure(): Result | Promise<Result>;
}

/** A remark is printed after the aim: the milliseconds behind a ratio, for example. */
export type Result = number | { readonly value: number; readonly remark: string };
