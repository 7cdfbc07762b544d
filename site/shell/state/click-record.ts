/** A record of every press on the canvas: where it was and who took it. The click sound and scripts read it. */
import type { Screen } from "./screens.ts";
import type { Shell } from "./shell.ts";

const MAX_RECORDS = 400;

export interface ClickRecord {
  /** Counts every press of the page's life, from 1. */
  readonly n: number;
  readonly screen: Screen;
  readonly button: number;
  /** The point in whole canvas pixels. */
  readonly at: readonly [number, number];
  readonly point: readonly [number, number];
  /** The owner that took the press; null until one has, and for an owner without a name. */
  spent: string | null;
}

export function noteClick({ input, screen }: Shell, x: number, y: number, button: number): ClickRecord {
  const record: ClickRecord = {
    n: (input.clicks.at(-1)?.n ?? 0) + 1,
    screen,
    button,
    at: [Math.round(x), Math.round(y)],
    point: [x, y],
    spent: null,
  };
  input.clicks.push(record);
  if (input.clicks.length > MAX_RECORDS) input.clicks.shift();
  return record;
}
