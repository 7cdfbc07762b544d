import assert from "node:assert/strict";
import { test } from "node:test";
import { until } from "../../lib/testing/until.ts";
import { newHero } from "../state/slices/game-state.ts";
import { playing } from "../testing/fake-shell.ts";
import { loadSavedAutomap } from "./automap-file.ts";
import { askBeforeClosing, listenToUnload } from "./closing-tab.ts";
import { saveAndExitGame } from "./leave-game.ts";
import { keepHero, persistCurrentCharacter } from "./write-character.ts";

test("an automap that can't be stored is reported, and the character's save stands", async () => {
  const { shell } = playing({ q9_session_save_q9s: () => 1, q9_session_save_ma0: () => 1 });
  const header = { name: "Wren" };
  const saveStore = { put: async () => header, putAux: () => Promise.reject(new Error("store full")) };
  Object.assign(shell.saves, { saveStore, lastSaveError: "an earlier failure" });
  shell.automap.saved = new Map();
  shell.chrome.automapOverlay = { savedCells: () => [{ layer: 0, frame: 0, x: 0, y: 0, wall: 0 }] } as never;

  assert.equal(await persistCurrentCharacter(shell), header);
  assert.deepEqual([shell.saves.savesWritten, shell.saves.lastSaveError], [1, "Error: store full"]);
});

test("an explored map whose read failed at the game's start is read before a save replaces it", async (t) => {
  // This engine's file has a byte for each cell.
  const { shell } = playing({ q9_session_save_q9s: () => 1, q9_session_save_ma0: (_, count) => count });
  shell.game.hero = newHero("Wren", 0);
  const cell = { layer: 0, frame: 0, x: 0, y: 0, wall: 0 };
  const cells = [cell];
  shell.chrome.automapOverlay = { savedCells: () => cells, setSaved: () => cells.push(cell) } as never;
  const read = t.mock.fn(async () => new Uint8Array(0));
  for (const call of [0, 1]) read.mock.mockImplementationOnce(() => Promise.reject(new Error("no read")), call);
  const files: number[] = [];
  const saveStore = {
    put: async () => ({ name: "Wren" }),
    getAux: read,
    putAux: async (_: string, bytes: Uint8Array) => files.push(bytes.length),
  };
  Object.assign(shell.saves, { saveStore });

  await loadSavedAutomap(shell);
  await persistCurrentCharacter(shell);
  assert.deepEqual([files, shell.saves.lastSaveError], [[], "Error: no read"]);
  for (const _ of [1, 2]) await persistCurrentCharacter(shell);
  assert.deepEqual([files, shell.saves.lastSaveError, read.mock.callCount()], [[2, 2], "", 3]);
});

/** A game with a character to save, whose store answers a write with `put`. */
function savingWith(put: () => Promise<unknown>) {
  const { shell, session } = playing({ q9_session_save_q9s: () => 1 });
  shell.game.hero = newHero("Wren", 0);
  Object.assign(shell.saves, { saveStore: { put, putDuringUnload() {} }, lastSaveError: "an earlier failure" });
  return { shell, session };
}

test("the game goes on when the store refuses the character at its exit", async () => {
  const { shell, session } = savingWith(() => Promise.reject(new Error("store full")));
  assert.equal(await saveAndExitGame(shell), false);
  assert.deepEqual([shell.game.session === session, shell.saves.lastSaveError], [true, "Error: store full"]);
});

test("a game that has ended by itself is left with its hero in the journal, or with the reason why not", async (t) => {
  const full = new DOMException("", "QuotaExceededError");
  const { shell } = savingWith(() => Promise.reject(full));
  const journal = t.mock.method(shell.saves.saveStore, "putDuringUnload");
  assert.equal(await keepHero(shell), "");
  assert.equal(journal.mock.callCount(), 1);
  journal.mock.mockImplementation(() => {
    throw full;
  });
  assert.match(await keepHero(shell), /^the disk is full/);
});

test("a page that lives on after beforeunload has saved, and keeps its game", async () => {
  const { shell, session } = savingWith(async () => ({ name: "Wren" }));
  Object.assign(globalThis, { window: new EventTarget() });
  listenToUnload(shell);
  window.dispatchEvent(new Event("beforeunload"));
  await until("the save is counted", () => shell.saves.savesWritten === 1);
  assert.deepEqual([shell.game.session === session, shell.saves.lastSaveError], [true, ""]);
});

test("the browser asks before Ctrl may have closed the game, and no longer after a click without it", () => {
  Object.assign(globalThis, { window: new EventTarget() });
  askBeforeClosing(playing().shell);
  const asks = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  const hear = (type: string, ctrlKey: boolean) => {
    window.dispatchEvent(Object.assign(new Event(type), { ctrlKey, altKey: false }));
    return asks();
  };
  assert.deepEqual([hear("keydown", true), hear("pointerdown", true), hear("pointerdown", false)], [true, true, false]);
});
