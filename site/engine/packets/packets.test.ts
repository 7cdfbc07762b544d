import assert from "node:assert/strict";
import { test } from "node:test";
import { CLIENT_PACKETS, measureClientPacket } from "./client-packets.ts";
import { LEFT_HAND, measureServerPacket, NOBODY, SERVER_PACKETS } from "./server-packets.ts";

const bytesOf = (hex: string) => Uint8Array.from(hex.split(" "), (byte) => Number.parseInt(byte, 16));
const hexOf = (bytes: Uint8Array) =>
  Buffer.from(bytes)
    .toString("hex")
    .toUpperCase()
    .replace(/..(?=.)/g, "$& ");

test("client packets are these bytes", () => {
  const examples: readonly (readonly [Uint8Array, string])[] = [
    [CLIENT_PACKETS.walkTo.compose({ x: 0x1234, y: 0x5678 }), "01 34 12 78 56"],
    [CLIENT_PACKETS.pickUp.compose({ type: 4, guid: 7 }), "16 04 00 00 00 07 00 00 00 00 00 00 00"],
    [
      CLIENT_PACKETS.toGrid.compose({ item: 10, x: 8, y: 0, page: 0 }),
      "18 0A 00 00 00 08 00 00 00 00 00 00 00 00 00 00 00",
    ],
    [CLIENT_PACKETS.selectSkill.compose({ skill: 54 + LEFT_HAND, owner: NOBODY }), "3C 36 00 00 80 FF FF FF FF"],
    [
      CLIENT_PACKETS.bindHotkey.compose({ binding: (4 << 16) | 0x8000 | 54, owner: NOBODY }),
      "51 36 80 04 00 FF FF FF FF",
    ],
    [
      CLIENT_PACKETS.buy.compose({ person: 0x01020304, item: 0x0a0b0c0d, deal: 0x80020002, cost: 0x1234 }),
      "32 04 03 02 01 0D 0C 0B 0A 02 00 02 80 34 12 00 00",
    ],
    [CLIENT_PACKETS.button.compose({ button: 20, amountHigh: 1, amountLow: 0x2345 }), "4F 14 00 01 00 45 23"],
    [
      CLIENT_PACKETS.chat.compose({ kind: 2, language: 0, text: "yo", name: "Bob" }),
      "15 02 00 79 6F 00 42 6F 62 00 00",
    ],
    [CLIENT_PACKETS.relation.compose({ relation: 4, on: 1, guid: 0x01020304 }), "5D 04 01 04 03 02 01"],
  ];
  for (const [composed, hex] of examples) {
    assert.equal(hexOf(composed), hex);
    assert.equal(measureClientPacket(composed), composed.length);
  }
});

test("server packets read from bytes written by hand", () => {
  const { gameFlags, speech, deal, hireOffer, skills, chat, roster } = SERVER_PACKETS;
  assert.deepEqual(gameFlags.read(bytesOf("01 00 04 00 10 00 01 00")), {
    difficulty: 0,
    flags: 0x00100004,
    expansion: 1,
    ladder: 0,
  });
  const lines = speech.read(bytesOf(`27 01 05 00 00 00 02 00 00 00 34 12 02 00 78 56${" 00".repeat(24)}`)).lines;
  assert.deepEqual(lines.slice(0, 2), [
    { menu: 0, stringId: 0x1234 },
    { menu: 2, stringId: 0x5678 },
  ]);
  assert.deepEqual(deal.read(bytesOf("2A 00 09 00 00 00 00 05 00 00 00 10 27 00 00")), {
    result: 9,
    guid: 5,
    gold: 10000,
  });
  assert.deepEqual(hireOffer.read(bytesOf("4E 05 01 78 56 34 12")), { name: 0x0105, seed: 0x12345678 });
  assert.deepEqual(skills.read(bytesOf("C6 02 07 00 00 00 36 00 01 00 05 01 02 FF")), {
    guid: 7,
    entries: [
      { skill: 54, level: 1, bonus: 0 },
      { skill: 261, level: 2, bonus: -1 },
    ],
  });
  const said = bytesOf("26 01 00 02 07 00 00 00 00 05 42 6F 62 00 E9 74 E9 00");
  assert.deepEqual(chat.read(said), { kind: 1, unitType: 2, guid: 7, colour: 5, name: "Bob", text: "été" });
  assert.equal(hexOf(chat.compose(chat.read(said))), hexOf(said));
  const listed = { guid: 7, classId: 3, name: "Bob", level: 12, party: 0xffff, partyState: 0, title: "Sir" };
  assert.deepEqual(roster.read(roster.compose(listed)), listed);
});

test("a stream is split by its packets' own lengths", () => {
  const cases = [
    ["an unknown opcode", "FE 00", -1],
    ["half a fixed packet", "15 00 01", 0],
    ["an item of 11 bytes", "9C 0B 0B 00 07 00 00 00 01 02 03 9C", 11],
    ["an item that lacks its last byte", "9C 0B 0B 00 07 00 00 00 01 02", 0],
    ["an item shorter than its head", "9C 0B 07 00 07 00 00 00 01 02", -1],
    ["two skills", "C6 02 07 00 00 00 36 00 01 00 05 01 02 00 00", 14],
    ["a text without its second end", "26 01 00 02 07 00 00 00 00 05 42 00 42", 0],
    ["a text that never ends", `26 01 00 02 07 00 00 00 00 05${" 42".repeat(300)}`, -1],
  ] as const;
  for (const [what, hex, length] of cases) assert.equal(measureServerPacket(bytesOf(hex)), length, what);
  assert.equal(measureServerPacket(new Uint8Array(0)), 0);
  assert.equal(measureClientPacket(bytesOf("15 01 00 79 00 00")), 0, "chat lacks its last count");
  assert.equal(measureClientPacket(bytesOf("15 01 00 79 00 00 00 01")), 7);
});

test("an item too long for its packet is an error, not a broken packet", () => {
  const longest = { action: 1, guid: 7, bits: new Uint8Array(247) };
  assert.equal(SERVER_PACKETS.item.compose(longest).length, 255);
  assert.throws(() => SERVER_PACKETS.item.compose({ ...longest, bits: new Uint8Array(248) }), /outgrew/);
});
