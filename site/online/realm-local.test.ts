/*
 * Runs the local game connection against a fake engine whose server is a byte queue. Opening,
 * sending and ticking fill the queue, and the connection empties it through the out and take
 * calls. The engine's recorded calls and its allocated blocks show what the connection asked for
 * and whether it freed its memory.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeEngine } from "../engine/testing/fake-engine.ts";
import type { EngineProtocol } from "./protocol/engine-protocol.ts";
import { exitLocalGame, localGameTransport, openLocalRealm } from "./realm-local.ts";

/** A fake engine that sends one packet a frame and echoes the opcode of each packet, except 0x77. */
function engineWithGame({ hasGame = true } = {}) {
  let queue: number[] = [];
  let frames = 40;
  const received: number[][] = [];
  const fake = fakeEngine({
    // The two greeting bytes are queued even without a game, but then `ready` throws before it
    // takes them.
    q9_local_q9gs_open: () => {
      queue.push(0xaf, 0);
      return hasGame ? 1 : 0;
    },
    q9_local_q9gs_client(address: bigint, length: number) {
      const packet = fake.read(address, length);
      // Refused before it is recorded or echoed, so 0x77 shows up neither in `received` nor in the
      // queue.
      if (packet[0] === 0x77) return -1;
      received.push([...packet]);
      queue.push(packet[0]!);
      return 1;
    },
    // Must be called before the take, which empties the queue that this places in memory.
    q9_local_q9gs_out: () => fake.place(Uint8Array.from(queue)),
    q9_local_q9gs_take() {
      const { length } = queue;
      queue = [];
      return length;
    },
    q9_local_q9gs_pump: () => 0,
    q9_session_tick(count: number) {
      frames += count;
      // One 2 for each frame and a single 4 for the whole tick, so two frames give 2, 2, 4.
      queue.push(...Array(count).fill(2), 4);
      return count;
    },
    q9_session_game_frame: () => frames,
    // Bits 16 to 23 hold the class, here 1, and the low byte the difficulty, here 0. The remaining
    // bit, 0x100, marks an expansion game.
    q9_session_game_flags: () => 0x010100,
    q9_session_character_name: () => "",
    q9_local_q9gs_refused(count: bigint) {
      // The count goes out through the caller's cell as a little-endian 1; the returned address
      // points to one record of opcode and result.
      fake.write(count, Uint8Array.of(1, 0, 0, 0));
      return fake.place(new Uint8Array(Int32Array.of(0x77, -1).buffer));
    },
    q9_local_q9gs_dropped: () => 0,
    q9_local_q9gs_close: () => 0,
  });
  return { ...fake, received };
}

test("a connection that is not open asks nothing of the engine", async () => {
  const { module, calls, blocks } = engineWithGame({ hasGame: false });
  const transport = localGameTransport(module);
  assert.deepEqual([transport.isOpen, transport.send([1]), transport.pump(), transport.tick(1)], [false, false, 0, 0]);
  // Checked before `ready`, which does call the engine.
  assert.equal(calls.length, 0);
  await assert.rejects(transport.ready(), /no local game to connect to/);
  // Frees the scratch memory even though the connection never opened.
  transport.close();
  assert.equal(blocks.size, 0);
});

test("packets are answered within the send, frames within the tick", async () => {
  const { module, received, calls, blocks } = engineWithGame();
  const transport = localGameTransport(module);
  await transport.ready();
  const heard: number[][] = [];
  // Subscribed after `ready`, yet the greeting still arrives first.
  transport.onData((bytes) => heard.push([...bytes]));
  transport.send([0x68, 1]);
  assert.equal(transport.tick(2), 3);
  assert.deepEqual(heard, [[0xaf, 0], [0x68], [2, 2, 4]]);
  // The fake starts at frame 40, and the tick ran 2.
  assert.equal(transport.gameTick(), 42);

  // Too long for a client packet, so it is dropped before the engine or the statistics see it,
  // though the send still returns true.
  assert.equal(transport.send(new Uint8Array(2000)), true);
  transport.send([0x77]);
  assert.deepEqual(received, [[0x68, 1]]);
  // The sent packets are 0x68 and 0x77. The server's bytes are 2 of greeting, 1 of echo and 3 from
  // the tick.
  assert.deepEqual(transport.stats(), { sent: 2, taken: 1, refusedSends: 1, serverBytes: 6 });
  assert.deepEqual(transport.refused(), [{ opcode: 0x77, result: -1 }]);

  let closes = 0;
  transport.onClose(() => closes++);
  transport.close();
  transport.close();
  assert.deepEqual([closes, blocks.size, transport.send([1]), transport.refused()], [1, 0, false, []]);
  assert.equal(calls.filter(([name]) => name === "q9_local_q9gs_close").length, 1);
});

test("a local game names its character as a realm would", async () => {
  const { module } = engineWithGame();
  const { local, mcp } = openLocalRealm(module, {} as EngineProtocol);
  assert.deepEqual(local.joined, {
    character: { name: "PLAYER", charClass: 1, flags: 0x20 },
    game: { difficulty: 0 },
    ticket: { token: 0, hash: 0 },
  });
  // Before `connect` there is no connection to ask, so each member gives its fallback.
  assert.deepEqual([mcp, local.pump(), local.gameTick(), local.isOpen()], [null, 0, null, false]);
  const connection = local.connect();
  await connection.ready();
  assert.equal(local.isOpen(), true);
});

test("leaving goes on when the connection can't be released", async () => {
  const steps: string[] = [];
  const release = async () => {
    steps.push("release");
    throw new Error("stuck");
  };
  // The save runs although the release threw, and the release's error still reaches the caller.
  await assert.rejects(exitLocalGame({ release, saveAndExit: () => steps.push("save") }), /stuck/);
  assert.deepEqual(steps, ["release", "save"]);
});

test("a closed connection stays closed, since its engine memory is freed", async () => {
  const { module, calls } = engineWithGame();
  const transport = localGameTransport(module);
  await transport.ready();
  transport.close();
  // Counted after the close, so that its own engine call is left out of the comparison.
  const callsBefore = calls.length;
  await assert.rejects(transport.ready(), /can't be opened again/);
  assert.deepEqual([transport.isOpen, transport.send([1]), calls.length], [false, false, callsBefore]);
});
