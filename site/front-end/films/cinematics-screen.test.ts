import assert from "node:assert/strict";
import { test } from "node:test";
import { paint, picture } from "../../../sample/art/picture.ts";
import { sheet } from "../../../sample/writers/dc6.ts";
import { writeFontTable } from "../../../sample/writers/font-table.ts";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { settled } from "../../lib/testing/until.ts";
import { createCinematicsScreen } from "./cinematics-screen.ts";

const frames = (count: number, width: number) =>
  sheet(Array.from({ length: count }, () => paint(picture(width, 35), () => 1)));

/** Plain art, and no film that can be opened. */
function read(path: string): Uint8Array {
  if (path.endsWith(".bik")) throw new Error(`no ${path}`);
  if (path.endsWith("pal.dat")) return new Uint8Array(768);
  if (path.endsWith(".pl2")) return new Uint8Array(443_175);
  if (path.endsWith(".tbl")) return writeFontTable(10, 8, []);
  return path.includes("WideButton") ? frames(4, 136) : frames(2, 128);
}

const [W, H] = [800, 600];

function openScreen() {
  let exits = 0;
  const screen = createCinematicsScreen({
    read,
    documentObject: canvasDocument,
    volume: 1,
    string: () => "",
    onExit: () => exits++,
  });
  return { screen, exits: () => exits };
}

test("only the row with a label and CANCEL can be pressed, and act where they were pressed", () => {
  const { screen, exits } = openScreen();
  const { row0, cancel, ...others } = screen.targets(W, H);
  assert.deepEqual([row0, cancel, others], [[398, 165], [398, 472], {}]);
  assert.equal(screen.press(398, 208, W, H), null);
  assert.equal(screen.press(398, 165, W, H), "row0");
  assert.equal(screen.release("row0", 398, 472, W, H), false);
  assert.deepEqual([screen.playing, exits()], [false, 0]);
  // The scene is twice as large here.
  assert.equal(screen.press(796, 944, 2 * W, 2 * H), "cancel");
  assert.equal(screen.release("cancel", 796, 944, 2 * W, 2 * H), true);
  assert.equal(exits(), 1);
});

test("during a film from the menu a click anywhere, or Escape, leads back to the menu", () => {
  const { screen, exits } = openScreen();
  for (const leave of [() => screen.release(screen.press(1, 1, W, H) ?? "", 9, 9, W, H), () => screen.escape()]) {
    screen.release(screen.press(398, 165, W, H) ?? "", 398, 165, W, H);
    assert.equal(screen.playing, true);
    leave();
    assert.deepEqual([screen.playing, exits()], [false, 0]);
  }
  screen.escape();
  assert.equal(exits(), 1);
});

test("a game's film leaves the screen once, also when it can't be had", async () => {
  const { screen, exits } = openScreen();
  assert.equal(screen.playIndex(7), false);
  assert.equal(screen.playIndex(2), true);
  screen.escape();
  assert.equal(exits(), 1);

  screen.playIndex(2);
  screen.step();
  assert.equal(exits(), 1);
  await settled();
  screen.step();
  screen.step();
  assert.equal(exits(), 2);
  assert.match(screen.evidence.error, /Act03start640x292\.bik: Error: no data/);
});
