import assert from "node:assert/strict";
import { test } from "node:test";
import { SERVER_PACKETS } from "../../engine/packets/server-packets.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { topDialog } from "../panels/dialogs.ts";
import { toggleMessage } from "../panels/toggles.ts";
import type { KeyPress } from "../state/owners.ts";
import { fetcherWithAll, playing } from "../testing/fake-shell.ts";
import { realmNpcScreen } from "./build-npc-screen.ts";
import { realmNpc } from "./conversation.ts";
import { escapeNpcScreen, leaveLostPerson, npcEnterKey } from "./conversation-screen.ts";

test("a conversation waits for the art of its boxes, and ends at once only if there is none, or by Escape", () => {
  for (const isOnItsWay of [true, false]) {
    const { shell } = playing();
    shell.files.fetcher.object = Object.assign(async () => true, fetcherWithAll(), { holds: () => !isOnItsWay });
    Object.assign(shell.page, { automated: false });
    let isOpen = true;
    const person = { guid: 1, x: 5, y: 5 };
    Object.assign(shell.joined, {
      realmPlayerView: { active: true, clientRoomActive: true, x: 5, y: 5 },
      realmSceneEvidence: { monsters: [person] },
    });
    shell.npc.realmNpc = { view: () => (isOpen ? person : null), end: () => (isOpen = false) } as never;
    assert.equal(realmNpcScreen(shell), null);
    leaveLostPerson(shell);
    assert.equal(isOpen, isOnItsWay);
    escapeNpcScreen(shell);
    assert.equal(isOpen, false);
  }
});

test("the first talk of a game offers the road that a quest has opened, whenever the server sent the quests", () => {
  const { shell } = playing();
  const questWords = Array.from({ length: 48 }, (_, word) => Number(word === 6));
  const carter = { guid: 1, classId: 155 };
  Object.assign(shell.joined, {
    realmSceneActive: true,
    realmSceneEvidence: { monsters: [carter] },
  });
  shell.connection.realmFlow = { protocol: { q9gsClientQuests: () => ({ player: questWords }) } } as never;
  const npc = realmNpc(shell);
  npc.handle(SERVER_PACKETS.speech.compose({ type: UNIT_TYPE.monster, guid: carter.guid, count: 0, lines: [] }));
  assert.deepEqual(
    npc.view()?.entries?.map(({ action }) => action),
    ["talk", "other", "cancel"],
  );
});

test("the message log hides a menu, a shop's question and the hirelings, and Enter then buys nothing", () => {
  for (const mode of ["menu", "trade", "hire"]) {
    const { shell } = playing();
    shell.npc.realmNpc = { view: () => ({ guid: 1, mode }) } as never;
    shell.npc.screen.object = { confirmOpen: true, enter: () => true } as never;
    const press = () => npcEnterKey(shell, { code: "Enter", repeat: false } as KeyPress);
    const states = [0, 1, 2].map(() => {
      const state = [topDialog(shell), press()];
      toggleMessage(shell);
      return state;
    });
    const up = ["conversation", "used"];
    assert.deepEqual(states, [up, [null, "free"], up], mode);
  }
});
