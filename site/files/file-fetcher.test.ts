import assert from "node:assert/strict";
import { test } from "node:test";
import { createFileFetcher } from "./file-fetcher.ts";
import { buildMpq } from "./mpq-build.ts";

test("waits for the first file that an archive holds, and for nothing when none does", async () => {
  const archive = (files: Readonly<Record<string, number>>) =>
    buildMpq(Object.entries(files).map(([name, size]) => ({ name, data: new Uint8Array(size) })));
  const mounted: Readonly<Record<string, Uint8Array>> = {
    "/retail/q9xmusic.mpq": archive({ "song.wav": 5 }),
    "/retail/q9music.mpq": archive({ "song.wav": 6, "title.wav": 7 }),
  };
  const fetched: string[] = [];
  Object.assign(globalThis, {
    StreamFS: {
      async fetched(path: string, _pos: number, len: number) {
        if (!mounted[path] || len === 7) throw new Error("no answer");
        fetched.push(`${path} ${len}`);
      },
      readAt: (path: string, pos: number, len: number) => mounted[path]!.slice(pos, pos + len),
    },
  });
  const fetchFirst = createFileFetcher();
  await fetchFirst(["nowhere.wav"]);
  fetched.length = 0;
  await fetchFirst(["nowhere.wav", "song.wav", "title.wav"]);
  assert.deepEqual(fetched, ["/retail/q9xmusic.mpq 5"]);
  await fetchFirst(["title.wav"]);
});
