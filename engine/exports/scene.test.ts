import assert from "node:assert/strict";
import { test } from "node:test";
import { AREA_NAME_LINE } from "../../site/engine/records/hud.ts";
import { engineWithArchives } from "../testing/engine.ts";

const { engine } = engineWithArchives({
  "data\\local\\lng\\eng\\string.tbl": "4181\t\tGame: %s\n4183\t\tDifficulty: %s\n5154\t\tHell\n",
  "data\\global\\excel\\objects.txt": "Id\tDrawUnder\r\n0\t0\r\n1\t1\r\n",
});

test("labels never cover each other, and the pointed one is told apart", () => {
  assert.equal(engine.call("q9_showitems_begin", 800, 600, 1, 210, 285, 7), 1);
  const add = (id: number, x: number, y: number, lines = 1) =>
    engine.call("q9_showitems_add", id, x, y, 60, lines, 2, 0, 0);
  const boxes = [add(5, 200, 300), add(6, 210, 302, 2), add(7, 190, 299), add(8, 10, 500)].map((slot) =>
    [0, 1, 2, 3, 4].map((field) => engine.call("q9_showitems_slot", slot, field)),
  );
  assert.deepEqual(boxes, [
    [166, 284, 234, 300, 5],
    [176, 248, 244, 280, 0],
    [156, 228, 224, 244, 5],
    [0, 484, 68, 500, 0],
  ]);
  assert.equal(add(9, 500, 300), -1);
  assert.equal(add(9, 200, 5), -1);
});

test("units rank from back to front in their room, and flat ones lie on the floor", () => {
  engine.call("q9c_cru_frame_begin");
  engine.call("q9c_cru_room_rect", 1, 0, 0, 40, 40);
  engine.call("q9c_cru_room_rect", 1, 40, 0, 40, 40);
  const slots = [
    engine.call("q9c_cru_unit_at", 0, 1, 0, 10, 10, 1, 0x8000, 0, 0, 0),
    engine.call("q9c_cru_unit_at", 1, 2, 5, 10, 10, 12, 0, 0, 0, 0),
    engine.call("q9c_cru_unit_at", 2, 3, 1, 45, 9, 0, 0, 0, 0, 0),
    engine.call("q9c_cru_unit_at", 4, 4, 1, 3, 4, 3, 0, 0, 0, 0),
  ];
  assert.equal(engine.call("q9c_cru_unit_at", 1, 5, 5, 90, 10, 1, 0, 0, 0, 0), -1);
  engine.call("q9c_cru_frame_end");
  assert.deepEqual(
    slots.map((slot) => engine.call("q9c_cru_rank", slot)),
    [2, 1, 0, 0],
  );
  assert.deepEqual(
    slots.map((slot) => engine.call("q9c_cru_a6180", slot)),
    [0, 1, 1, 1],
  );
});

test("the lines beside the automap begin with an online game's name and end 16 columns before the edge", () => {
  engine.withScratch(64, (out) => engine.call("q9_realm_client_mcp_joingame", 1, "Forge", "", BigInt(out)));
  const lines = engine.withBytes(new Uint8Array(65536).fill(10), (advances) =>
    engine.withBytes(new TextEncoder().encode("Kilnmoor\0"), (name) =>
      engine.withScratch(12 * AREA_NAME_LINE.size, (out) => {
        const pointers = [BigInt(name), 0n, 0n, BigInt(out)] as const;
        const count = engine.call("q9_client_area_name_block", BigInt(advances), 800, 2, 0, ...pointers, 12);
        return Array.from({ length: count }, (_, i) => AREA_NAME_LINE.read(engine.view(out, 12 * 216), i * 216));
      }),
    ),
  );
  assert.deepEqual(lines, [
    { kind: 1, x: 674, y: 24, text: "Game: Forge" },
    { kind: 2, x: 704, y: 40, text: "Kilnmoor" },
    { kind: 3, x: 724, y: 56, text: "v 1.13" },
    { kind: 4, x: 624, y: 72, text: "Difficulty: Hell" },
  ]);
});
