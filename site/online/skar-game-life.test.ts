import assert from "node:assert/strict";
import { test } from "node:test";
import { realmServiceUrl } from "./realm-service-url.ts";
import { createGameLife, EXIT_TICKS, flushUnloadLeave, joinDeadline, lifePhaseFromFrame } from "./skar-game-life.ts";

const CANCEL = "send 4f020000000000";
const WAIT_CANCEL = "send 4f070000000000";
const LEFT = ["send 69", "leave 0"];

function gameLife({ expansion = false, inGame = true } = {}) {
  const log: string[] = [];
  let time = 0;
  const life = createGameLife({
    now: () => time,
    expansion,
    onSend: (packet) => log.push(`send ${Buffer.from(packet).toString("hex")}`),
    onNotice: (id, reason) => log.push(`notice ${id} ${reason}`),
    onLeave: (reason) => log.push(`leave ${reason}`),
  });
  if (inGame) life.inGame();
  const at = (ms: number) => {
    time = ms;
    return life;
  };
  return { life, log, at };
}

test("Save and Exit sends one packet and leaves once, also during the leave wait", () => {
  const { life, log, at } = gameLife();
  life.leaveGame();
  assert.deepEqual([life.saveAndExit(), life.saveAndExit(), life.itemAction(), life.unload()], [true, false, true, []]);
  at(60_000).checkTimers();
  life.tick();
  assert.deepEqual(log, [CANCEL, ...LEFT]);
});

test("the first reason wins, and the game is left on the countdown's last tick", () => {
  const { life, log } = gameLife();
  assert.equal(life.deny(0x10), true);
  assert.deepEqual([life.hostLeft(), life.saveAndExit(), life.leaveGame()], [false, false, false]);
  const ticks = Array.from({ length: EXIT_TICKS + 5 }, life.tick);
  assert.deepEqual([ticks.indexOf(true), ticks.lastIndexOf(true)], [599, 599]);
  assert.deepEqual(log, ["notice 5360 19", "leave 19"]);
});

test("an unknown reason or refusal still ends the game; an expansion character has his own wording", () => {
  for (const [end, code, notice] of [
    ["fail", 0x40, "notice 5372 9"],
    ["deny", 0, "notice 5372 9"],
    ["fail", 0x14, "notice 21794 20"],
  ] as const) {
    const { life, log } = gameLife({ expansion: true });
    life[end](code);
    assert.deepEqual(log, [notice]);
  }
});

test("the leave wait runs from the last trade cancel and swallows refusals", () => {
  const { life, log, at } = gameLife();
  life.leaveGame();
  at(20_000).leaveGame();
  assert.equal(life.deny(0x10), false);
  at(50_000).checkTimers();
  assert.deepEqual(log, [CANCEL, CANCEL]);
  at(50_001).checkTimers();
  assert.deepEqual(log.slice(2), LEFT);
});

test("an item action cancels the leave wait, or ends it when it has run out", () => {
  const { life, log, at } = gameLife();
  life.leaveGame();
  assert.equal(at(500).itemAction(), false);
  at(40_000).checkTimers();
  assert.equal(life.itemAction(), true);
  life.leaveGame();
  assert.equal(at(70_001).itemAction(), false);
  assert.deepEqual(log, [CANCEL, WAIT_CANCEL, CANCEL, ...LEFT]);
});

test("joining and loading time out only strictly past their limits", () => {
  for (const [loading, limit, reason] of [
    [false, 30_000, 6],
    [true, 180_000, 7],
  ] as const) {
    const { life, at } = gameLife({ inGame: false });
    if (loading) life.loading();
    assert.equal(life.connectionLost(), false);
    at(limit).checkTimers();
    assert.equal(life.exiting, false);
    at(limit + 1).checkTimers();
    assert.equal(life.reason, reason);
  }
});

test("the join's deadline passes a millisecond after its limit, unless it was cancelled", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout", "Date"] });
  const [deadline, cancelled] = [joinDeadline(), joinDeadline()];
  cancelled.cancel();
  t.mock.timers.tick(30_000);
  assert.equal(deadline.expired, false);
  t.mock.timers.tick(1);
  assert.deepEqual([deadline.expired, cancelled.expired], [true, false]);
  await assert.rejects(deadline.promise, { message: "the game did not start in time", noticeString: 5370 });
});

test("the last load mark of a delivery sets the phase; bytes inside a packet don't", () => {
  const sizeOf = ([opcode]: Uint8Array) => (opcode === 1 ? 3 : opcode === 9 ? 0 : 1);
  const phases = [[5], [5, 4], [4, 5], [1, 4, 4, 5], [1, 4, 4], [9, 4]].map((bytes) =>
    lifePhaseFromFrame(Uint8Array.from(bytes), sizeOf),
  );
  assert.deepEqual(phases, ["loading", "ingame", "loading", "loading", null, null]);
});

test("a closing page sends the leave and then closes, once; a dead connection is left alone", () => {
  for (const isOpen of [true, false]) {
    const seen: unknown[] = [];
    const transport = {
      send: ([op]: Iterable<number>) => isOpen && seen.push(op) > 0,
      close: () => seen.push("close"),
    };
    const { life } = gameLife();
    flushUnloadLeave(life, transport);
    flushUnloadLeave(life, transport);
    assert.deepEqual(seen, isOpen ? [0x69, "close"] : []);
  }
});

test("a service's address replaces the endpoint's last segment and nothing else", () => {
  assert.equal(realmServiceUrl("wss://host:9/a/skrn?x=1", "q9gs"), "wss://host:9/a/q9gs?x=1");
  assert.equal(realmServiceUrl("ws://host/skrn/", "mcp"), "ws://host/mcp");
  for (const endpoint of ["https://host/skrn", "ws://host/chat", "/skrn", ""]) {
    assert.throws(() => realmServiceUrl(endpoint, "mcp"), /must use ws\(s\) and end in \/skrn/);
  }
});
