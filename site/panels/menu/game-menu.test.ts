import assert from "node:assert/strict";
import { test } from "node:test";
import { collectDraws, drawPath } from "../../drawing/drawlist.ts";
import { FileOnItsWay } from "../../lib/read-asset.ts";
import type { Point } from "../../lib/scene.ts";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { readPlainArt } from "../testing/plain-art.ts";
import { createGameMenu } from "./game-menu.ts";
import { knobX, nativeAudioSliderValue, optionsPageRowAt } from "./options-rows.ts";

const SIZE = [1600, 1200] as const;

function openMenu(read = readPlainArt) {
  const calls: unknown[] = [];
  const canvas = testCanvas(...SIZE);
  const menu = createGameMenu({
    read,
    documentObject: canvasDocument,
    act: () => 1,
    initialVolume: { sound: 1, music: 0.5 },
    initialNpcSpeech: 2,
    initialResolution: 1,
    onChoose: (label) => calls.push(label),
    onVolume: (key, value) => calls.push([key, value]),
    onNpcSpeech: (mode) => calls.push(["speech", mode]),
    onResolution: (index) => calls.push(["resolution", index]),
  });
  menu.toggle();
  const at = (label: string | Point) => (typeof label === "string" ? menu.targets(...SIZE)[label]! : label);
  const click = (label: string | Point) => menu.click(...at(label), ...SIZE);
  /** The pictures of the rows, without the title and the marks beside the selected row. */
  const drawnRows = () =>
    collectDraws(() => menu.draw(contextOf(canvas), ...SIZE)).cels.filter(
      ({ path, y }) => !path.includes("pentspin") && y > (menu.page === "automap" ? 137 : 114),
    );
  return { menu, calls, click, drawnRows };
}

test("the arrows wrap around past the title, and Escape walks back out", () => {
  const { menu } = openMenu();
  for (const code of ["ArrowDown", "Enter", "ArrowUp", "ArrowUp", "Enter", "ArrowDown"]) menu.key(code);
  assert.deepEqual([menu.page, menu.evidence.selected], ["automap", "AUTOMAP MODE"]);
  const pages = [1, 2, 3].map(() => {
    menu.back();
    return menu.open && menu.page;
  });
  assert.deepEqual(pages, ["options", "main", false]);
});

test("hiding the party hides its names and locks their row", () => {
  const { menu } = openMenu();
  const results = (["party", "names", "party"] as const).map(menu.toggleAutomapSetting);
  assert.deepEqual([results, menu.settings.party, menu.settings.names], [[true, false, true], "yes", "no"]);
});

test("without its pictures the menu is written in words, and still leads out of the game", () => {
  const written: string[] = [];
  const { menu, calls, click } = openMenu((path) => {
    if (/\\eng\\|pentspin/i.test(path)) throw new Error(`asset read failed: ${path}`);
    return readPlainArt(path);
  });
  const context = contextOf(testCanvas(...SIZE));
  context.fillText = (text) => void written.push(text);
  const wordsOf = (...labels: string[]) => {
    for (const label of labels) click(label);
    written.length = 0;
    menu.draw(context, ...SIZE);
    return new Set(written);
  };
  assert.ok(wordsOf("OPTIONS", "SOUND OPTIONS").has("NPCSPEECH: AUDIO AND TEXT"));
  menu.back();
  assert.ok(wordsOf("OPTIONS", "AUTOMAP OPTIONS", "AUTOMAP FADE").has("AUTOMAP FADE: ON"));
  click("PREVIOUS");
  assert.ok(wordsOf("PREVIOUS MENU").has("SAVE AND EXIT GAME"));
  click("SAVE AND EXIT GAME");
  menu.key("Enter");
  assert.deepEqual(calls, ["SAVE AND EXIT GAME", "SAVE AND EXIT GAME"]);
});

test("a page asks in one frame for all of its pictures that are on their way", () => {
  const asked = new Set<string>();
  let isLate = false;
  const late = openMenu((path) => {
    asked.add(drawPath(path));
    if (isLate) throw new FileOnItsWay(path);
    return readPlainArt(path);
  });
  late.click("OPTIONS");
  late.drawnRows();
  isLate = true;
  late.click("SOUND OPTIONS");
  late.drawnRows();
  const complete = openMenu();
  for (const label of ["OPTIONS", "SOUND OPTIONS"]) complete.click(label);
  assert.deepEqual(
    complete.drawnRows().filter(({ path }) => !asked.has(path)),
    [],
  );
});

test("the sound and video pages report each change, and dimmed rows none", () => {
  const { menu, calls, click } = openMenu();
  for (const label of ["OPTIONS", "SOUND OPTIONS", "3dbias", "eax", "npcspeech", "npcspeech", "npcspeech"])
    click(label);
  // The word, the bar's middle, and beyond its end.
  for (const x of [200, 478, 640]) click([2 * x, 2 * 159]);
  for (const label of ["previous", "VIDEO OPTIONS", "resolution", "gamma", "resolution", "resolution"]) click(label);
  const speech = [1, 0, 2].map((mode) => ["speech", mode]);
  const resolutions = [2, 0, 1].map((step) => ["resolution", step]);
  assert.deepEqual(calls, [...speech, ["sound", 0.5], ["sound", 1], ...resolutions]);
  menu.back();
  assert.deepEqual([menu.open, menu.page, menu.subpage], [true, "main", null]);
});

test("every part of a row's picture selects that row", () => {
  const pages = [
    [],
    ["OPTIONS"],
    ["OPTIONS", "AUTOMAP OPTIONS"],
    ["OPTIONS", "SOUND OPTIONS"],
    ["OPTIONS", "VIDEO OPTIONS"],
  ];
  for (const way of pages) {
    const { menu, click, drawnRows } = openMenu();
    for (const label of way) click(label);
    const { options, rows } = menu.evidence;
    const anchors = menu.subpage ? options.rows.map(({ y }) => y) : rows.map(({ y, height }) => y + height - 1);
    const selected = () =>
      menu.subpage
        ? options.rows.findIndex(({ key }) => key === menu.evidence.options.selected)
        : rows.findIndex(({ label }) => label === menu.evidence.selected);
    const drawn = drawnRows();
    assert.ok(drawn.length >= anchors.length);
    for (const { path, x, y, w = 0, h = 0 } of drawn) {
      for (const [px, py] of [
        [x + 1, y - 1],
        [x + w - 1, y - h + 2],
      ] as const) {
        menu.hover(2 * px, 2 * py, ...SIZE);
        assert.ok(Math.abs(anchors[selected()]! - y) <= 2, `${way.at(-1)}: ${path} selects ${selected()}`);
      }
    }
  }
});

test("a page of options reports its own rows, and where each slider turns a step or stays", () => {
  const { menu, calls, click } = openMenu();
  click("OPTIONS");
  click("SOUND OPTIONS");
  assert.equal(Object.keys(menu.targets(...SIZE)).join(" "), "sound music 3dsound eax 3dbias npcspeech previous");
  assert.deepEqual(Object.keys(menu.sliders(...SIZE)), ["sound", "music"]);
  for (const way of ["now", "more", "more", "now", "less"] as const) click(menu.sliders(...SIZE).music![way]);
  for (const way of ["more", "now", "less"] as const) click(menu.sliders(...SIZE).sound![way]);
  const music = [0.5, 0.55, 0.6, 0.6, 0.55].map((value) => ["music", value]);
  assert.deepEqual(calls, [...music, ["sound", 1], ["sound", 1], ["sound", 0.95]]);
});

test("the volume sliders' steps and the rows' bands", () => {
  assert.deepEqual([358, 359, 477, 478, 610, 611, 800].map(nativeAudioSliderValue), [0, 0.05, 0.45, 0.5, 0.95, 1, 1]);
  assert.deepEqual([0, 0.15, 0.5, 1].map(knobX), [339, 379, 472, 605]);
  assert.deepEqual(
    [123.9, 124, 168.9, 169, 438, 439].map((y) => optionsPageRowAt("sound", 0, y)),
    [-1, 0, 0, 1, 6, -1],
  );
});
