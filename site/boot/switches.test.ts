import assert from "node:assert/strict";
import { test } from "node:test";
import { bootSwitches, withoutFeatures } from "./switches.ts";

test("switches are read from the query, and have defaults", () => {
  assert.deepEqual(bootSwitches(""), {
    unsupported: undefined,
    deadlineMs: 15000,
    bootArchiveUrl: "smoke.mpq",
    noRetail: false,
  });
  assert.deepEqual(bootSwitches("?as=player&bootDeadline=0&bootUrl=far%2Fsmoke.mpq&noRetail=1&unsupported=memory64"), {
    unsupported: "memory64",
    deadlineMs: 1,
    bootArchiveUrl: "far/smoke.mpq",
    noRetail: true,
  });
});

test("an unsupported browser is simulated by removing features", () => {
  const real = { crossOriginIsolated: true, memory64: true, canvasReads: true, secureContext: true, supported: true };
  const cases = [
    ["1", false, false, true],
    ["memory64", true, false, true],
    ["insecure", false, true, false],
    ["insecure,memory64", false, false, false],
    ["something", true, true, true],
  ] as const;
  for (const [tokens, crossOriginIsolated, memory64, secureContext] of cases) {
    const acted = withoutFeatures(real, tokens);
    assert.deepEqual(acted, { ...real, crossOriginIsolated, memory64, secureContext, supported: false }, tokens);
  }
});
