/** What the lobby reads from the chat server: games, news, statstrings; and its own slash commands. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { assertWithstands } from "../../lib/testing/mutate.ts";
import { bytes } from "../testing/scripted-peer.ts";
import { encodeGameList, filterGames, parseGameList } from "./skar-gamelist.ts";
import { createMotd, createNews, newsLines } from "./skar-news.ts";
import { localSlash, NOBODY_TO_REPLY, NOTIFY_OFF, NOTIFY_ON } from "./skar-slash.ts";
import { parseStatstring } from "./skar-statstring.ts";

const NEVER = /^$/;

test("the open games are read up to a cut, and filtered by progress", () => {
  const one = bytes(`09000000 ${"00".repeat(12)} 0a000007 ${"00".repeat(8)} 04000000 3c000000 'G' 00 'pw' 00 '1hi' 00`);
  const game = {
    name: "G",
    password: true,
    difficulty: 1,
    description: "hi",
    status: 4,
    uptime: 60,
    address: "10.0.0.7",
  };
  assert.deepEqual(parseGameList(one), [game]);
  assertWithstands(parseGameList, one, NEVER);

  const games = parseGameList(
    encodeGameList([0, 1, 2, 3, 4, 5, 6].map((difficulty) => ({ name: "G", difficulty }))).subarray(0, -1),
  );
  const kept = (progression: number, hardcore: boolean) =>
    filterGames(games, { progression, hardcore })
      .map(({ difficulty }) => difficulty)
      .join("");
  assert.deepEqual([kept(4, false), kept(0x25, false), kept(0, true), kept(31, true)], ["01", "012", "34", "345"]);
});

test("news replies are merged by time, and shown from the threshold on", () => {
  const news = createNews();
  const first = bytes(
    `05 00000000 00000000 1e000000  1e000000 '${"c".repeat(2000)}' 00 00000000 'no' 00 0a000000 'a' 00 14000000 'b' 00`,
  );
  assert.deepEqual(
    news.apply(first)?.map(({ ts, text }) => [ts, text.length]),
    [
      [30, 1024],
      [20, 1],
      [10, 1],
    ],
  );

  const shown = news.apply(bytes("01 00000000 14000000 19000000  1e000000 'x' 0a e9"))!;
  assert.deepEqual(
    newsLines(shown, (date) => String(date.getTime())).map(({ text, colour }) => `${colour} ${text}`),
    ["0 30000", "4 x", "4 é", "0 ", "0 20000", "4 b", "0 "],
  );
  assert.equal(news.apply(new Uint8Array(12)), null);
  assert.throws(() => news.apply(bytes(`80 ${"00".repeat(12)}`)), /news reply count is over 0x100/);
  assert.deepEqual([news.newest, news.entries.length], [25, 3]);
  assert.equal(
    newsLines([{ ts: new Date(2002, 5, 5).getTime() / 1000, text: "" }])[0]?.text,
    "Wednesday, June 5, 2002",
  );
  assertWithstands((body) => createNews().apply(body), first, /count is over/);
});

test("the message of the day joins its parts by key, up to 512 bytes", () => {
  const motd = createMotd();
  motd.add(10, bytes("'c' 00 'ignored'"));
  motd.add(2, bytes("'old'"));
  assert.equal(motd.add(2, bytes("'b'")), "bc");
  assert.equal(motd.add(0, bytes(`'${"a".repeat(511)}'`)), `${"a".repeat(511)}b`);
});

test("a statstring gives the fields that it reaches", () => {
  const head = "'VD9QEast,Ama,'";
  const whole = bytes(`${head} 0101 ${"21".repeat(11)} 06 ${"22".repeat(11)} 05 6402 3412 ff07ff`);
  assert.deepEqual(parseStatstring(String.fromCharCode(...whole)), {
    ...{ valid: true, product: "VD9Q", realm: "East", name: "Ama", classId: 5, className: "Druid", level: 5 },
    ...{ flags: 0x264, hardcore: true, dead: false, expansion: true, ladder: true, progress: 0x1234 },
    ...{ equipment: Array(11).fill(0x21), colors: Array(11).fill(0x22), extra: [0, 7, 0] },
  });

  const cutAt = (blockLength: number) => whole.subarray(0, bytes(head).length + blockLength);
  const cases = [
    [cutAt(27), [true, "Ama", 5, 5, false]],
    [cutAt(25), [false, "Ama", 5, 0, false]],
    [cutAt(13), [false, "Ama", -1, 0, false]],
    [whole.with(bytes(head).length + 2, 0), [false, "Ama", -1, 0, false]],
    [whole.with(0, 0x5a), [false, "", -1, 0, false]],
    ["PX9QEast,Ama", [false, "", -1, 0, false]],
    [42, [false, "", -1, 0, false]],
  ] as const;
  for (const [input, expected] of cases) {
    const { valid, name, classId, level, hardcore } = parseStatstring(input);
    assert.deepEqual([valid, name, classId, level, hardcore], expected);
  }
  assertWithstands(parseStatstring, whole, NEVER);
});

test("replies and notifications are handled locally, and every other line is not", () => {
  const cases = [
    ["Bob", "/r  see you  there ", "/w *Bob see you  there "],
    ["Bob", "/Reply hi", "/w *Bob hi"],
    ["Bob", "/R   ", "Correct usage is: /r (message)"],
    ["Bob", "/REPLY", "Correct usage is: /reply (message)"],
    ...["", "Eve hello", "Eve\n"].map((name) => [name, "/r secret", NOBODY_TO_REPLY] as const),
    ...["/rx hi", "/replyall hi", " /r hi", "/f l"].map((line) => ["Bob", line, undefined] as const),
  ] as const;
  for (const [replyTo, line, expected] of cases) {
    const result = localSlash(line, { replyTo, notify: false });
    assert.equal(result?.send ?? result?.notice, expected, line);
  }
  const state = { replyTo: "", notify: false };
  assert.deepEqual(
    ["/q9notify", "/Q9NOTIFY now"].map((line) => localSlash(line, state)?.notice),
    [NOTIFY_ON, NOTIFY_OFF],
  );
});
