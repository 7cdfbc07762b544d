import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { COMMAND } from "../../input/command-input.ts";
import { RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { rememberPoint } from "../input/move.ts";
import { swallowUnseenPress } from "../input/seen.ts";
import { panelPoint } from "../items/layouts.ts";
import { rememberSurfaces } from "../picking/recently-shown.ts";
import type { Shell } from "../state/shell.ts";
import { playing } from "../testing/fake-shell.ts";
import { fitView, presentFrame, rampedCopy } from "./display.ts";

test("a picture of the screen is brightened once, and a film's not at all", () => {
  const canvas = testCanvas(3, 2);
  contextOf(canvas).fillStyle = "rgb(100, 80, 255)";
  contextOf(canvas).fillRect(0, 0, 3, 2);
  const page = { canvas, document: canvasDocument };
  for (const [brightenedBy, red] of [
    ["filter", 154],
    ["presenter", 154],
    ["page", 100],
    ["nobody", 100],
  ] as const) {
    const shell = { page, display: { brightenedBy } } as unknown as Parameters<typeof rampedCopy>[0];
    assert.equal(pixelAt(rampedCopy(shell), 2, 1)[0], red, brightenedBy);
  }
  assert.equal(pixelAt(canvas, 2, 1)[0], 100);
});

test("without a graphics card a frame is brightened once, in the canvas itself, and a film's not at all", () => {
  const canvas = Object.assign(testCanvas(2, 2), { style: { filter: "" } });
  const context = contextOf(canvas);
  const display = { filterWorks: false, blends: true, presenter: null, brightenedBy: "nobody" };
  const page = { canvas, context, document: canvasDocument };
  const shell = { page, display, loop: { liveFrame: true } } as unknown as Shell;
  for (const [isFilm, red] of [
    [false, 155],
    [true, 100],
  ] as const) {
    context.fillStyle = "rgb(100, 80, 255)";
    context.fillRect(0, 0, 2, 2);
    presentFrame(shell, isFilm);
    assert.equal(pixelAt(rampedCopy(shell), 1, 1)[0], red);
    assert.equal(canvas.style.filter, "");
  }
});

/** A phone's page whose canvas fills this box. */
function onPhone(t: TestContext, box: { width: number; height: number }) {
  Object.assign(globalThis, { window: { devicePixelRatio: 1, matchMedia: () => ({ matches: true }) } });
  t.after(() => Reflect.deleteProperty(globalThis, "window"));
  const { shell } = playing();
  const { page } = shell;
  Object.assign(page.entry, { fill: true });
  Object.assign(page.document, { documentElement: { classList: { toggle() {} } } });
  Object.assign(page.canvas, { style: {}, getBoundingClientRect: () => ({ left: 0, top: 0, ...box }) });
  fitView(shell);
  return shell;
}

test("an item stays described when its tap has switched to full screen", (t) => {
  const box = { width: 844, height: 330 };
  const shell = onPhone(t, box);
  const tapped = { x: 830, y: 330 };
  const item = panelPoint(shell, tapped.x, tapped.y);
  const event = { clientX: 456, clientY: 181, pointerType: "touch" } as PointerEvent;
  rememberPoint(shell, { event, ...tapped });
  box.height = 390;
  fitView(shell);
  const { x, y } = shell.input.pointer;
  assert.notEqual(x, tapped.x);
  assert.deepEqual(panelPoint(shell, x, y), item);
});

test("when a phone is turned, its next frame is drawn, and neither a held finger's steps nor a tap on its way land elsewhere", (t) => {
  const box = { width: 844, height: 390 };
  const shell = onPhone(t, box);
  const { page, input } = shell;
  input.commands.queue.push({ type: COMMAND.BELT, slot: 0 });
  input.commands.pointer(923, 231, 0, true);
  input.commands.pointer(923, 231, RIGHT_BUTTON, true);
  fitView(shell);
  assert.equal(input.commands.queue.length, 3);
  shell.loop.redrawOwed = false;
  rememberSurfaces(shell);
  Object.assign(box, { width: 390, height: 844 });
  fitView(shell);
  assert.equal(shell.loop.redrawOwed, true);
  assert.deepEqual(
    input.commands.queue.map(({ type }) => type),
    [COMMAND.BELT],
  );
  const event = { button: 0, timeStamp: page.now() + 300 } as PointerEvent;
  assert.ok(swallowUnseenPress(shell, { x: 400, y: 200, event, record: {} as never }));
});
