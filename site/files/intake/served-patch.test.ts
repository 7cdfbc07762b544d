import assert from "node:assert/strict";
import { test } from "node:test";
import { knownMpqs, patchShim } from "./served-patch.ts";

test("what the network has dropped is fetched at the next use, and only then", async (t) => {
  const answers: Record<string, string> = {
    "assets/known-mpqs.json": '{"patch_q9":[{}]}',
    "assets/patch-113c.patch": "AAA=",
  };
  const fetched = t.mock.method(globalThis, "fetch", async (url: string) => new Response(answers[url]));
  for (const call of [0, 1]) {
    fetched.mock.mockImplementationOnce(() => Promise.reject(new TypeError("Failed to fetch")), call);
  }
  const sizes = async () => [(await knownMpqs()).patch_q9.length, (await patchShim())?.size];
  assert.deepEqual(
    [await sizes(), await sizes(), await sizes()],
    [
      [0, undefined],
      [1, 2],
      [1, 2],
    ],
  );
  assert.equal(fetched.mock.callCount(), 4);
});
