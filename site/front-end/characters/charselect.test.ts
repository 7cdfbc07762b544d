/** Character selection on the sample game's art. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithSampleGame } from "../../../engine/testing/engine.ts";
import { createMpqAssetReader } from "../../files/mpq-assets.ts";
import { noteUnreachableFile } from "../../lib/memo.ts";
import type { Point } from "../../lib/scene.ts";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { until } from "../../lib/testing/until.ts";
import type { CharacterCard } from "./character-card.ts";
import { type CharacterSelectOptions, createCharacterSelect } from "./charselect.ts";
import { tnFrame } from "./charselect-anim.ts";
import { createCharacterSelectCardInput } from "./charselect-card-input.ts";
import { layoutLines, wrapPixels } from "./delete-dialog-layout.ts";
import { cardLines } from "./select-painter.ts";
import { createCharacterEntryReader } from "./title-single-player-route.ts";

const { engine, module } = await engineWithSampleGame();
const read = createMpqAssetReader(module);
const [W, H] = [1786, 1390];

const card = (name: string, more: Partial<CharacterCard> = {}): CharacterCard => ({
  name,
  playerClass: 0,
  level: 1,
  expansion: true,
  hardcore: false,
  dead: false,
  ...more,
});

function open(characters: readonly CharacterCard[], options: Partial<CharacterSelectOptions> = {}) {
  const calls: string[] = [];
  const screen = createCharacterSelect({
    read,
    documentObject: canvasDocument,
    characters,
    onPlay: (name) => calls.push(`play ${name}`),
    onPlayRefused: ({ name, stringId }) => calls.push(`refused ${name} ${stringId}`),
    onCreate: () => calls.push("create"),
    onCancel: () => calls.push("exit"),
    onConvert: (name) => calls.push(`convert ${name}`),
    async onDelete(name) {
      calls.push(`delete ${name}`);
      return { status: "delete-failed", error: "refused" };
    },
    realm: () => false,
    string: () => "",
    cardAt: (x, y) => engine.call("q9_launch_card_at", x, y, 1),
    componentToken: (byte) => engine.text("q9_component_token", byte),
    pressedAt: () => 0,
    ...options,
  });
  function pointOf(name: string): Point {
    const { characters, rows: _, ...buttons } = screen.targets(W, H);
    const points: Record<string, Point | undefined> = { ...characters, ...buttons };
    return points[name] ?? assert.fail(`no target ${name}`);
  }
  function click(name: string, releaseOver = name) {
    const token = screen.press(...pointOf(name), W, H);
    return token === null ? null : screen.release(token, ...pointOf(releaseOver), W, H);
  }
  return { screen, calls, click };
}

const BUTTONS = ["OK", "CONVERT TO EXPANSION", "CREATE NEW CHARACTER", "EXIT"];

test("what the buttons do for each kind of card", () => {
  const dead = card("A", { hardcore: true, dead: true, expansion: false });
  const cases = [
    [[], false, "create,exit"],
    [[card("A")], false, "play A,create,exit"],
    [[dead], false, "refused A 5304,convert A,create,exit"],
    [[dead], true, "play A,create,exit"],
  ] as const;
  for (const [characters, realm, expected] of cases) {
    const { calls, click } = open(characters, { realm: () => realm });
    click("OK", "EXIT");
    for (const button of BUTTONS) click(button);
    assert.equal(calls.join(), expected);
    assert.equal(click("DELETE CHARACTER"), characters.length ? "delete-arm" : null);
  }
});

test("a card says that its hardcore hero is dead", () => {
  const lastLine = (more: Partial<CharacterCard>) =>
    cardLines(card("A", { expansion: true, ...more }), () => "").at(-1)!.text;
  assert.equal(lastLine({ hardcore: true, dead: true }), "HARDCORE, DEAD");
  assert.equal(lastLine({ hardcore: true }), "EXPANSION CHARACTER");
  // Others stand up again.
  assert.equal(lastLine({ dead: true }), "EXPANSION CHARACTER");
});

test("eight cards are shown, each selected by a press; the selection follows its hero into a new listing", () => {
  const names = [..."ABCDEFGHIJ"];
  const { screen, click } = open(names.map((name) => card(name)));
  assert.deepEqual(Object.keys(screen.targets(W, H).characters), names.slice(0, 8));
  for (let index = 1; index < 8; index++) {
    click(names[index]!);
    assert.equal(screen.evidence.selected, index);
  }
  const listings = [
    ["HABC", 0],
    ["ABCH", 3],
    ["ABC", 2],
  ] as const;
  for (const [listing, selected] of listings) {
    screen.setCharacters([...listing].map((name) => card(name)));
    assert.equal(screen.evidence.selected, selected);
  }
});

test("a second press on the selected card within half a second plays it", () => {
  let now = 0;
  const input = createCharacterSelectCardInput(() => now);
  const presses = [
    [0, true],
    [100, false],
    [599, true],
    [600, true],
    [700, true],
  ] as const;
  const played = presses.map(([time, wasSelected]) => {
    now = time;
    return input.press(wasSelected);
  });
  assert.deepEqual(played, [false, false, true, false, true]);
});

test("two presses on a card are no double click when something else was pressed in between", () => {
  const { calls, click } = open([card("Ama")]);
  for (const name of ["Ama", "DELETE CHARACTER", "DELETE_NO", "Ama"]) click(name);
  assert.deepEqual(calls, []);
  click("Ama");
  assert.deepEqual(calls, ["play Ama"]);
});

test("the delete question is modal until the deletion is over, also when that fails", async () => {
  const { screen, calls, click } = open([card("A"), card("B")]);
  click("DELETE CHARACTER");
  assert.deepEqual([click("OK"), click("DELETE_YES", "DELETE_NO"), screen.key("Enter")], [null, null, null]);
  assert.equal(click("DELETE_YES"), "delete-confirm");
  assert.deepEqual([click("DELETE_YES"), screen.key("Escape")], [null, null], "the deletion is running");
  screen.setCharacters([card("Imported"), card("A"), card("B")]);
  assert.equal(screen.key("Escape"), null, "also under new cards");
  await until("the question closes", () => screen.evidence.confirm === null);
  assert.equal(screen.key("Escape"), "exit");
  assert.deepEqual(calls, ["delete A", "exit"]);
});

test("the delete question names its hero, and stays up while the listing has him", () => {
  const { screen, click } = open([card("A"), card("B")]);
  click("B");
  click("DELETE CHARACTER");
  screen.setCharacters([card("B", { expansion: true }), card("A")]);
  assert.deepEqual(
    screen.evidence.confirm?.lines.map(({ text }) => text),
    ["B", "Delete this character?"],
  );
  screen.setCharacters([card("A")]);
  assert.equal(screen.evidence.confirm, null);
});

test("a question that fills its box is shown to its end, without the hero's name", () => {
  const rows = [..."12345"].map((digit) => digit.repeat(20));
  const { screen, click } = open([card("A")], { string: (index) => (index === 5163 ? rows.join(" ") : "") });
  click("DELETE CHARACTER");
  assert.deepEqual(
    screen.evidence.confirm?.lines.map(({ text }) => text),
    rows,
  );
});

test("without the realm's connection a notice replaces the deletion", () => {
  const { screen, calls, click } = open([card("Ghost")], { realm: () => true, connected: () => false });
  click("DELETE CHARACTER");
  const yes = screen.targets(W, H).DELETE_YES!;
  screen.release(screen.press(...yes, W, H)!, ...yes, W, H);
  assert.equal(screen.evidence.confirm?.state, "notice");
  screen.draw(contextOf(testCanvas(800, 600)), 800, 600);
  assert.match(screen.evidence.confirm?.blits.cels[0]?.path ?? "", /popupok$/);
  assert.deepEqual([screen.key("Enter"), screen.key("Enter")], ["delete-notice-ok", "play"]);
  assert.deepEqual(calls, ["play Ghost"]);
});

test("a portrait wears its items, and a missing file costs only its own layer", () => {
  const dressed = (helm: number) => card("A", { playerClass: 3, appearance: [helm, 1, 0, 0, 0, 4, 0, 10] });
  const { screen } = open([dressed(9), dressed(3)]);
  const files = screen.evidence.portraits.map(({ layers }) => layers.map(({ path }) => path.split("\\").at(-1)).sort());
  assert.deepEqual(files[0], ["PAHDcapTNHTH.DCC", "PARHaxeTN1HS.DCC", "PASHshdTNHTH.DCC", "PATRlitTNHTH.DCC"]);
  assert.deepEqual(files[1], files[0]!.slice(1));
  assert.match(screen.evidence.portraitErrors.join(), /^A: .*PAHDhvyTNHTH/);
  const { appearance, base, required, drawn, error } = screen.evidence.portraits[1]!.trace.find(
    (layer) => layer.component === 0,
  )!;
  assert.deepEqual([appearance, base, required, drawn, error !== ""], [3, "hvy", true, false, true]);
  assert.equal(screen.draw(contextOf(testCanvas(800, 600)), 800, 600).characters, 2);
});

test("a portrait whose files were out of reach is made again after a few seconds", (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  let isCut = true;
  const readFar = (path: string) => {
    if (!isCut || !path.endsWith(".COF")) return read(path);
    noteUnreachableFile();
    throw new Error("no network");
  };
  const { screen } = open([card("A")], { read: Object.assign(readFar, { sliced: read.sliced }) });
  const layers = () => screen.evidence.portraits[0]!.layers.length;
  assert.equal(layers(), 0);
  isCut = false;
  now = 5000;
  assert.ok(layers() > 0);
});

test("a portrait's loop never shows its last frame", () => {
  const loop = (speed: number) => Array.from({ length: 16 }, (_, draws) => tnFrame(draws, speed, 8)).join("");
  assert.deepEqual([256, 128, 0].map(loop), ["0123456012345601", "0011223344556600", "0".repeat(16)]);
});

test("the question breaks at spaces, else inside a word, and is cut to its box", () => {
  const wrap = (text: string, avail: number) => wrapPixels(text, ({ length }) => length * 10, avail).join("|");
  assert.deepEqual([wrap("ab cd efghijk", 60), wrap("abc", 10)], ["ab cd|efghi|jk", "a|b|c"]);
  assert.equal(layoutLines("word ".repeat(60), ({ length }) => length * 10, 12).length, 6);
});

test("only the newest read of the saved characters is applied, and only on the screen that asked", async () => {
  const reader = createCharacterEntryReader();
  const errors: string[] = [];
  const request = (screenVisit = new AbortController().signal) =>
    reader.read({
      load: () => Promise.reject("unreadable"),
      screenVisit,
      describeError: String,
      apply: (_, error) => errors.push(error),
    });
  assert.deepEqual(await Promise.all([request(), request()]), [false, true]);
  assert.equal(await request(AbortSignal.abort()), false);
  const cancelled = request();
  reader.cancel();
  assert.equal(await cancelled, false);
  assert.deepEqual(errors, ["unreadable"]);
});
