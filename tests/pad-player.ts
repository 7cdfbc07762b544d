/** Plays the page with a scripted gamepad. The scripting surface is only asked where things are and what has happened. */
import assert from "node:assert/strict";
import type { Page } from "playwright-core";
import type { Xy } from "../site/lib/scene.ts";
import { BUTTON } from "../site/pad/buttons.ts";
import { untilSeen } from "./hands.ts";
import { ask, type Point, type Probe, waitFor } from "./player.ts";

interface PadState {
  readonly down?: readonly number[];
  readonly axes?: readonly number[];
}

declare global {
  interface Window {
    /** Shows the states to the page, each for one poll; the last one stays. Null unplugs the pad. */
    scriptPad(states: readonly (PadState | null)[]): Promise<unknown>;
  }
}

/** Pass it to `open` as `prepare`. */
export const plugInPad = (page: Page) =>
  page.addInitScript(() => {
    let state: PadState | null = {};
    const waiting: { next: PadState | null; shown: () => void }[] = [];
    window.scriptPad = (states) => {
      const allShown = Promise.all(states.map((next) => new Promise<void>((shown) => waiting.push({ next, shown }))));
      return window.heldClock?.passDuring(allShown) ?? allShown;
    };
    navigator.getGamepads = () => {
      const entry = waiting.shift();
      if (entry) state = entry.next;
      entry?.shown();
      if (!state) return [null];
      const { down = [], axes = [0, 0, 0, 0] } = state;
      const buttons = Array.from({ length: 17 }, (_, i) => ({
        pressed: down.includes(i),
        value: Number(down.includes(i)),
      }));
      return [{ id: "scripted", index: 0, mapping: "standard", connected: true, axes, buttons } as unknown as Gamepad];
    };
  });

export const setPad = (page: Page, ...states: readonly (PadState | null)[]) =>
  page.evaluate((states) => window.scriptPad(states), states);

/** A thumb stays for a tenth of a second. */
const PRESS_POLLS = 2;

/** Presses and releases each button in turn. */
export async function tap(page: Page, ...buttons: readonly number[]): Promise<void> {
  for (const button of buttons) {
    await untilSeen(page);
    await setPad(page, ...Array<PadState>(PRESS_POLLS).fill({ down: [button] }), {});
  }
}

export const chord = (page: Page, held: number, button: number) =>
  setPad(page, { down: [held] }, { down: [held, button] }, {});

const DIRECTIONS = [
  [BUTTON.DPAD_LEFT, -1, 0],
  [BUTTON.DPAD_RIGHT, 1, 0],
  [BUTTON.DPAD_UP, 0, -1],
  [BUTTON.DPAD_DOWN, 0, 1],
] as const;

/** Steps the highlight to the control with this key, which lies near `point`. Where it is stuck it tries another way. */
export async function highlight(page: Page, key: string, [x = 0, y = 0]: Point): Promise<void> {
  await waitFor(page, (_, key) => window.__q9Controller!.evidence.panelSig?.split("|").includes(key), key);
  const visits = new Map<number, number>();
  for (let steps = 0; steps < 100; steps++) {
    const { cursor, panelSig, panelIndex } = await ask(page, () => window.__q9Controller!.evidence);
    assert.ok(await page.isVisible("#controller-cursor"));
    if (panelSig?.split("|")[panelIndex] === key || (cursor.x === x && cursor.y === y)) return;
    const gain = ([, dx, dy]: (typeof DIRECTIONS)[number]) => dx * (x - cursor.x) + dy * (y - cursor.y);
    const visit = visits.get(panelIndex) ?? 0;
    visits.set(panelIndex, visit + 1);
    await tap(page, DIRECTIONS.toSorted((a, b) => gain(b) - gain(a))[visit % DIRECTIONS.length]![0]);
  }
  assert.fail(`the highlight doesn't reach ${key}`);
}

export async function choose(page: Page, key: string, point: Point): Promise<void> {
  await highlight(page, key, point);
  await tap(page, BUTTON.A);
}

/** Runs in the page, so that the hero doesn't walk past his target while the test is slow. */
async function steer<A>(place: Probe<A, Xy>, done: Probe<A, unknown>, argument: A, press: number, cancel: number) {
  const shell = window.__q9Shell!;
  for (let polls = 0; !done(shell, argument); polls++) {
    if (polls > 2000) throw new Error(`walked in vain for ${done}`);
    const [hero, goal] = [shell.snapshot!.player, place(shell, argument)];
    const [from, to] = [shell.project(hero.x, hero.y), shell.project(goal.x, goal.y)];
    const angle = Math.atan2(to[1] - from[1], to[0] - from[0]);
    // A walk click may have landed on somebody and opened his menu.
    const interrupted = window.__q9Controller!.evidence.mode === "panel";
    await window.scriptPad(
      interrupted ? [{ down: [cancel] }, {}, {}] : [{ axes: [Math.cos(angle), Math.sin(angle), 0, 0] }],
    );
  }
  await window.scriptPad([{ down: [press] }]);
}

/** Pushes the left stick towards a place until `done`, then holds a button down. Both functions run in the page. */
export const walkAndPress = <A>(
  page: Page,
  button: number,
  place: Probe<A, Xy>,
  done: Probe<A, unknown>,
  argument: A,
) => page.evaluate(`(${steer})(${place}, ${done}, ${JSON.stringify(argument)}, ${button}, ${BUTTON.START})`);
