import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { readPlainArt } from "../testing/plain-art.ts";
import { createConfigureControls } from "./configure-controls.ts";
import { defaultControlBindings } from "./control-bindings.ts";

const SIZE = [800, 600] as const;
const AT = {
  firstKey: [310, 122],
  help: [310, 230],
  down: [683, 367],
  cancel: [171, 421],
  reset: [374, 421],
  accept: [583, 421],
} as const;

function openPanel() {
  const world = { now: 1000, bindings: defaultControlBindings() };
  const panel = createConfigureControls({
    read: readPlainArt,
    documentObject: canvasDocument,
    act: () => 1,
    now: () => world.now,
    bindings: () => world.bindings,
    onAccept: (bindings) => Object.assign(world, { bindings }),
  });
  panel.openPanel();
  const click = (name: keyof typeof AT) => {
    const [x, y] = AT[name];
    panel.click(x, y, ...SIZE);
  };
  return { panel, world, click };
}

test("a key is taken from its old function, and counts only after Accept", () => {
  const { panel, world, click } = openPanel();
  const rebind = () => {
    click("firstKey");
    for (const code of ["Minus", "KeyI", "KeyK"]) panel.key(code);
  };
  rebind();
  click("cancel");
  assert.deepEqual([panel.open, world.bindings], [false, defaultControlBindings()]);

  panel.openPanel();
  rebind();
  click("accept");
  assert.deepEqual(world.bindings.slice(0, 2), [
    ["I", "C"],
    [null, "B"],
  ]);
});

test("a script can scroll, rebind and accept by clicks alone", () => {
  const { panel, click } = openPanel();
  for (const control of ["down", "firstKey"] as const) click(control);
  assert.deepEqual(panel.evidence.armed, { slot: 1, cell: 0 });
  assert.deepEqual(["Minus", "KeyK"].map(panel.key), [false, true]);
  assert.deepEqual([panel.evidence.armed, panel.actionFor("KeyK")], [null, null]);
  click("accept");
  assert.deepEqual([panel.open, panel.bindings[1]], [false, ["K", "B"]]);
  assert.deepEqual([panel.actionFor("KeyK"), panel.isBound("Inventory Screen", "KeyK")], ["Inventory Screen", true]);
});

test("Escape skips an armed cell and the empty line after it; the next one closes the panel", () => {
  const { panel, click } = openPanel();
  click("help");
  panel.key("Escape");
  assert.deepEqual(panel.evidence.focus, { slot: 8, cell: 0 });
  panel.key("Escape");
  assert.equal(panel.open, false);
});

test("a held arrow scrolls a line a frame at most, pauses off the arrow and shuts out other pointers", () => {
  const { panel, world } = openPanel();
  const context = contextOf(testCanvas(...SIZE));
  const drawAfter = (ms: number) => {
    world.now += ms;
    panel.draw(context, ...SIZE);
    return panel.evidence.scrollIndex;
  };
  panel.pointerDown([...AT.down, ...SIZE], 1, 0);
  assert.deepEqual([0, 50, 1, 5000].map(drawAfter), [1, 1, 2, 3]);
  assert.equal(panel.pointerDown([...AT.cancel, ...SIZE], 2, 0), null);
  panel.pointerMove([...AT.cancel, ...SIZE], 1, 1);
  assert.equal(drawAfter(100), 3);
  panel.pointerMove([...AT.down, ...SIZE], 1, 1);
  assert.equal(drawAfter(100), 4);
  panel.pointerMove([...AT.down, ...SIZE], 1, 0);
  assert.equal(drawAfter(100), 4);
});
