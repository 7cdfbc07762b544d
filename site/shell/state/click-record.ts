/** A record of every press on the canvas: where it was and who took it. The click sound and scripts read it. */

import { LEFT_BUTTON } from "../../lib/mouse-buttons.ts";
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
  readonly hero: { readonly hp: number; readonly hpMax: number; readonly mode: number };
  /** What lay under a primary press on the world; an id is 0 for none. The update adds the unit that it acted on. */
  aim: {
    readonly world: readonly [number, number];
    readonly hostile: number;
    readonly itemId: number;
    unitId?: number;
  } | null;
  /** Slots for a script to note why a walk was refused and what came of the click. */
  reason: string | null;
  result: string | null;
  /** Set by the update: the position of the unit that the click acted on, and the kind of its target. */
  walkTo: readonly [number, number] | null;
  hit?: string | null;
  readonly planner: object | null;
}

export function noteClick(
  { input, screen, game: { snapshot } }: Shell,
  x: number,
  y: number,
  button: number,
): ClickRecord {
  const record: ClickRecord = {
    n: (input.clicks.at(-1)?.n ?? 0) + 1,
    screen,
    button,
    at: [Math.round(x), Math.round(y)],
    point: [x, y],
    spent: null,
    hero: { hp: snapshot.player.hp, hpMax: snapshot.player.hpMax, mode: snapshot.mode },
    aim: null,
    reason: null,
    result: null,
    walkTo: null,
    planner: structuredClone(input.walkPlannerContext),
  };
  input.clicks.push(record);
  if (input.clicks.length > MAX_RECORDS) input.clicks.shift();
  return record;
}

/** Returns the newest left press on the world that the update has not yet turned into an action. */
export const unresolvedWorldClick = ({ input }: Shell): ClickRecord | undefined =>
  input.clicks.findLast(({ spent, button, hit }) => spent === "world" && button === LEFT_BUTTON && hit === undefined);
