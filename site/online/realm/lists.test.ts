/** The realm's three lists: characters, open games and the ladder. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { assertWithstands } from "../../lib/testing/mutate.ts";
import { bytes } from "../testing/scripted-peer.ts";
import { gameInfoLines, parseMcpGameInfoReply } from "./game-info.ts";
import { createMcpGameList, parseMcpGameListReply } from "./realm-gamelist.ts";
import { ladderMode, ladderRequestBody, ladderRows, parseLadderReply } from "./realm-ladder.ts";
import { decodeMcpCharacters } from "./roster.ts";

const NEVER = /^$/;

test("a character list is checked entry by entry", () => {
  const head = "0800 01000000 0100 00000000";
  const stats = (classByte: string) => `${"ff".repeat(13)} ${classByte} ${"ff".repeat(11)}`;
  const whole = bytes(`${head} 'Ab' 00 ${stats("07")} 09 00`);
  assert.deepEqual(decodeMcpCharacters(whole).characters, [
    { name: "Ab", expiry: 0, charClass: 6, level: 9, flags: 0, progression: 0 },
  ]);
  const faults = {
    "0800": "body is short (2 bytes)",
    "0800 00000001 0000": "word at +4 is 0x100 or more",
    "0800 01000000 0200": "returned 2 entries but declares 1 total",
    "0800 01000000 0100 00": "entry 0 has no expiry field",
    [`${head} 'Ab'`]: "entry 0 name is not terminated",
    [`${head} 'Ab' 00 01`]: "entry 0 statstring is not terminated",
    [`${head} 'Ab' 00 ${stats("07")} 00`]: "entry 0 statstring is short (25 bytes)",
    [`${head} 'Ab' 00 ${stats("08")} 09 00`]: "entry 0 has invalid class byte 8",
  };
  for (const [body, fault] of Object.entries(faults)) {
    assert.throws(() => decodeMcpCharacters(bytes(body)), { message: `MCP CHARLIST2 ${fault}` });
  }
  assertWithstands(decodeMcpCharacters, whole, /MCP CHARLIST2/);
});

function gameList() {
  const events: unknown[][] = [];
  const clock = { now: 5000 };
  let id = 2;
  const list = createMcpGameList({
    hardcore: true,
    send: (op, body) => events.push([op, body]),
    nextId: () => id++,
    now: () => clock.now,
    onGames: (rows) => events.push(rows.map(({ name }) => name)),
    onInfo: (...info) => events.push(info),
    onRefused: () => events.push(["refused"]),
  });
  const receive = (op: number, body: string) => assert.ok(list.frame({ op, body: bytes(body) }));
  return { list, clock, receive, takeEvents: () => events.splice(0) };
}

test("the game list shows the rows of its latest request once they are complete", () => {
  const { list, receive, takeEvents } = gameList();
  list.request();
  receive(5, "0200 07000000 01 04000000 'Early' 00 00");
  list.request();
  assert.deepEqual(takeEvents()[1], [5, bytes("0300 00080000 00")]);
  receive(5, "0200 08000000 01 04000000 'Late' 00 00");
  receive(5, "0300 01000000 03 04000000 'Gorm' 00 'hi' 00");
  receive(5, "0300 01000100 03 04000000 'Same index' 00 00");
  receive(5, "0300 02000000 03 04000000 'A name of twenty ...' 00 00");
  receive(5, "0300 03");
  assert.deepEqual(takeEvents(), []);
  receive(5, `0300 ${"00".repeat(12)}`);
  assert.deepEqual(takeEvents(), [["Gorm", "A name of twent"]]);

  list.request();
  assert.deepEqual(list.rows[0], { name: "Gorm", description: "hi", players: 3, index: 1 });
  receive(5, "0400 00000000 00 ffffffff 00 00");
  assert.deepEqual([takeEvents().slice(1), list.rows], [[["refused"]], []]);
  assert.equal(list.frame({ op: 3, body: bytes("") }), false);
});

const info = (id: string, status = "04000000") =>
  `${id} ${status} 8d0e0000 14 05 04 03  0109 ${"00".repeat(14)} 1402 ${"00".repeat(14)} 'runs' 00 'Ama' 00 'Bo' 00 'cut'`;

test("the info box shows only the game picked last, asked for at most once a second", () => {
  const { list, clock, receive, takeEvents } = gameList();
  const tickAt = (now: number) => {
    clock.now = now;
    list.tick();
  };
  tickAt(5000);
  list.select("Gorm");
  list.select("Elks");
  tickAt(5999);
  assert.deepEqual(takeEvents(), [[[]], [[]]]);
  tickAt(6000);
  tickAt(7000);
  receive(6, info("0200"));
  receive(6, info("0300"));
  const summary = ["runs", "", "Elapsed Time: 1:02:05", "Level 15 to 25", "Up to 4 Players", ""];
  assert.deepEqual(takeEvents(), [
    [6, bytes("0300 'Elks' 00")],
    [
      [...summary, "Ama", "Level 20 Sorceress", "Bo", "Level 2"],
      [4, 4, 4, 4, 4, 4, 4, 5, 4, 5],
    ],
  ]);

  list.select("Gone");
  receive(6, info("0300"));
  tickAt(8000);
  receive(6, info("0400", "feffffff"));
  assert.deepEqual(takeEvents(), [[[]], [6, bytes("0400 'Gone' 00")]]);
});

test("a game's level range stays within 1 to 99", () => {
  const game = { description: "", uptime: 59, level: 3, maxPlayers: 8, characters: [] };
  for (const [levelDifference, range] of [
    [0, ["Level 3"]],
    [98, ["Level 1 to 99"]],
    [0xff, []],
  ] as const) {
    assert.deepEqual(gameInfoLines({ ...game, levelDifference }), ["Elapsed Time: 0:00:59", ...range, ""]);
  }
});

const entry = (classAndFlags: string, name: string) => `10270000 00000000 ${classAndFlags} 02 50 00 '${name}' 00`;
const LADDER = `00000000 04000000 04000000 ${entry("21", "Exp")} ${entry("62", "Har")} ${entry("03", "Old")} ${entry("34", "Ded")}`;

test("each ladder ranks its own characters", () => {
  assert.deepEqual(ladderRequestBody(ladderMode(2, 3)), bytes("1e 0100"));
  const { entries } = parseLadderReply(bytes(`00 4c00 4c00 0000 ${LADDER}`));
  const ranked = (kind: number, classTab = 0) =>
    ladderRows(entries, kind, classTab).map(({ rank, name }) => rank + name);
  assert.deepEqual(
    [ranked(0), ranked(1), ranked(2), ranked(3), ranked(2, 5)],
    [["1Old"], [], ["1Exp", "2Ded"], ["1Har"], ["1Ded"]],
  );
  const flags = { died: true, expansion: true, hardcore: false };
  assert.deepEqual(entries[3], {
    rank: 4,
    name: "Ded",
    experience: 10_000,
    charClass: 4,
    progression: 2,
    level: 80,
    ...flags,
  });
});

test("a partial ladder has no rows for the entries that did not arrive", () => {
  const { entries, partial } = parseLadderReply(bytes(`00 4c00 3b00 0000 ${LADDER}`));
  assert.deepEqual([entries.map(({ name }) => name), partial], [["Exp", "Har"], true]);
});

test("damaged lists are refused or ignored", () => {
  assertWithstands(parseLadderReply, bytes(`00 4c00 4c00 0000 ${LADDER}`), /MCP LADDERDATA/);
  assertWithstands(parseMcpGameInfoReply, bytes(info("0200")), NEVER);
  assertWithstands(parseMcpGameListReply, bytes("0300 01000000 03 04000000 'Gorm' 00 'hi' 00"), NEVER);
});
