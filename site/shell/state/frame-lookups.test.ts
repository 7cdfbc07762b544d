import assert from "node:assert/strict";
import { test } from "node:test";
import { createFrameLookups, type ReadAhead } from "./frame-lookups.ts";

test("a key that is asked for in every frame is read live once, and dropped with the frame that doesn't ask", () => {
  const lookups = createFrameLookups();
  const live: number[] = [];
  /** What a frame's reads give, for the keys that the last frame has asked for. */
  const readAhead = (): ReadAhead => ({
    langIdx: new Map([...lookups.nextFrame().langIdx].map((key) => [key, `ahead ${key}`])),
  });
  const draw = (...keys: number[]) => {
    const ahead = readAhead();
    return keys.map((key) => lookups.find("langIdx", key, ahead, () => `live ${live.push(key)}`));
  };
  assert.deepEqual(draw(7), ["live 1"]);
  assert.deepEqual(draw(7, 8), ["ahead 7", "live 2"]);
  assert.deepEqual(draw(8), ["ahead 8"]);
  assert.deepEqual(draw(7, 8), ["live 3", "ahead 8"]);
  assert.equal(
    lookups.find("langIdx", 7, null, () => "no engine yet"),
    "no engine yet",
  );
});
