import assert from "node:assert/strict";
import { test } from "node:test";
import { MAX_CACHED_BYTES } from "../lib/bounded-cache.ts";
import { createEffectFiles } from "./sound-output.ts";

test("sounds stay loaded while there is room, and the one heard longest ago goes first", async () => {
  const loaded: string[] = [];
  const buffer = { numberOfChannels: 2, length: MAX_CACHED_BYTES / 2 / 2 / 4 } as AudioBuffer;
  const files = createEffectFiles({
    async load(path) {
      loaded.push(path!.at(-1)!);
      return { path: path!, buffer };
    },
  });
  await Promise.all([files.load("a"), files.load("a")]);
  for (const file of ["b", "a", "c", "a", "b"]) await files.load(file);
  assert.deepEqual(loaded, ["a", "b", "c", "b"]);
});
