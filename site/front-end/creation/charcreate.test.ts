import assert from "node:assert/strict";
import { test } from "node:test";
import { paint, picture } from "../../../sample/art/picture.ts";
import { sheet } from "../../../sample/writers/dc6.ts";
import { writeFontTable } from "../../../sample/writers/font-table.ts";
import { setWideBgEntry } from "../../drawing/widebg.ts";
import { isHeroName } from "../../engine/names.ts";
import type { Point } from "../../lib/scene.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { createCharacterCreate, type NewCharacter } from "./charcreate.ts";
import { createCharacterNameRenderer } from "./charcreate-name.ts";
import { CREATE_ASSETS } from "./classes.ts";
import { descriptionLines } from "./creation-painter.ts";

const frames = (count: number, width: number, height: number) =>
  sheet(Array.from({ length: count }, () => paint(picture(width, height), () => 1)));

/** Plain art: every hero animation has 16 frames of 40 × 100 pixels. */
function read(path: string): Uint8Array {
  if (path.endsWith("pal.dat")) return new Uint8Array(768);
  if (path.endsWith(".pl2")) return new Uint8Array(443_175);
  if (path.endsWith(".tbl")) return writeFontTable(10, 8, []);
  if (path.includes("clickbox")) return frames(2, 15, 16);
  return /(NU\d|FW|BW)\.DC6$/.test(path) ? frames(16, 40, 100) : frames(2, 128, 35);
}

const SIZE = [800, 600] as const;
const NOWHERE: Point = [5, 5];

function openScreen(realm = false, readFile = read, nameOk?: (name: string) => boolean) {
  const [created, events]: [NewCharacter[], string[]] = [[], []];
  const screen = createCharacterCreate({
    read: readFile,
    documentObject: canvasDocument,
    ...(realm && { realm }),
    ...(nameOk && { nameOk }),
    onCreate: (character) => created.push(character),
    onCancel: () => events.push("exit"),
    onSound: ({ key, trigger }) => events.push(`${key} ${trigger}`),
  });
  const drag = (from: Point | undefined, to = from) => {
    const token = screen.press(...from!, ...SIZE);
    if (token !== null) screen.release(token, ...to!, ...SIZE);
  };
  const type = (text: string) => [...text].map((key) => screen.typeKey("Key", key));
  return { screen, created, events, drag, type, at: screen.targets(...SIZE) };
}

test("a hero walks forward once released over, and no other is chosen until he stands", () => {
  const { screen, events, drag, at } = openScreen();
  screen.tick = 100;
  drag(at.classes.sorceress, NOWHERE);
  assert.deepEqual(events, []);
  drag(at.classes.sorceress);
  screen.tick = 138;
  drag(at.classes.druid);
  assert.deepEqual(events, ["sorceress select"]);

  screen.tick = 139;
  drag(at.classes.sorceress);
  drag(at.classes.druid);
  assert.deepEqual(events.slice(1), ["sorceress deselect", "druid select"]);
  screen.hover(...at.classes.amazon!, ...SIZE);
  const stancesAt = (tick: number) => {
    screen.tick = tick;
    const [amazon, , , , , sorceress, druid] = screen.evidence.stances;
    return [amazon, sorceress, druid];
  };
  // The sorceress walks back for 30 ticks, which are 72 updates; only then does the hover take effect.
  assert.deepEqual(stancesAt(139 + 71), ["Idle", "Retreating", "Selected"]);
  assert.deepEqual(stancesAt(139 + 72), ["IdleSelected", "Idle", "Selected"]);
});

test("a hero whose file can't be read is missing, and costs the frames nothing", () => {
  let reads = 0;
  const { screen, events, drag, at } = openScreen(false, (path) => {
    if (!/barbarian/i.test(path)) return read(path);
    reads++;
    throw new Error("damaged");
  });
  for (const _ of [1, 2, 3]) screen.draw(contextOf(testCanvas(...SIZE)), ...SIZE);
  assert.equal(reads, 1);
  drag(at.classes.sorceress);
  assert.deepEqual(events, ["sorceress select"]);
});

test("the name takes fifteen of the game's characters, and OK hands it over trimmed with the boxes", () => {
  const { screen, created, drag, type, at } = openScreen(true);
  assert.deepEqual(type(" A\u20ac\x7f\xff"), [true, true, false, false, false]);
  drag(at.ok);
  drag(at.classes.paladin);
  screen.typeKey("Enter", "Enter");
  assert.deepEqual(created, []);

  assert.equal(type("élfric-the-Bold").filter(Boolean).length, 13);
  screen.typeKey("Backspace", "Backspace");
  drag(at.checkboxes.ladder, at.checkboxes.expansion);
  drag(at.ok, NOWHERE);
  const checkboxes = { expansion: true, hardcore: false, ladder: false };
  assert.deepEqual(created, [{ playerClass: 3, key: "paladin", name: "Aélfric-the-B", checkboxes }]);
});

test("what could never be part of a name isn't typed", () => {
  const { screen, type } = openScreen(false, read, isHeroName);
  type("-K\u00e9a- 2_ra-a");
  assert.equal(screen.evidence.name, "Ka-raa");
  type("bcdefghi-");
  assert.equal(screen.evidence.name, "Ka-raabcdefghi", "a mark must not be the last of fifteen");
});

test("Hardcore must be confirmed, and a declined confirmation or a notice starts the screen over", () => {
  const { screen, created, events, drag, type, at } = openScreen();
  const askForHardcore = () => {
    drag(at.classes.amazon);
    type("Ira");
    drag(at.checkboxes.hardcore);
    drag(at.ok);
  };
  const fresh = screen.evidence;
  askForHardcore();
  type("x");
  drag(at.exit);
  assert.deepEqual([screen.evidence.name, screen.popup, events.includes("exit")], ["Ira", { kind: "confirm" }, false]);
  drag([330, 322]);
  assert.deepEqual(screen.evidence, fresh);

  askForHardcore();
  drag([470, 322], [330, 322]);
  assert.equal(created.length, 0);
  screen.typeKey("Enter", "Enter");
  assert.equal(created[0]?.checkboxes.hardcore, true);

  screen.showNotice("taken");
  screen.typeKey("Enter", "Enter");
  assert.deepEqual([screen.evidence, created.length], [fresh, 1]);

  screen.showNotice("taken");
  drag(Object.values(screen.targets(...SIZE).popup!)[0]);
  assert.equal(screen.popup, null, "the point reported for a pad is on the popup's button");

  const showsNameBox = () => {
    screen.draw(contextOf(testCanvas(...SIZE)), ...SIZE);
    return screen.evidence.drawn.cels.some(({ path }) => path.endsWith("textbox"));
  };
  assert.equal(showsNameBox(), false);
  type("Bo");
  assert.ok(showsNameBox(), "nobody types unseen");
});

test("a popup darkens a wide painting beside the scene as much as inside it", () => {
  Object.assign(globalThis, { document: canvasDocument });
  const [w, h] = [1200, 600];
  const [painting, out] = [testCanvas(w, h), testCanvas(w, h)];
  Object.assign(contextOf(painting), { fillStyle: "#c8c8c8" }).fillRect(0, 0, w, h);
  setWideBgEntry(CREATE_ASSETS.background, { img: painting, w, h, s: 1, ox: 200, oy: 0 });
  const { screen } = openScreen();
  /** Beside the scene and inside it, to the nearest ten. */
  const brightness = () => {
    screen.draw(contextOf(out), w, h);
    return [10, 210].map((x) => 10 * Math.round(pixelAt(out, x, 10)[0]! / 10));
  };
  assert.deepEqual(brightness(), [200, 200]);
  screen.showNotice("taken");
  assert.deepEqual(brightness(), [100, 100]);
});

test("a description fills three lines of 37 characters and cuts no word", () => {
  const [long, word] = ["x".repeat(40), "y".repeat(18)];
  assert.deepEqual(descriptionLines(`${word}  ${word} z`), [`${word} ${word}`, "z", ""]);
  assert.deepEqual(descriptionLines(`a ${long} b ${long}`), ["a", long, "b"]);
});

test("the evidence shows OK dimmed until the name will do, as the frame drew it", () => {
  const { screen, drag, type, at } = openScreen();
  drag(at.classes.amazon);
  const modes = () => {
    assert.deepEqual(screen.draw(contextOf(testCanvas(...SIZE)), ...SIZE), { chosen: "amazon", hovered: null });
    const { buttons, drawn } = screen.evidence;
    return [buttons.ok.mode, drawn.cels.findLast(({ path }) => path.endsWith("buttonblank"))?.mode];
  };
  assert.deepEqual(modes(), [1, 1]);
  type("Ira");
  assert.deepEqual(modes(), [5, 5]);
});

test("of a name that is wider than its box, the end is shown with room for the caret", () => {
  const drawn: string[] = [];
  const font = {
    measure: (text: string) => 10 * text.length,
    drawAnchored: (_ctx: unknown, text: string) => drawn.push(text),
  };
  const drawName = createCharacterNameRenderer({ font: () => font } as never, {
    x: 319,
    y: 494,
    width: 54,
    height: 26,
  });
  for (const name of ["Ulf", "Ulfhild"]) drawName(name, 0);
  assert.deepEqual(drawn, ["Ulf_", "ild_"]);
});
