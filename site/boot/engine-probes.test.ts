import assert from "node:assert/strict";
import { test } from "node:test";
import { type FakeEngine, fakeEngine } from "../engine/testing/fake-engine.ts";
import { createEngineProbes } from "./engine-probes.ts";

const bytesOf = (...words: number[]) => new Uint8Array(Uint32Array.from(words).buffer);

test("a probe pins its inputs first, and reads unsigned results after the call that made them", () => {
  let pinned = 0;
  let seed = [0, 0];
  const { engine } = fakeEngine({
    q9_client_15b0_pin(base, count) {
      pinned = base + count;
    },
    q9_client_15b0: (index) => pinned + index,
    q9_client_18d0(low, high) {
      seed = [high, low];
      return -1;
    },
    q9_client_18d0_seed: (word) => seed[word]!,
  });
  const probes = createEngineProbes(engine);
  assert.equal(probes.client15b0(1, 20), 4096 + 21);
  assert.deepEqual(probes.client18d0(1, 2, 0, 0), [2, 1, 0xffffffff]);
});

test("words cross engine memory in both directions, and the memory is freed", () => {
  const fake: FakeEngine = fakeEngine({
    q9_prng_check: (low, high, _max, count, out) => fake.write(out, bytesOf(high, low, count)),
    q9_interact_count_check: (fields, count) => new Uint32Array(fake.read(fields, 128).buffer)[count]!,
  });
  const probes = createEngineProbes(fake.engine);
  assert.deepEqual(probes.prng(1, 0xfffffffe, 9, 3), [0xfffffffe, 1, 3]);
  assert.deepEqual([probes.interactCount([5, 6], 1), probes.interactCount([5, 6], 31)], [6, 0]);
  assert.equal(fake.blocks.size, 0);
});
