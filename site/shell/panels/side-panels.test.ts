import assert from "node:assert/strict";
import { test } from "node:test";
import { WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import { WINDOW_CODE } from "../../engine/packets/server-packets.ts";
import { GAME_PANEL, SESSION_EVENT } from "../../engine/records/joined-game.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { packets } from "../../joined/packets.ts";
import type { JoinedPanel } from "../../joined/view/realm-game-ui.ts";
import type { SessionEvent } from "../../online/protocol/game.ts";
import { createSessionPresenter } from "../joined/connection/session-events.ts";
import { leaveLostPerson } from "../npc/conversation-screen.ts";
import { realmTrade } from "../social/trade.ts";
import { clientView } from "../state/client-view.ts";
import { endGame } from "../state/end-game.ts";
import type { Shell } from "../state/shell.ts";
import { type RealmFlow, sendToGame } from "../state/slices/connection-state.ts";
import { playing } from "../testing/fake-shell.ts";
import { clearScreen, closeListed, escapePanels } from "./closing.ts";
import { applyUiUpdate, openWaypointMenu } from "./server-windows.ts";
import { dismissPanel, isOpen, isShown, type SidePanelName } from "./side-panels.ts";
import {
  toggleCharacter,
  toggleHireling,
  toggleInventory,
  toggleMessage,
  toggleQuest,
  toggleSkills,
} from "./toggles.ts";

function hearOfTrade(shell: Shell, ...codes: readonly number[]): void {
  for (const code of codes) realmTrade(shell).feed(Uint8Array.of(0x77, code));
}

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
  trade: (shell) => hearOfTrade(shell, WINDOW_CODE.tradeRequested, WINDOW_CODE.tradeChanged),
};
const NAMES = Object.keys(OPENERS) as SidePanelName[];
const HALVES: readonly (readonly SidePanelName[])[] = [
  ["messageLog", "character", "hireling", "quest", "waypoint", "cube", "stash", "trade"],
  ["messageLog", "skills", "inventory"],
];

function game({ answers = 1 } = {}) {
  const { shell } = playing({ q9_session_quest_record: () => 0n });
  Object.assign(shell.joined, { realmReads: { hirelingRoster: [{ unitPresent: true }] } });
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

test("no conversation stays over a trade, whichever has begun first", () => {
  const { shell } = game();
  const person = { guid: 1, x: 5, y: 5 };
  let ended = 0;
  Object.assign(shell.joined, {
    realmPlayerView: { active: true, clientRoomActive: true, x: 5, y: 5 },
    realmSceneEvidence: { monsters: [person] },
  });
  shell.npc.realmNpc = { view: () => person, end: () => ++ended > 0 } as never;
  hearOfTrade(shell, WINDOW_CODE.tradeAsked);
  leaveLostPerson(shell);
  assert.equal(ended, 0, "he may still refuse");
  hearOfTrade(shell, WINDOW_CODE.tradeChanged);
  leaveLostPerson(shell);
  assert.equal(ended, 1);
});

test("a window opens once for all clicks that were made before it did, however late their answers come", () => {
  const { shell } = game();
  shell.connection.realmFlow = { signal: new AbortController().signal } as RealmFlow;
  const click = () => sendToGame(shell, packets.interact(UNIT_TYPE.object, 7));
  const presenter = createSessionPresenter(shell);
  const isOpenAfterAnswer = () => {
    presenter.present([{ op: SESSION_EVENT.panel, a: 16 } as SessionEvent]);
    return isOpen(shell, "stash");
  };
  click();
  click();
  assert.ok(isOpenAfterAnswer());
  assert.ok(dismissPanel(shell, "stash"));
  assert.equal(isOpenAfterAnswer(), false, "the server has heard of the closing after both clicks");
  click();
  assert.ok(isOpenAfterAnswer());
});

test("the game hears of each window that another panel closes, and the stash waits under the cube", () => {
  const { shell, sent, shown } = game();
  OPENERS.stash!(shell);
  OPENERS.cube!(shell);
  assert.deepEqual([shown(), sent], [["inventory", "cube"], []]);
  toggleSkills(shell);
  assert.deepEqual([shown(), sent], [["skills"], [WINDOW_BUTTON.closeCube, WINDOW_BUTTON.closeStash]]);
});

test("nothing closes for the hireling screen of a hero who leads nobody", () => {
  const { shell, sent, shown } = game();
  shell.joined.realmReads = null;
  OPENERS.stash!(shell);
  toggleHireling(shell);
  assert.deepEqual([shown(), sent], [["inventory", "stash"], []]);
});

test("the message log lies over every panel, which goes on, and Escape closes it first", () => {
  for (const name of NAMES.filter((name) => name !== "messageLog")) {
    const { shell, sent, shown } = game();
    OPENERS[name]!(shell);
    const before = shown();
    toggleMessage(shell);
    assert.deepEqual([shown(), sent], [["messageLog"], []]);
    escapePanels(shell);
    assert.deepEqual([shown(), sent], [before, []]);
    if (!before.includes("inventory")) continue;
    toggleMessage(shell);
    toggleInventory(shell);
    assert.deepEqual([shown(), sent], [before, []]);
  }
});

test("a window that the game could not be told of lies under the new panel until that closes", () => {
  const { shell, shown } = game({ answers: 0 });
  OPENERS.stash!(shell);
  toggleCharacter(shell);
  assert.deepEqual(shown(), ["character", "inventory"]);
  toggleCharacter(shell);
  assert.deepEqual(shown(), ["inventory", "stash"]);
});

function pressEscape(shell: Shell): void {
  for (let presses = 0; escapePanels(shell); presses++) assert.ok(presses < 5, "a panel takes every Escape");
}

test("Escape and Clear Screen close every panel but those that wait for the game, and Escape then goes on", () => {
  for (const name of NAMES) {
    for (const answers of [0, 1]) {
      for (const close of [pressEscape, clearScreen]) {
        const { shell } = game({ answers });
        OPENERS[name]!(shell);
        // Others may lie over one that waits, and must not be locked in by it.
        for (const open of [toggleCharacter, toggleSkills]) open(shell);
        close(shell);
        const waits = name === "trade" || (answers === 0 && (name === "stash" || name === "cube"));
        const left = NAMES.filter((name) => isOpen(shell, name));
        assert.deepEqual(left.sort(), waits ? ["inventory", name].sort() : [], `${close.name} on ${name}`);
        if (name === "trade") hearOfTrade(shell, WINDOW_CODE.tradeClosed);
        assert.equal(isOpen(shell, "inventory"), waits && name !== "trade");
      }
    }
  }
});

test("while a lost game is still on screen, Escape closes every panel", () => {
  for (const name of NAMES) {
    const { shell } = game({ answers: 0 });
    OPENERS[name]!(shell);
    shell.connection.realmFlow = { q9gsLife: {} } as never;
    pressEscape(shell);
    assert.deepEqual(
      NAMES.filter((name) => isOpen(shell, name)),
      [],
      name,
    );
  }
});

test("the start and the end of a game close everything, and tell the game nothing", () => {
  const started = (shell: Shell) => closeListed(shell, Object.keys(GAME_PANEL) as JoinedPanel[]);
  for (const close of [started, endGame]) {
    for (const name of NAMES.filter((name) => name !== "trade")) {
      const { shell, sent } = game({ answers: 0 });
      OPENERS.stash!(shell);
      OPENERS[name]!(shell);
      sent.length = 0;
      close(shell);
      assert.deepEqual([[...shell.panels.open], sent], [[], []], `${name} over the stash`);
    }
  }
});
