import assert from "node:assert/strict";
import { test } from "node:test";
import { WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import { clientView } from "../state/client-view.ts";
import type { Shell } from "../state/shell.ts";
import { playing } from "../testing/fake-shell.ts";
import { applyUiUpdate, openWaypointMenu } from "./server-windows.ts";
import { isOpen, isShown, type SidePanelName } from "./side-panels.ts";
import {
  toggleCharacter,
  toggleHireling,
  toggleInventory,
  toggleMessage,
  toggleQuest,
  toggleSkills,
} from "./toggles.ts";

const OPENERS: Partial<Record<SidePanelName, (shell: Shell) => unknown>> = {
  character: toggleCharacter,
  hireling: toggleHireling,
  quest: toggleQuest,
  inventory: toggleInventory,
  skills: toggleSkills,
  messageLog: toggleMessage,
  stash: (shell) => applyUiUpdate(shell, 16),
  cube: (shell) => applyUiUpdate(shell, 21),
  waypoint: (shell) => openWaypointMenu(shell, 1, 1),
};
const NAMES = Object.keys(OPENERS) as SidePanelName[];
const HALVES: readonly (readonly SidePanelName[])[] = [
  ["messageLog", "character", "hireling", "quest", "waypoint", "cube", "stash"],
  ["messageLog", "skills", "inventory"],
];

function game({ answers = 1 } = {}) {
  const { shell } = playing({ q9_session_quest_record: () => 0n });
  const sent: number[] = [];
  clientView(shell).commands.button = (button) => {
    sent.push(button);
    return answers;
  };
  const shown = () => NAMES.filter((name) => isShown(shell, name));
  return { shell, sent, shown };
}

test("whatever opens is the only panel on its half, in every order", () => {
  for (const first of NAMES) {
    for (const second of NAMES.filter((name) => name !== first)) {
      const { shell, shown } = game();
      OPENERS[first]!(shell);
      if (!isOpen(shell, second)) OPENERS[second]!(shell);
      assert.ok(isShown(shell, second), `${second} after ${first}`);
      for (const half of HALVES) {
        const there = shown().filter((name) => half.includes(name));
        assert.ok(there.length <= 1, `${second} after ${first}: ${there}`);
      }
      // An item window without the inventory is of no use.
      if (isOpen(shell, "stash") || isOpen(shell, "cube"))
        assert.ok(isOpen(shell, "inventory"), `${second} after ${first}`);
    }
  }
});

test("the game hears of each window that another panel closes, and the stash waits under the cube", () => {
  const { shell, sent, shown } = game();
  OPENERS.stash!(shell);
  OPENERS.cube!(shell);
  assert.deepEqual([shown(), sent], [["inventory", "cube"], []]);
  toggleSkills(shell);
  assert.deepEqual([shown(), sent], [["skills"], [WINDOW_BUTTON.closeCube, WINDOW_BUTTON.closeStash]]);
});

test("a window that the game could not be told of lies under the new panel until that closes", () => {
  const { shell, shown } = game({ answers: 0 });
  OPENERS.stash!(shell);
  toggleCharacter(shell);
  assert.deepEqual(shown(), ["character", "inventory"]);
  toggleCharacter(shell);
  assert.deepEqual(shown(), ["inventory", "stash"]);
});
