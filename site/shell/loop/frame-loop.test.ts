import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { startsTick } from "../../front-end/front-end-clock.ts";
import { perfReport } from "../../lib/frame-perf.ts";
import { STEP } from "../../lib/game-clock.ts";
import { contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { leaveNativeSession } from "../game/session-lifecycle.ts";
import { saveCurrentCharacterBytes } from "../saves/write-character.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { playing } from "../testing/fake-shell.ts";

Object.assign(globalThis, { window: globalThis });
// It publishes its records for scripts as it loads.
const { startFrameLoop } = await import("./frame-loop.ts");
const { render } = await import("./render.ts");

/** Starts the loop on a canvas, and returns what runs its next frame. */
function start(t: TestContext, shell: Shell) {
  let next = (_now: number): void => assert.fail("no frame was asked for");
  const requestAnimationFrame = (asked: typeof next) => {
    next = asked;
  };
  Object.assign(globalThis, { requestAnimationFrame });
  t.after(() => Reflect.deleteProperty(globalThis, "requestAnimationFrame"));
  const canvas = testCanvas(800, 600);
  Object.assign(shell.page, { canvas, context: contextOf(canvas), frontdoorError: { hidden: true } });
  startFrameLoop(shell);
  return (now: number) => next(now);
}

/** For frames without the loop. */
function drawOnCanvas(shell: Shell): CanvasRenderingContext2D {
  const canvas = Object.assign(testCanvas(800, 600), { style: {} });
  const context = contextOf(canvas);
  const element = { classList: { toggle() {} }, remove() {} };
  Object.assign(shell.page, { canvas, context, loadingText: element, hud: element, frontdoorError: element });
  return context;
}

test("while a game is being entered, the frame loop shows the loading screen and nothing else", (t) => {
  const { shell, called } = playing({ q9_client_loadbar_rects: () => 0 });
  const { joinLoading, joinLoadingArt } = shell.connection;
  const drawn: number[] = [];
  joinLoadingArt.object = { draw: (_out, _w, _h, steps) => drawn.push(steps) };
  shell.game.stage = "entering";
  const frame = start(t, shell);

  frame(0);
  joinLoading.start();
  frame(20);
  joinLoading.step();
  frame(40);
  joinLoading.ready();
  frame(60);
  assert.deepEqual([drawn, shell.loop.frameErrors], [[0, 1], 0]);
  assert.deepEqual(new Set(called()), new Set(["q9_client_loadbar_rects"]));
});

test("a game stands still while its tab is hidden, though Firefox still gives the page a frame now and then", (t) => {
  const { shell, called } = playing();
  const frame = start(t, shell);
  Object.assign(shell.page.document, { hidden: true });
  for (const now of [1000, 3000, 7000]) frame(now);
  assert.deepEqual(called(), []);
  Object.assign(shell.page.document, { hidden: false });
  frame(7020);
  assert.notEqual(called().length, 0);
});

test("a game that was left stays in sight until the characters are listed", () => {
  const { shell } = playing({ q9_session_destroy() {} });
  const context = drawOnCanvas(shell);
  leaveNativeSession(shell);
  render(shell, true);
  assert.equal(context.getImageData(0, 0, 1, 1).data[3], 0, "nothing is drawn over it");
});

test("an engine that has aborted is asked for nothing more, not even the hero's file, and the page starts again", (t) => {
  const { shell, session, called } = playing({
    q9_session_tick() {
      throw new WebAssembly.RuntimeError("unreachable");
    },
    q9_session_save_q9s: () => 1,
  });
  // A player who has reloaded the page himself, long ago.
  t.mock.method(performance, "getEntriesByType", () => [{ type: "reload" }]);
  shell.connection.hasPlayed = true;
  const reload = t.mock.fn();
  Object.assign(globalThis, { location: { reload } });
  t.mock.method(console, "error", () => {});
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const frame = start(t, shell);
  assert.throws(() => session.tick(1), /unreachable/);

  for (const now of [0, 20, 40]) frame(now);
  assert.throws(() => saveCurrentCharacterBytes(shell), /unreachable/);
  assert.deepEqual(called(), ["q9_session_tick"]);
  t.mock.timers.tick(10_000);
  assert.equal(reload.mock.callCount(), 1);
});

test("however many redraws are asked for, a slow machine has time for an animation frame", () => {
  const { shell } = playing();
  const context = drawOnCanvas(shell);
  let now = 0;
  let draws = 0;
  context.fillRect = () => {
    draws++;
    now += 300;
  };
  shell.page.now = () => now;
  shell.loop.foldRedraws = true;
  shell.screen = SCREEN.CREDITS;
  shell.game.session = null;
  for (let delivery = 0; delivery < 100; delivery++) {
    render(shell);
    now += 10;
  }
  assert.ok(draws > 1 && draws * 300 < now / 2, `${draws} draws`);

  const drawn = draws;
  Object.assign(shell.page.document, { hidden: true });
  now += 10_000;
  render(shell);
  assert.deepEqual([draws, shell.loop.redrawOwed], [drawn, true], "a hidden tab draws once it is seen again");
  render(shell, true);
  assert.equal(draws, drawn + 1, "or at a script's command");
});

test("sixty frames a second draw what moves 25 times a second that often, and at once what anybody moves", (t) => {
  const { shell } = playing();
  let now = 0;
  const element = { classList: { toggle() {} }, remove() {} };
  Object.assign(shell.page, { now: () => now, loadingText: element, hud: element });
  const frame = start(t, shell);
  Object.assign(shell.page.canvas, { style: {} });
  let updates = 0;
  let draws = 0;
  const screen = { step: () => startsTick(++updates), draw: () => draws++, hover() {}, page() {} };
  Object.assign(shell.frontEnd.charSelect, { object: screen });
  shell.screen = SCREEN.SELECT;
  shell.game.session = null;
  shell.loop.foldRedraws = true;
  const drawnInSecond = (each = () => {}) => {
    draws = 0;
    for (let i = 0; i < 60; i++) {
      now += STEP;
      each();
      frame(now);
    }
    return draws;
  };

  drawnInSecond();
  assert.equal(drawnInSecond(), 25, shell.loop.frameError);
  const move = () => {
    shell.loop.hasMoved = true;
  };
  assert.equal(drawnInSecond(move), 60);
  assert.equal(
    drawnInSecond(() => render(shell)),
    60,
  );
  screen.step = () => false;
  Object.assign(globalThis, { __q9Perf: true });
  t.after(() => Reflect.deleteProperty(globalThis, "__q9Perf"));
  assert.equal(drawnInSecond(), 20, "nobody says what changes");
  assert.equal(perfReport().passes.frameInterval?.n, 20, "only drawn frames are measured");
  assert.equal(shell.loop.frameErrors, 0, shell.loop.frameError);
});
