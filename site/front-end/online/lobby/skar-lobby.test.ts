/** The lobby on the sample game's art. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { MAX_NAME_LENGTH } from "../../../engine/names.ts";
import { CHAT_EVENT, CHAT_REPLIES } from "../../../engine/packets/chat-messages.ts";
import { stringBytes } from "../../../engine/packets/message.ts";
import { joinBytes } from "../../../lib/record.ts";
import { toCanvas } from "../../../lib/scene.ts";
import { pixelAt } from "../../../lib/testing/canvas.ts";
import { parseChatEvent } from "../../../online/chat/chat-events.ts";
import { chatEvent, idleLobbyOptions, userPresent } from "../testing/lobby-fixtures.ts";
import { lateAnswer, SAMPLE_ART, SIZE, userOf } from "../testing/sample-screens.ts";
import { MAX_LOG_LINES } from "../text-pane.ts";
import { gameErrorText } from "./game-error-text.ts";
import { BAND, PANEL } from "./lobby-layout.ts";
import type { LobbyOptions } from "./lobby-options.ts";
import { createSkarLobbyScreen } from "./skar-lobby.ts";

function open(options: Partial<LobbyOptions> = {}) {
  const lobby = createSkarLobbyScreen({ ...idleLobbyOptions(SAMPLE_ART), ...options });
  lobby.pinClock(0);
  return { lobby, ...userOf(lobby) };
}

test("a refusal's text depends on the request, its result and the character", () => {
  const character = { name: "$&", expansion: true, ladder: false };
  const cases: [object, string][] = [
    [{ mcpStage: "charlogon", mcpResult: 0x46 }, "5133"],
    [{ mcpStage: "charlogon", mcpResult: 0x7b }, "$& is out"],
    [{ mcpStage: "charlogon", mcpResult: 1 }, "own"],
    [{ mcpStage: "create", mcpResult: 0x1f }, "5138"],
    [{ mcpStage: "create", mcpResult: -1 }, "5140"],
    [{ mcpStage: "join", mcpResult: 0x29 }, "5160"],
    [{ mcpStage: "join", mcpResult: 0x73 }, "21794"],
    [{ mcpStage: "join", mcpResult: 0x7d }, "10930"],
    [{ mcpStage: "join", noticeString: 5357 }, "5357"],
    [{}, "own"],
  ];
  const string = (index: number) => (index === 11145 ? "%s is out" : `${index}`);
  for (const [fields, text] of cases)
    assert.equal(gameErrorText({ message: "own", ...fields }, string, character), text);
});

test("a create waits in line, and ends by refusal, by CANCEL or in the game", async () => {
  let answer = lateAnswer();
  const games: object[] = [];
  const { lobby, click, type } = open({
    onCreateGame(game, cancel) {
      games.push(game);
      answer = lateAnswer();
      cancel.addEventListener("abort", () => answer.reject(cancel.reason));
      return answer.promise;
    },
  });
  const state = () => [lobby.evidence.panel, lobby.evidence.busy, lobby.evidence.notice];
  await click("create", "difficulty1");
  const submitAt = toCanvas(PANEL.submit.x + 9, PANEL.submit.y + 9, ...SIZE);
  assert.ok(lobby.controlAt(...submitAt, ...SIZE), "a finger on a disabled button stays there");
  await type("run\tpw\n\n");
  assert.deepEqual(games, [
    { gameName: "run", gamePassword: "pw", difficulty: 1, maxPlayers: 8, levelDifference: 0xff, description: "" },
  ]);
  lobby.setQueue(3);
  assert.ok(lobby.evidence.texts.includes("Your place in line: 3"));
  answer.reject({ mcpStage: "create", mcpResult: 0x1f });
  await type("");
  assert.deepEqual(state(), ["create", false, "#5138"]);
  await click("ok", "submit", "cancel");
  assert.deepEqual(state(), [null, false, null]);
  await click("create", "submit");
  answer.resolve(null);
  await type("");
  assert.deepEqual([...state(), lobby.evidence.controls], ["create", true, null, []]);
});

test("the join panel paces its requests and follows the picked game", async () => {
  let asked = 0;
  const { lobby, click, look } = open({ onRefreshGames: () => asked++ });
  const askedAt = (ms: number) => {
    lobby.pinClock(ms);
    look();
    return asked;
  };
  await click("join", "cancel", "join");
  assert.deepEqual([14_999, 15_000, 29_999, 30_000].map(askedAt), [1, 2, 2, 3]);
  lobby.setGames([{ name: "a" }, { name: "b" }]);
  await click("games1");
  lobby.setGameInfo(["Elapsed Time"]);
  const shown = () => [lobby.evidence.picked, lobby.evidence.fields.gameName, lobby.evidence.gameInfo.length];
  lobby.setGames([{ name: "b" }, { name: "c" }]);
  assert.deepEqual(shown(), [0, "b", 1]);
  lobby.setGames([{ name: "c" }]);
  assert.deepEqual(shown(), [0, "b", 0]);

  const row = lobby.targets(...SIZE).games0!;
  const pressed = lobby.press(...row, ...SIZE)!;
  lobby.setGames([{ name: "new" }, { name: "c" }]);
  lobby.release(pressed, ...row, ...SIZE);
  assert.equal(lobby.evidence.fields.gameName, "b", "another game has come under the pressed row");
});

test("a password stays with the game that it was typed for", async () => {
  for (const typed of ["\tpw", "secret\tpw"]) {
    const joined: string[][] = [];
    const { lobby, click, type } = open({
      async onJoinGame({ gameName, gamePassword }) {
        joined.push([gameName, gamePassword]);
        throw new Error("refused");
      },
    });
    lobby.setGames([{ name: "Secret" }, { name: "Open" }]);
    await click("join");
    await type(typed);
    await click("games0", "submit", "ok", "games0", "submit", "ok", "games1", "submit");
    assert.deepEqual(joined, [
      ["Secret", "pw"],
      ["Secret", "pw"],
      ["Open", ""],
    ]);
  }
});

test("chat: own lines once, replies, hidden arrivals, no forged lines", async () => {
  const sent: string[] = [];
  const { lobby, click, type } = open({ onSendChat: (text) => sent.push(text) > 0 });
  await click("chat");
  lobby.chatEvent(userPresent("Bob", 4, 9));
  await type("hi\n\n");
  assert.ok(lobby.chatEvent(chatEvent(CHAT_EVENT.talk, "ama", "hi")));
  assert.ok(lobby.chatEvent(chatEvent(CHAT_EVENT.userJoined, "Cy")));
  lobby.chatEvent(chatEvent(CHAT_EVENT.whisper, "Bob", "psst\n<Cy> no"));
  await type("/r yes\n");
  assert.deepEqual(sent.splice(0), ["hi", "/w *Bob yes"]);
  assert.deepEqual(
    lobby.evidence.chat.map(({ text }) => text),
    ["<Ama> hi", "Bob whispers: psst <Cy> no"],
  );
  lobby.chatEvent(chatEvent(CHAT_EVENT.userLeft, "Cy"));
  assert.deepEqual(
    lobby.evidence.users.map(({ name, level }) => `${name} ${level}`),
    ["Bob 9"],
  );

  // Of a longer line others would read only the beginning.
  await type(`${"é".repeat(200)}\n`);
  const heard = parseChatEvent(
    joinBytes([CHAT_REPLIES.event.compose({ username: "n".repeat(MAX_NAME_LENGTH) }), stringBytes(sent[0]!)]),
  );
  assert.deepEqual([sent[0]!.length > 100, heard?.text], [true, sent[0]]);
});

test("the log is bounded, holds still while scrolled back, and is repainted when it moves", async () => {
  const { lobby, click, look } = open();
  await click("chat");
  const add = (n: number) => lobby.chatLine({ text: `${n}`, colour: 0 });
  for (let n = 0; n < MAX_LOG_LINES; n++) add(n);
  const atEnd = look().toDataURL();
  assert.ok(lobby.scrollAt(-100, ...toCanvas(200, 200, ...SIZE), ...SIZE));
  assert.notEqual(look().toDataURL(), atEnd);
  const [top] = lobby.evidence.texts;
  add(MAX_LOG_LINES);
  assert.deepEqual([lobby.evidence.texts[0], lobby.evidence.chat.length], [top, MAX_LOG_LINES]);
  lobby.grabScrollbar(...toCanvas(507, 100, ...SIZE), ...SIZE)!(SIZE[1]);
  add(-1);
  assert.ok(lobby.evidence.texts.includes("-1"));
});

test("an empty ladder says so, and a failed one returns to the choice", async () => {
  const { lobby, click } = open({ onLadder: async (kind) => (kind === 0 ? [] : Promise.reject(new Error("down"))) });
  await click("ladder", "ladder0");
  assert.ok(lobby.evidence.texts.includes("No characters are ranked on this ladder yet."));
  await click("cancel", "ladder3");
  assert.deepEqual([lobby.evidence.notice, lobby.evidence.ladder, lobby.evidence.panel], ["down", null, "ladder"]);
});

test("the band of users scrolls by button and wheel within its ends, and shows a tip above the pointer", async () => {
  const { lobby, click, look } = open();
  await click("chat");
  for (let i = 0; i <= BAND.places; i++) lobby.chatEvent(userPresent(`User${i}`, 1, 9));
  const buttons = () => lobby.evidence.controls.filter((id) => id.startsWith("band"));
  const [x, y] = toCanvas(BAND.firstPlace.x + 50, BAND.firstPlace.y + 5, ...SIZE);
  assert.deepEqual(buttons(), ["bandForward"]);
  await click("bandForward");
  assert.deepEqual(buttons(), ["bandBack"]);
  assert.deepEqual(
    [1, -5, -1].map((rows) => lobby.scrollAt(rows, x, y, ...SIZE)),
    [false, true, false],
  );

  const above = () => pixelAt(look(), Math.round(x), Math.round(y) - 30);
  const plain = above();
  lobby.hover(x, y, ...SIZE);
  assert.notDeepEqual(above(), plain);
});

test("a refused game list closes the join panel with a notice", async () => {
  const { lobby, click } = open();
  await click("join");
  lobby.listRefused();
  assert.deepEqual([lobby.evidence.panel, lobby.evidence.controls], [null, ["ok"]]);
});
