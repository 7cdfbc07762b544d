/**
 * Plays the page as a visitor does, with the browser's real mouse and keys. The scripting surface is only asked where
 * things are and what has happened.
 */
import assert from "node:assert/strict";
import { setTimeout as sleep } from "node:timers/promises";
import type { CDPSession, Page } from "playwright-core";
import { FIELD, STASH } from "../engine/testing/sample-ids.ts";
import { ITEM_MODE } from "../site/engine/values.ts";
import { STEP } from "../site/lib/game-clock.ts";
import type { Xy } from "../site/lib/scene.ts";
import type { ProbeSurface } from "../site/shell/probes/probe-surface.ts";
import { untilSeen } from "./hands.ts";

export type Point = readonly number[];

/** The page as the public gets it, at its smallest: a browser draws without a graphics card here. */
export const AS_PLAYER = { query: "?as=player", viewport: { width: 800, height: 600 } } as const;

/** Runs in the page. */
export type Probe<A, T> = (shell: ProbeSurface, argument: A) => T;

const asSource = <A, T>(probe: Probe<A, T>, argument?: A) =>
  `(${probe})(window.__q9Shell, ${JSON.stringify(argument)})`;

/**
 * Runs the function in the page. It sees nothing of the test but its argument, which travels as JSON. A page whose clock
 * is held first runs for one frame, so whoever asks again and again sees the game go on.
 */
export const ask = <T, A = undefined>(page: Page, probe: Probe<A, T>, argument?: A): Promise<Awaited<T>> =>
  page.evaluate(`(async () => (await window.heldClock?.pass(1), ${asSource(probe, argument)}))()`);

/** Waits until the function returns something truthy in the page, and returns that. */
export async function waitFor<T, A = undefined>(page: Page, probe: Probe<A, T>, argument?: A): Promise<NonNullable<T>> {
  const source = `window.__q9Shell && ${asSource(probe, argument)}`;
  try {
    if (await page.evaluate(() => window.heldClock !== undefined)) {
      return await page.evaluate(`window.heldClock.passUntil(() => ${source})`);
    }
    const found = await page.waitForFunction(source, undefined, { polling: 40 });
    return (await found.jsonValue()) as NonNullable<T>;
  } catch (cause) {
    throw new Error(`waited in vain for ${source}`, { cause });
  }
}

/** Waits until the game has run this many more ticks. */
export async function waitTicks(page: Page, count: number): Promise<void> {
  const end = (await ask(page, (shell) => shell.snapshot!.tick)) + count;
  await waitFor(page, (shell, end) => shell.snapshot!.tick >= end, end);
}

/** The point of the window that shows a canvas pixel. */
export const windowPoint = (page: Page, point: Point) =>
  page.evaluate(([x = 0, y = 0]) => {
    const canvas = document.getElementById("game") as HTMLCanvasElement;
    const box = canvas.getBoundingClientRect();
    return { x: box.left + (x * box.width) / canvas.width, y: box.top + (y * box.height) / canvas.height };
  }, point);

export async function pointAt(page: Page, point: Point): Promise<void> {
  const { x, y } = await windowPoint(page, point);
  await page.mouse.move(x, y);
}

const fingers = new WeakMap<Page, CDPSession>();

/** From now on, every left click on this page is the tap of a finger. */
export async function playWithFingers(page: Page): Promise<void> {
  fingers.set(page, await page.context().newCDPSession(page));
}

/** People leave a button or a finger down for a tenth of a second: so many updates of the page, in which the game goes on. */
const PRESS_UPDATES = 6;

const holdPress = (page: Page): Promise<void> =>
  page.evaluate(
    ([updates = 0, step = 0]) =>
      (window.heldClock ?? window.faultyLine)?.pass(updates) ??
      new Promise<void>((resolve) => void setTimeout(resolve, updates * step)),
    [PRESS_UPDATES, STEP],
  );

/**
 * A finger slips a little. It waits for no answer from the page: a busy one would keep it on the glass until the tap is a
 * hold.
 */
async function tap(page: Page, finger: CDPSession, x: number, y: number): Promise<void> {
  await untilSeen(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: { x: number; y: number }[]) =>
    finger.send("Input.dispatchTouchEvent", { type, touchPoints });
  const hasOwnClock = await page.evaluate(() => !window.heldClock);
  const landed = touch("touchStart", { x, y });
  await (hasOwnClock ? sleep(PRESS_UPDATES * STEP) : holdPress(page));
  await Promise.all([landed, touch("touchMove", { x: x + 1.5, y: y + 1 }), touch("touchEnd")]);
}

type Button = "left" | "right";

/** Clicks a point of the window, which needs no canvas. */
export async function clickWindow(page: Page, x: number, y: number, button: Button = "left"): Promise<void> {
  await page.mouse.move(x, y);
  await page.mouse.down({ button });
  await holdPress(page);
  await page.mouse.up({ button });
}

/** Clicks a canvas pixel. */
export async function clickAt(page: Page, point: Point, button: Button = "left"): Promise<void> {
  const { x, y } = await windowPoint(page, point);
  const finger = fingers.get(page);
  await (finger && button === "left" ? tap(page, finger, x, y) : clickWindow(page, x, y, button));
}

/**
 * The second click follows as fast as a hand can, without a look at what the first has done. The browser is told when
 * each press was made, as a busy machine may deliver them a second apart.
 */
export async function doubleClickAt(page: Page, point: Point): Promise<void> {
  const { x, y } = await windowPoint(page, point);
  await page.mouse.move(x, y);
  await untilSeen(page);
  const mouse = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  const send = (type: "mousePressed" | "mouseReleased", after: number) =>
    mouse.send("Input.dispatchMouseEvent", { type, x, y, button: "left", clickCount: 1, timestamp: start + after });
  await send("mousePressed", 0);
  await holdPress(page);
  await Promise.all([send("mouseReleased", 0.1), send("mousePressed", 0.15)]);
  await holdPress(page);
  await send("mouseReleased", 0.25);
  await mouse.detach();
}

/** Waits for a control and returns its canvas point. The path leads into `uiTargets()`: "create", "classes", "druid". */
export const targetOf = (page: Page, ...path: readonly string[]): Promise<Point> =>
  waitFor(
    page,
    (shell, path) =>
      path.reduce((at: unknown, key) => (at as Record<string, unknown>)?.[key], shell.uiTargets()) as Point,
    path,
  );

export const click = async (page: Page, ...path: readonly string[]): Promise<void> =>
  clickAt(page, await targetOf(page, ...path));

/** Skips the films and the notice. From here on, time passes only while the test waits, unless the page has its own clock. */
export async function toMenu(page: Page): Promise<void> {
  await waitFor(page, () => window.__q9?.ready);
  await ask(page, (shell) => void Object.assign(shell, { titlePhase: "menu" }));
  await page.evaluate(() => window.holdClock?.());
}

export async function inGame(page: Page): Promise<void> {
  await waitFor(
    page,
    (shell) =>
      shell.sessionError ||
      (shell.screen === "game" && !shell.sessionEntering && shell.realmSceneEvidence?.playerDrawn),
  );
  assert.equal(await ask(page, (shell) => shell.sessionError), "");
}

/** On character creation; returns when the hero is asked for. */
export async function askForHero(page: Page, heroClass: string, name: string): Promise<void> {
  await click(page, "create", "classes", heroClass);
  await page.keyboard.type(name);
  await click(page, "create", "ok");
}

/** From character creation into the game. */
export async function createHero(page: Page, heroClass: string, name: string): Promise<void> {
  await askForHero(page, heroClass, name);
  await inGame(page);
}

/** From a page that was just opened, with no hero saved, into the town. */
export async function startNewHero(page: Page, heroClass = "barbarian", name = "Ulf"): Promise<void> {
  await toMenu(page);
  await click(page, "title", "SINGLE PLAYER");
  await createHero(page, heroClass, name);
}

/** From a page that was just opened to character selection, with this character's file dropped on it. */
export async function importHero(page: Page, file: Uint8Array): Promise<void> {
  await toMenu(page);
  await ask(page, (shell) => shell.enterCharacterSelect());
  await page.evaluate(
    (bytes) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File([Uint8Array.from(bytes)], "hero.q9s"));
      window.dispatchEvent(new DragEvent("drop", { dataTransfer }));
    },
    [...file],
  );
}

/** From character selection into the game. */
export async function playSavedHero(page: Page, name: string): Promise<void> {
  await click(page, "select", "rows", name);
  await click(page, "select", "OK");
  await inGame(page);
}

export async function saveAndExit(page: Page): Promise<void> {
  while (!(await ask(page, (shell) => shell.gameMenuEvidence.open))) await page.keyboard.press("Escape");
  await click(page, "gameMenu", "SAVE AND EXIT GAME");
  await waitFor(page, (shell) => shell.screen !== "game" && shell.screen !== "title");
}

/**
 * Waits until the clicked item hangs on the cursor, and returns its id. A local engine's `cursorItem` is some frames ahead
 * of what the page shows and acts on.
 */
export const untilLifted = (page: Page) =>
  waitFor(page, ({ snapshot }, inHand) => snapshot!.items.find(({ mode }) => mode === inHand)?.id, ITEM_MODE.cursor);
export const untilLaidDown = (page: Page) =>
  waitFor(page, ({ snapshot }, inHand) => snapshot!.items.every(({ mode }) => mode !== inHand), ITEM_MODE.cursor);

export const openStash = (page: Page) =>
  clickUntil(
    page,
    (shell, stash) => shell.snapshot!.objects.filter(({ classId }) => classId === stash),
    (shell) => shell.stashEvidence.open,
    STASH,
  );

/** Clicks on this kind of person until he answers, or until `done`. */
export const talkTo = (
  page: Page,
  classId: number,
  done: Probe<number, unknown> = (shell) => shell.npcPanelEvidence.open,
) =>
  clickUntil(
    page,
    (shell, classId) => shell.snapshot!.entities.filter((unit) => unit.classId === classId),
    done,
    classId,
  );

export async function assertNoFrameErrors(page: Page): Promise<void> {
  assert.deepEqual(await ask(page, (shell) => [shell.frameErrors, shell.frameError, shell.sessionError]), [0, "", ""]);
}

/** How far a click reaches towards something that is off screen, in subtiles. */
const STRIDE = 12;

/**
 * Clicks on the nearest of the targets, or towards it while it is far, until `done`. Both functions run in the page.
 * Without any target the hero waits.
 */
export async function clickUntil<A = undefined>(
  page: Page,
  targets: Probe<A, readonly Xy[]>,
  done: Probe<A, unknown>,
  argument?: A,
): Promise<void> {
  for (let clicks = 0; !(await ask(page, done, argument)); clicks++) {
    assert.ok(clicks < 300, `clicked in vain for ${done}`);
    const hero = await ask(page, (shell) => shell.snapshot!.player);
    const distance = ({ x, y }: Xy) => Math.hypot(x - hero.x, y - hero.y);
    const [target] = (await ask(page, targets, argument)).toSorted((a, b) => distance(a) - distance(b));
    if (target) {
      const share = Math.min(1, STRIDE / distance(target));
      const aim = { x: hero.x + (target.x - hero.x) * share, y: hero.y + (target.y - hero.y) * share };
      await clickAt(page, await ask(page, (shell, { x, y }) => shell.project(x, y), aim));
    }
    await waitTicks(page, 10);
  }
}

/** Where the road leads that goes out of the town past a new hero. */
export const roadEast = (page: Page): Promise<Xy> =>
  ask(page, ({ snapshot }) => ({ x: snapshot!.player.x + 200, y: snapshot!.player.y - 2 }));

/** Clicks along the road until the hero is in the field; returns where it leads on. */
export async function leaveTown(page: Page, road?: Xy): Promise<Xy> {
  const east = road ?? (await roadEast(page));
  await clickUntil(
    page,
    (_, { east }) => [east],
    (shell, { field }) => shell.snapshot!.level === field,
    { east, field: FIELD },
  );
  return east;
}
