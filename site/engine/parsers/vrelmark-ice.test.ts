import assert from "node:assert/strict";
import { test } from "node:test";
import { VRELMARK_MISSILE_RECORD } from "../records/sprites.ts";
import { fakeEngine } from "../testing/fake-engine.ts";
import { vrelmarkClient } from "./vrelmark-ice.ts";

test("the client's shards replace the server's, where the engine keeps any", () => {
  const units = [
    { kind: "missile", id: 1, classId: 162 },
    { kind: "monster", id: 2, classId: 162 },
    { kind: "missile", id: 3, classId: 166 },
  ];
  const { engine } = fakeEngine({
    q9_client_vrelmark_missile_count: () => 1,
    q9_client_vrelmark_missiles: () => BigInt(address),
  });
  const address: number = engine.alloc(VRELMARK_MISSILE_RECORD.size);
  engine.write(address, VRELMARK_MISSILE_RECORD.bytes({ id: 5, classId: 160 }));
  assert.deepEqual(
    vrelmarkClient(engine, units).map(({ id }) => id),
    [2, 3, 0x80000005],
  );
  assert.deepEqual(vrelmarkClient(fakeEngine({}).engine, units), units);
});
