import assert from "node:assert/strict";
import { test } from "node:test";
import { packets } from "./packets.ts";
import { createSendGate, createSendPath } from "./send-gate.ts";

const hex = (bytes: Uint8Array) =>
  Buffer.from(bytes)
    .toString("hex")
    .replace(/..(?=.)/g, "$& ")
    .toUpperCase();

test("a repeated packet is throttled, whatever was sent before it", () => {
  const sent: string[] = [];
  const gate = createSendGate((packet) => sent.push(hex(packet)));
  const sends: readonly (readonly [Uint8Array, number, boolean])[] = [
    [packets.walkTo(5, 5), 1000, true],
    [packets.walkTo(5, 5), 1199.9, false],
    [packets.walkTo(5, 5), 1200, true],
    [packets.rightSkillAt(5, 5), 1250, true],
    [packets.rightSkillAt(5, 5), 1299, false],
    [packets.rightSkillAt(5, 5), 1300, true],
    [packets.walkTo(6, 6), 1301, true],
    [packets.addStat(0, 1), 1302, true],
    [packets.addStat(0, 1), 1302, true],
    [packets.walkTo(6, 6), 1303, true],
    [packets.walkTo(7, 7), 2 ** 32 - 100, true],
    [packets.walkTo(7, 7), 2 ** 32 + 99, false],
    [packets.walkTo(7, 7), 2 ** 32 + 100, true],
  ];
  for (const [packet, now, passes] of sends) assert.equal(gate.send(packet, now), passes, `${hex(packet)} at ${now}`);
  assert.equal(createSendGate(() => false).send(packets.respawn(), 0), false);
});

test("a refusal for death leaves the gate as it was", () => {
  let mode = 0;
  const path = createSendPath({
    transmit: () => true,
    now: () => 0,
    playerMode: () => mode,
    rules: { deathSendAllowed: (at, what) => at === 5 || (at === 17 && what === "respawn") },
  });
  assert.equal(path.emit(packets.walkTo(1, 1), "walk"), false);
  assert.equal(path.evidence.last?.dead, true);
  mode = 17;
  assert.deepEqual([path.emit(packets.respawn(), "respawn"), path.emit(packets.walkTo(1, 1), "walk")], [true, false]);
  mode = 5;
  assert.equal(path.emit(packets.walkTo(1, 1), "walk"), true);
  assert.deepEqual([path.evidence.attempts, path.evidence.sent, path.evidence.last?.opcode], [4, 2, 1]);
});
