import assert from "node:assert/strict";
import { test } from "node:test";
import { WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import { applyUiUpdate } from "../panels/server-windows.ts";
import { dismissPanels } from "../panels/side-panels.ts";
import { clientView } from "../state/client-view.ts";
import type { KeyPress } from "../state/owners.ts";
import { playing } from "../testing/fake-shell.ts";
import { goldDialogKey } from "./gold-dialog.ts";

function withdrawing({ connected = true } = {}) {
  const { shell } = playing();
  const sent: number[][] = [];
  clientView(shell).commands.button = (...request) => (connected ? Math.sign(sent.push(request)) : 0);
  applyUiUpdate(shell, 16);
  shell.items.stashGoldDialog = { mode: "withdraw", available: 500, amount: 0 };
  const type = (...keys: string[]) => keys.map((key) => goldDialogKey(shell, { code: key, typed: key } as KeyPress));
  return { shell, sent, type };
}

test("the amount never exceeds what there is, other keys do nothing, and Enter sends it once", () => {
  const { sent, type } = withdrawing();
  assert.deepEqual(type("9", "9", "9", "i", "Backspace", "Enter", "Enter").slice(3), ["ended", "used", "used", "free"]);
  assert.deepEqual(sent, [[WINDOW_BUTTON.withdrawGold, 50]]);
});

test("a typed figure takes the place of the suggested one", () => {
  const { shell, sent, type } = withdrawing();
  shell.items.stashGoldDialog = { mode: "deposit", available: 500, amount: 500, isSuggested: true };
  type("2", "0", "Enter");
  assert.deepEqual(sent, [[WINDOW_BUTTON.depositGold, 20]]);
});

test("when the game closes the stash, its dialog goes with it and the cube stays with its inventory", () => {
  const { shell, sent, type } = withdrawing();
  type("7");
  for (const code of [21, 18, 17]) applyUiUpdate(shell, code);
  type("Enter");
  assert.deepEqual([[...shell.panels.open].sort(), sent], [["cube", "inventory"], []]);
});

test("the stash and the cube close only when the game could be told", () => {
  for (const connected of [false, true]) {
    const { shell } = withdrawing({ connected });
    applyUiUpdate(shell, 21);
    assert.equal(dismissPanels(shell, ["cube", "stash"]), connected);
    assert.deepEqual(
      [shell.panels.open.size, shell.items.stashGoldDialog !== null],
      connected ? [0, false] : [3, true],
    );
  }
});
