import assert from "node:assert/strict";
import { test } from "node:test";
import type { Point } from "../../lib/scene.ts";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { readPlainArt } from "../testing/plain-art.ts";
import { createGameMenu } from "./game-menu.ts";
import { knobX, nativeAudioSliderValue, optionsPageRowAt } from "./options-rows.ts";

const SIZE = [1600, 1200] as const;

function openMenu() {
  const calls: unknown[] = [];
  const menu = createGameMenu({
    read: readPlainArt,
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
  /** Presses and releases as the shell does. */
  function drag(from: string | Point, to = from, pointerId = 1): void {
    const [start, end] = [at(from), at(to)];
    if (!menu.pointerDown(...start, ...SIZE, 1, 0)) menu.click(...start, ...SIZE);
    menu.pointerUp(...end, ...SIZE, pointerId, 0);
  }
  return { menu, calls, drag, at };
}

test("a row acts only when the pointer that pressed it is released over it", () => {
  const { menu, calls, drag, at } = openMenu();
  drag("SAVE AND EXIT GAME", "RETURN TO GAME");
  drag("SAVE AND EXIT GAME", "SAVE AND EXIT GAME", 2);
  menu.hover(...at("OPTIONS"), ...SIZE);
  assert.deepEqual([calls, menu.evidence.selected], [[], "SAVE AND EXIT GAME"]);
  drag("SAVE AND EXIT GAME");
  assert.deepEqual(calls, ["SAVE AND EXIT GAME"]);
});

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

test("the sound and video pages report each change, and dimmed rows none", () => {
  const { menu, calls, drag } = openMenu();
  for (const label of ["OPTIONS", "SOUND OPTIONS", "3dbias", "eax", "npcspeech", "npcspeech", "npcspeech"]) drag(label);
  drag([2 * 478, 2 * 159], "previous");
  for (const label of ["previous", "VIDEO OPTIONS", "resolution", "gamma", "resolution"]) drag(label);
  const speech = [1, 0, 2].map((mode) => ["speech", mode]);
  assert.deepEqual(calls, [...speech, ["sound", 0.5], ["resolution", 0], ["resolution", 1]]);
  menu.back();
  assert.deepEqual([menu.open, menu.page, menu.subpage], [true, "main", null]);
});

test("the volume sliders' steps and the rows' bands", () => {
  assert.deepEqual([358, 359, 477, 478, 610, 611, 800].map(nativeAudioSliderValue), [0, 0.05, 0.45, 0.5, 0.95, 1, 1]);
  assert.deepEqual([0, 0.15, 0.5, 1].map(knobX), [339, 379, 472, 605]);
  assert.deepEqual(
    [147.9, 148, 192.9, 193, 462, 463].map((y) => optionsPageRowAt("sound", 0, y)),
    [-1, 0, 0, 1, 6, -1],
  );
});
