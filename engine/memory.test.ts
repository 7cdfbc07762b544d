import assert from "node:assert/strict";
import { test } from "node:test";
import { createMemory } from "./memory.ts";

test("blocks never overlap, whatever the order they come and go in", () => {
  const memory = createMemory();
  const live: { address: number; size: number; mark: number }[] = [];
  let seed = 1;
  const random = (below: number) => {
    seed = (Math.imul(seed, 1103515245) + 12345) >>> 0;
    return (seed >>> 8) % below;
  };

  for (let step = 0; step < 4000; step++) {
    if (live.length > 0 && random(5) < 2) {
      const [block] = live.splice(random(live.length), 1);
      const { address, size, mark } = block!;
      assert.ok(memory.HEAPU8.subarray(address, address + size).every((byte) => byte === mark));
      memory.free(address);
    } else {
      const size = random(random(20) === 0 ? 400_000 : 400);
      const address = memory.malloc(size);
      assert.ok(address > 0 && address % 16 === 0);
      memory.HEAPU8.fill(step & 0xff, address, address + size);
      live.push({ address, size, mark: step & 0xff });
    }
  }
  const grown = memory.HEAPU8.length;
  for (const { address } of live) memory.free(address);

  // All pieces have joined again: one block takes the whole heap but its first 16 bytes.
  const all = memory.malloc(grown - 16);
  assert.equal(memory.HEAPU8.length, grown);
  memory.free(all);
  assert.throws(() => memory.free(all), /nothing is allocated/);
});

test("growth keeps what the heap holds", () => {
  const buffers: SharedArrayBuffer[] = [];
  const memory = createMemory((buffer) => buffers.push(buffer));
  const text = memory.placeText("Kilnmoor – ÿc4");
  memory.malloc(memory.HEAPU8.length);
  assert.equal(buffers.length, 2);
  assert.equal(memory.HEAPU8.buffer, buffers[1]);
  assert.equal(memory.text(text), "Kilnmoor – ÿc4");
});

test("a text too long for its buffer is cut between two characters", () => {
  const memory = createMemory();
  const at = memory.place(new Uint8Array(8).fill(0x2a));
  memory.writeText(at, 6, "abcé€");
  assert.equal(memory.text(at), "abcé");
  assert.deepEqual([...memory.HEAPU8.subarray(at + 6, at + 8)], [0x2a, 0x2a]);
});
