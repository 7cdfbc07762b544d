import assert from "node:assert/strict";
import { test } from "node:test";
import { playing } from "../testing/fake-shell.ts";
import { persistCurrentCharacter } from "./persist.ts";

test("an automap that can't be stored is reported, and the character's save stands", async () => {
  const { shell } = playing({ q9_session_save_q9s: () => 1, q9_session_save_ma0: () => 1 });
  const header = { name: "Wren" };
  const saveStore = { put: async () => header, putAux: () => Promise.reject(new Error("store full")) };
  Object.assign(shell.saves, { saveStore, lastSaveError: "an earlier failure" });
  shell.chrome.automapOverlay = { savedCells: () => [{ layer: 0, frame: 0, x: 0, y: 0, wall: 0 }] } as never;

  assert.equal(await persistCurrentCharacter(shell), header);
  assert.deepEqual([shell.saves.savesWritten, shell.saves.lastSaveError], [1, "Error: store full"]);
});
