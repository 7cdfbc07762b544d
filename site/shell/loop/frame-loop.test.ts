import assert from "node:assert/strict";
import { test } from "node:test";
import { contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { playing } from "../testing/fake-shell.ts";

Object.assign(globalThis, { window: globalThis });
// It publishes its records for scripts as it loads.
const { startFrameLoop } = await import("./frame-loop.ts");

test("while a game is being entered, the frame loop shows the loading screen and nothing else", (t) => {
  let frame = (_now: number): void => assert.fail("no frame was asked for");
  const requestAnimationFrame = (next: typeof frame) => {
    frame = next;
  };
  Object.assign(globalThis, { requestAnimationFrame });
  t.after(() => Reflect.deleteProperty(globalThis, "requestAnimationFrame"));
  const { shell, called } = playing({ q9_client_loadbar_rects: () => 0 });
  const canvas = testCanvas(800, 600);
  Object.assign(shell.page, { canvas, context: contextOf(canvas) });
  const { joinLoading, joinLoadingArt } = shell.connection;
  const drawn: number[] = [];
  joinLoadingArt.object = { draw: (_out, _w, _h, steps) => drawn.push(steps) };
  shell.game.stage = "entering";
  startFrameLoop(shell);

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
