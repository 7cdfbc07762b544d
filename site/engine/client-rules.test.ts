/** How the page packs the arguments of the engine's rules and unpacks their results. */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  bindClientRules,
  cellColour,
  orbFill,
  questRecordMode,
  questTabActs,
  setQuestLogStates,
} from "./client-rules.ts";
import { questLogStatesIn, requestLocalQuestLogStates } from "./quest-log-states.ts";
import { type FakeEngine, fakeEngine } from "./testing/fake-engine.ts";

test("a rule fails while no engine is bound", () => {
  bindClientRules(null);
  assert.throws(() => cellColour(1, 2), /client rules are not bound to the engine/);
});

test("finishing an act opens the next act's tab", () => {
  bindClientRules(fakeEngine({ q9_client_quest_tabs: (selected, _, done) => 1 | (1 << selected) | done }).engine);
  assert.deepEqual(questTabActs(4, true, [true, false, false, false]), [1, 2, 4]);
});

test("the quest mode needs the server's state bytes, and hands them over beside the record", () => {
  const { engine } = fakeEngine({
    q9_client_quest_mode: (record, states, word): number =>
      engine.view(Number(record), 96).getUint16(2 * word, true) + engine.view(Number(states), 41).getUint8(40),
  });
  bindClientRules(engine);
  const words = Array.from({ length: 48 }, (_, i) => 1000 + i);
  setQuestLogStates(new Uint8Array(40));
  assert.equal(questRecordMode(words, 3), null);
  setQuestLogStates(new Uint8Array(41).fill(20));
  assert.equal(questRecordMode(words, 3), 1023);
});

test("the quest log's states are found behind other packets, but not behind one of unknown size", () => {
  const states = Uint8Array.from({ length: 41 }, (_, i) => i + 1);
  const stream = Uint8Array.of(0x50, ...new Uint8Array(14), 0x52, ...states);
  assert.deepEqual(
    questLogStatesIn(stream, (at) => (at === 0 ? 15 : 42)),
    states,
  );
  assert.equal(
    questLogStatesIn(stream, (at) => (at === 0 ? -1 : 42)),
    null,
  );
});

test("the engine's own server is asked for the quest log's states, and may refuse", () => {
  const stream = Uint8Array.of(0x50, ...new Uint8Array(14), 0x52, ...new Uint8Array(41).fill(7));
  let refusal = 0;
  const fake: FakeEngine = fakeEngine({
    q9_session_client_packet(packet, length) {
      assert.deepEqual([...fake.read(packet, length)], [0x40]);
      return refusal;
    },
    q9_session_packet_stream: () => fake.place(stream),
    q9_session_packet_stream_length: () => stream.length,
    q9_realm_q9gs_packet_size: (packet) => (fake.read(packet, 1)[0] === 0x50 ? 15 : 42),
  });
  assert.deepEqual(requestLocalQuestLogStates(fake.engine), stream.slice(16));
  refusal = 3;
  assert.equal(requestLocalQuestLogStates(fake.engine), null);
});

test("an orb's owner counts as alive unless the caller says otherwise", () => {
  const { engine, calls } = fakeEngine({ q9_client_orb_fill: () => 2 });
  bindClientRules(engine);
  assert.deepEqual([orbFill(50, 2560, 0), orbFill(50, 2560, 1, false)], [2, 2]);
  assert.deepEqual(
    calls.map(([, ...args]) => args),
    [
      [50, 2560, 0, 1],
      [50, 2560, 1, 0],
    ],
  );
});
