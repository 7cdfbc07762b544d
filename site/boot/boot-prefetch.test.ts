import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import { BOOT_MOVIES } from "../files/boot-movies.ts";
import { buildMpq } from "../files/mpq-build.ts";
import { MPQ_HEADER, MPQ_MAGIC } from "../files/mpq-index.ts";
import { prefetchTables } from "./boot-prefetch.ts";

const BOOT = { url: "smoke.mpq", size: 100 };

/** A cache over archives in memory, which only hands out what was fetched before. */
let requested: string[];
let known: Map<string, Uint8Array>;
let failing: string | undefined;

beforeEach(() => {
  requested = [];
  known = new Map();
  failing = undefined;
  const fetched = new Set<string>();
  Object.assign(globalThis, {
    StreamFS: {
      register: (path: string, url: string) => requested.push(`${path} from ${url}`),
      warm: (path: string, pos: number, len: number) => StreamFS.fetched(path, pos, len),
      async fetched(path: string, pos: number, len: number) {
        requested.push(`${path} ${pos}+${len}`);
        if (path === failing) throw new Error("no answer");
        fetched.add(`${path} ${pos}+${len}`);
      },
      readAt(path: string, pos: number, len: number) {
        assert.ok(fetched.has(`${path} ${pos}+${len}`), `${path} ${pos}+${len} would block`);
        return known.get(path)?.slice(pos, pos + len);
      },
    },
  });
});

function archive(f: string, files: Readonly<Record<string, number>>) {
  const bytes = buildMpq(Object.entries(files).map(([name, size]) => ({ name, data: new Uint8Array(size) })));
  known.set(`/retail/${f}`, bytes);
  return { f, size: bytes.length };
}

test("what the engine reads at its start comes first, then each film from the first archive that holds it", async () => {
  const [{ path: film }, { path: nextFilm }] = BOOT_MOVIES;
  const archives = [
    archive("patch_q9.mpq", { "(listfile)": 5 }),
    archive("q9xvideo.mpq", { "(listfile)": 7, [film]: 1100, [nextFilm]: 1200 }),
    archive("q9video.mpq", { "(listfile)": 11, [film]: 1300 }),
  ];
  await prefetchTables(BOOT, archives);
  await new Promise(setImmediate);
  const files = requested.filter((request) => /\+(5|7|11|100|1.00)$/.test(request));
  assert.deepEqual(files.slice(0, 4).sort(), [
    "/retail/patch_q9.mpq 32+5",
    "/retail/q9video.mpq 32+11",
    "/retail/q9xvideo.mpq 32+7",
    "/smoke.mpq 0+100",
  ]);
  assert.deepEqual(files.slice(4), ["/retail/q9xvideo.mpq 39+1100", "/retail/q9xvideo.mpq 1139+1200"]);
});

test("what is no archive, or names a table that is too large, gives its first 32 bytes and nothing more", async () => {
  for (const header of [{}, { magic: MPQ_MAGIC, hashCount: 16, blockCount: 2 ** 20 + 1 }]) {
    requested = [];
    known.set("/retail/q9exp.mpq", MPQ_HEADER.bytes(header));
    await prefetchTables(BOOT, [{ f: "q9exp.mpq", size: 2 ** 28 }]);
    assert.deepEqual(
      requested.filter((request) => request.startsWith("/retail/q9exp.mpq ")),
      ["/retail/q9exp.mpq from retail/q9exp.mpq", "/retail/q9exp.mpq 0+32"],
    );
  }
});

test("a failure ends the prefetch, not the boot", async () => {
  for (failing of ["/smoke.mpq", "/retail/q9data.mpq"]) {
    await prefetchTables(BOOT, [archive("q9data.mpq", {}), archive("q9exp.mpq", {})]);
  }
});
