import assert from "node:assert/strict";
import { test } from "node:test";
import { code, fixed, flag, i16, list, nested, record, text, u8, u16, u16be, u32, utf16, viewOf } from "./record.ts";

const POINT = record(4, { x: i16(0), y: i16(2) });
const THING = record(20, {
  kind: u8(0),
  id: u32(1),
  port: u16be(5),
  name: text(7, 4),
  at: nested(11, POINT),
  pair: list(15, 2, u8),
});

test("a record reads back what it wrote, at odd addresses too", () => {
  const values = { kind: 3, id: 0xfedcba98, port: 0x1234, name: "Bob", at: { x: -5, y: 7 }, pair: [8, 9] };
  const bytes = THING.bytes(values);
  assert.deepEqual(
    [...bytes],
    [3, 0x98, 0xba, 0xdc, 0xfe, 0x12, 0x34, 66, 111, 98, 0, 0xfb, 0xff, 7, 0, 8, 9, 0, 0, 0],
  );
  const moved = new Uint8Array(25);
  moved.set(bytes, 3);
  assert.deepEqual(THING.read(viewOf(moved), 3), values);
});

test("any number but 0 is a yes", () => {
  const door = record(1, { isOpen: flag(u8(0)) });
  assert.deepEqual(
    [0, 1, 2].map((byte) => door.read(viewOf(Uint8Array.of(byte))).isOpen),
    [false, true, true],
  );
});

test("a text that fills its field has no end mark", () => {
  const bytes = THING.bytes({ name: "Alberta" });
  assert.equal(THING.read(viewOf(bytes)).name, "Albe");
});

test("a field outside its record is an error of the table", () => {
  assert.throws(() => record(4, { id: u32(1) }), /id lies outside/);
});

test("a layout writes its fixed fields and detects a record that lacks them", () => {
  const stamped = record(6, { version: fixed(u16(0), 5), value: u32(2) });
  const bytes = stamped.bytes({ value: 7 });
  assert.deepEqual([...bytes], [5, 0, 7, 0, 0, 0]);
  assert.deepEqual(stamped.read(viewOf(bytes)), { value: 7 });
  assert.ok(stamped.matches(viewOf(bytes)));
  assert.ok(!stamped.matches(viewOf(bytes), 1), "a record that ends behind the view");
  bytes[0] = 4;
  assert.ok(!stamped.matches(viewOf(bytes)));
});

test("codes lose their blanks and zeros, wide texts end at their zero", () => {
  const named = record(14, { code: code(0), name: utf16(4, 5) });
  const bytes = Uint8Array.of(0x4c, 0x31, 0x20, 0, 0x3b1, 3, 0x62, 0, 0, 0, 0x63, 0, 0, 0);
  assert.deepEqual(named.read(viewOf(bytes)), { code: "L1", name: "\u03b1b" });
  assert.deepEqual(
    [...named.bytes({ code: "cap", name: "\u03b1b" })],
    [99, 97, 112, 0, 0xb1, 3, 98, 0, 0, 0, 0, 0, 0, 0],
  );
});
