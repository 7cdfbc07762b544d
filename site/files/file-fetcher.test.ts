import assert from "node:assert/strict";
import { test } from "node:test";
import { openArchive } from "../../engine/files/archive.ts";
import { encrypted, packed } from "../../sample/writers/mpq-forms.ts";
import { FAILURE_MS } from "../lib/memo.ts";
import { createFileFetcher } from "./file-fetcher.ts";
import { buildMpq } from "./mpq-build.ts";

test("waits for the first file that an archive holds, and for nothing when none does", async () => {
  const archive = (files: Readonly<Record<string, number>>) =>
    buildMpq(Object.entries(files).map(([name, size]) => ({ name, data: new Uint8Array(size) })));
  const mounted: Readonly<Record<string, Uint8Array>> = {
    "/retail/q9xmusic.mpq": archive({ "song.wav": 5 }),
    "/retail/q9music.mpq": archive({ "song.wav": 6, "title.wav": 7 }),
    "/retail/q9xtalk.mpq": archive({ "farewell.wav": 8 }),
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
  await fetchFirst(["farewell.wav"]);
  assert.equal(fetched.at(-1), "/retail/q9xtalk.mpq 8");
});

test("a file counts as here once it is cached, or once it is certain that no archive holds it", async (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  const archive = buildMpq([{ name: "a", data: new Uint8Array(9) }]);
  let hasLine = false;
  let isCached = false;
  Object.assign(globalThis, {
    StreamFS: {
      async fetched(path: string) {
        if (!hasLine && path.includes("q9data")) throw new Error("no answer");
      },
      readAt: (_: string, pos: number, len: number) => archive.slice(pos, pos + len),
      holds: () => isCached,
    },
  });
  const fetcher = createFileFetcher();
  const state = async () => [await fetcher(["nowhere"]), fetcher.holds("nowhere"), fetcher.holds("a")];
  assert.deepEqual(await state(), [false, false, false]);
  hasLine = true;
  isCached = true;
  now += FAILURE_MS;
  assert.deepEqual(await state(), [true, true, true]);
});

test("lists a folder's files by the archives' own lists, which must have come, and does without a damaged one", async () => {
  const archive = (...names: string[]) =>
    buildMpq([packed({ name: "(listfile)", data: new TextEncoder().encode(names.join("\r\n")) })]);
  const damaged = archive("data\\global\\excel\\lost.txt").fill(0xff, 32, 40);
  const mounted: Readonly<Record<string, Uint8Array>> = {
    "/retail/patch_q9.mpq": archive("data\\global\\excel\\Skills.txt", "data\\global\\excel.txt"),
    "/retail/q9exp.mpq": buildMpq([{ name: "unlisted", data: new Uint8Array(9) }]),
    "/retail/q9data.mpq": archive("DATA\\GLOBAL\\EXCEL\\skills.txt", "data\\global\\excel\\levels.bin"),
    "/retail/q9char.mpq": damaged,
  };
  const firstFile = 32;
  let hasLine = false;
  Object.assign(globalThis, {
    StreamFS: {
      async fetched(path: string, pos: number) {
        if (!mounted[path] || (pos === firstFile && !hasLine)) throw new Error("no answer");
      },
      readAt: (path: string, pos: number, len: number) => mounted[path]!.slice(pos, pos + len),
    },
  });
  const { namesIn } = createFileFetcher();
  assert.equal(await namesIn("data\\global\\excel\\"), null);
  hasLine = true;
  assert.deepEqual(await namesIn("data\\global\\excel\\"), [
    "data\\global\\excel\\skills.txt",
    "data\\global\\excel\\levels.bin",
  ]);
});

test("a film that is read range by range never waits, however its archive stores it", async () => {
  const data = Uint8Array.from({ length: 50_000 }, (_, i) => (i < 30_000 ? i >> 8 : (i * i * 31) >> 3));
  const film = { name: "video\\a.bik", data };
  const { signal } = new AbortController();
  for (const file of [film, packed(film), encrypted(film)]) {
    const archive = buildMpq([{ name: "before", data: new Uint8Array(999) }, file]);
    const isThere = new Uint8Array(archive.length);
    let blocks = 0;
    const readAt = (_: string, pos: number, len: number) => {
      if (isThere.subarray(pos, pos + len).includes(0)) blocks++;
      return archive.slice(pos, pos + len);
    };
    Object.assign(globalThis, {
      StreamFS: {
        readAt,
        fetched: async (_: string, pos: number, len: number) => void isThere.fill(1, pos, pos + len),
      },
    });
    const fetchRange = (await createFileFetcher(["q9video"]).byRange(film.name, signal))!;
    const read = openArchive((pos, len) => readAt("", pos, len))!.open(film.name)!.read;
    for (let at = 0; at < data.length; at += 8192) {
      await fetchRange(at, Math.min(at + 8192, data.length), signal);
      assert.deepEqual(read(at, at + 8192), data.subarray(at, at + 8192));
      if (at === 0) assert.ok(isThere.includes(0), "the rest comes later");
    }
    assert.equal(blocks, 0);
  }
});
