import assert from "node:assert/strict";
import { test } from "node:test";
import { soundTable } from "../lib/testing/sound-table.ts";
import { resolveUnitSound, soundRow, soundRowByFile, soundRowByHandle } from "./unit-sound-resolver.ts";

const TABLE = soundTable([
  { Sound: "a", FileName: "a.wav", Volume: 200, Loop: 1, "Fade In": 12, "Fade Out": 12, Falloff: 1, Priority: 100 },
  { Sound: "step_1", FileName: "step\\1.wav", "Group Size": 4 },
  { Sound: "step_2", FileName: "step\\2.wav" },
  { Sound: "step_3", FileName: "Step\\same.wav" },
  { Sound: "step_4", FileName: "step\\same.wav" },
  { Sound: "after", Duration: 25, Stereo: 1, Tracking: 1, Solo: 1, "Music Vol": 1, "Block 1": -1, Loop: 2 },
]);

test("reads a row by the place of its columns", () => {
  const { row, volume, loop, fadeIn, fadeOut, falloff, priority, groupSize } = soundRow(TABLE, 0)!;
  assert.deepEqual(
    { row, volume, loop, fadeIn, fadeOut, falloff, priority, groupSize },
    { row: 0, volume: 200, loop: true, fadeIn: 12, fadeOut: 12, falloff: 1, priority: 100, groupSize: 1 },
  );
  const after = soundRowByHandle(TABLE, "AFTER")!;
  assert.deepEqual([after.row, after.duration, after.blocks], [5, 25, [-1, 0, 0]]);
  assert.deepEqual([after.stereo, after.tracking, after.solo, after.music], [true, true, true, true]);
  assert.equal(after.loop, false, "a flag is 1 and nothing else");
  assert.equal(soundRow("head\r\na\t0\tb.wav\r\n", 0)!.volume, 255, "a short line is at full volume");
  assert.equal(soundRow("head\na\t0\tb.wav\t\n", 0)!.volume, 0, "an empty cell is silent");
  assert.equal(soundRow(TABLE, 6), null);
  assert.equal(soundRowByHandle(TABLE, "nothing"), null);
});

test("finds a file's row with either kind of slash", () => {
  assert.equal(soundRowByFile(TABLE, "STEP/1.wav")?.handle, "step_1");
  assert.equal(soundRowByFile(TABLE, "step\\9.wav"), null);
  assert.throws(() => soundRowByFile(TABLE, "step/same.wav"), {
    message: "expected at most one Sounds.txt row for step/same.wav, found 2",
  });
});

test("variants know the first of their group", () => {
  const basesOf = (table: string) => [1, 2, 3, 4, 5].map((row) => soundRow(table, row)?.groupBase);
  assert.deepEqual(basesOf(TABLE), [1, 1, 1, 1, 5]);
  const nested = soundTable([0, 4, 0, 2, 0, 0].map((size) => ({ Sound: "x", "Group Size": size })));
  assert.deepEqual(basesOf(nested), [1, 1, 1, 3, 5]);
});

test("asks the engine for the row of a unit's event", () => {
  const asked: unknown[][] = [];
  const engine = (answer: number) => ({
    has: () => true,
    call: (...question: unknown[]) => {
      asked.push(question);
      return answer;
    },
  });
  const taunt = { unitType: 1, classId: 7, soundEvent: 0x10, monsterTaunt: 600 };
  assert.equal(resolveUnitSound(taunt, engine(600)), 600);
  assert.deepEqual(asked, [["q9_client_unit_sound_event_row", 1, 7, 0x10, 0, 600, 0]]);
  assert.equal(resolveUnitSound(taunt, engine(-1)), null);
  assert.equal(resolveUnitSound(taunt, { has: () => false, call: () => 600 }), null);
});
