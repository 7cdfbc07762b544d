/** The type check fails when one of the marked mistakes is no longer an error. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { callWithBuffer } from "../engine.ts";
import { fakeEngine } from "../testing/fake-engine.ts";

test("a wrong name, argument or result of an export is a type error", () => {
  const { engine, calls } = fakeEngine({ q9_realm_mcp_header: () => 3 });
  // @ts-expect-error: misspelt
  assert.equal(engine.has("q9_realm_mcp_heder"), false);
  // @ts-expect-error: misspelt
  fakeEngine({ q9_realm_mcp_heder: () => 3 });
  // @ts-expect-error: an argument is missing
  engine.call("q9_realm_mcp_header", 1, 16n);
  // @ts-expect-error: an address is a bigint
  engine.call("q9_realm_mcp_header", 1, 2, 16);
  // @ts-expect-error: it returns no address
  engine.address("q9_realm_mcp_header", 1, 2, 16n);
  // @ts-expect-error: an argument is missing
  callWithBuffer(engine, "q9_realm_mcp_header", [1], 16n);

  assert.equal(callWithBuffer(engine, "q9_realm_mcp_header", [1, 2], 16n), 3);
  assert.deepEqual(calls.at(-1), ["q9_realm_mcp_header", 1, 2, 16n]);
});
