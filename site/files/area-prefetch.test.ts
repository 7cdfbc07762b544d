import assert from "node:assert/strict";
import { test } from "node:test";
import { nextTask } from "../lib/next-task.ts";
import { createAreaPrefetch } from "./area-prefetch.ts";

const table = (...rows: string[]) => rows.map((row) => row.replaceAll(",", "\t")).join("\r\n");
const SHEETS: Readonly<Record<string, string>> = {
  "Levels.txt": table(
    `Id,LevelType,Vis0${",".repeat(8)}mon1,mon2`,
    `1,1,2,0${",".repeat(7)}rat,rat`,
    "2,2,1",
    "3,3",
    "4,3",
  ),
  "LvlTypes.txt": table("Id,File 1,File 2", "1,act1/town.dt1,0", "2,field.dt1", "3,crypt.dt1"),
  "monstats.txt": table("Id,Code,npc", "rat,RT", "smith,SM,1", "smith's twin,SM,1"),
  "SoundEnviron.txt": "",
  "Sounds.txt": "",
};

type Arrival = (file: string, signal?: AbortSignal) => Promise<unknown>;

function prefetching(sheets = SHEETS, arrival: Arrival = async () => {}) {
  const state = {
    indexed: false,
    reads: 0,
    fetched: [] as string[],
    warmed: [] as string[],
    preloaded: [] as string[],
  };
  const name = (path: string) => path.slice(path.lastIndexOf("\\") + 1);
  async function fetcher([path = ""]: readonly string[], signal?: AbortSignal): Promise<boolean> {
    state.fetched.push(name(path));
    await arrival(name(path), signal);
    return signal?.aborted !== true;
  }
  const prefetch = createAreaPrefetch({
    read(path) {
      state.reads++;
      const text = sheets[name(path)];
      if (text === undefined) throw new Error("no such file");
      return new TextEncoder().encode(text);
    },
    fetcher: Object.assign(fetcher, {
      isIndexed: () => state.indexed,
      holds: () => true,
      namesIn: async (folder: string) => ["town.ds1", "town.dt1"].map((file) => `${folder}${file}`),
      warm: async (path: string) => void state.warmed.push(name(path)),
      byRange: async () => null,
    }),
    songOf(level) {
      if (level === 2) throw new Error("broken row");
      return level === 1 ? "town.wav" : undefined;
    },
    preload: (path) => state.preloaded.push(name(path)),
  });
  return { state, prefetch };
}

const layoutsOf = (code: string) => ["NU", "WL", "A1", "GH", "DT", "DD"].map((mode) => `${code}${mode}hth.cof`);
const RARE_LAYOUTS = ["A2", "BL", "SC", "S1", "S2", "S3", "S4", "KB", "SQ", "RN"].map((mode) => `RT${mode}hth.cof`);
const RAT = ["RTtrlitnuHTH.dcc", "RTtrlitnu1HS.dcc", ...RARE_LAYOUTS];
const TOWN_AND_FIELD = ["town.dt1", ...RAT, "town.wav", "field.dt1"];

test("once the archives are indexed, a level, its neighbours and its exits are fetched once each", async () => {
  const { state, prefetch } = prefetching();
  prefetch.tick(1, [3]);
  assert.deepEqual(state.warmed, []);
  state.indexed = true;
  prefetch.tick(1, [3]);
  assert.deepEqual(state.preloaded, []);
  assert.deepEqual(state.fetched, layoutsOf("RT"));
  prefetch.tick(2);
  assert.deepEqual(state.preloaded, [], "nothing is read that is still on its way");
  await nextTask();
  prefetch.tick(2);
  prefetch.tick(2);
  assert.deepEqual(state.warmed, [...TOWN_AND_FIELD, "crypt.dt1"]);
  assert.deepEqual(state.preloaded, ["town.dt1", "field.dt1"]);
  state.fetched = [];
  for (let i = 0; i < 2; i++) prefetch.tick(2, [], ["RT", "GU", "GU"]);
  assert.deepEqual(state.fetched, layoutsOf("GU"), "a hireling is in no level's table");
});

test("warming a town ahead of a game includes its neighbours", async () => {
  const { state, prefetch } = prefetching();
  await prefetch.warm([1]);
  assert.deepEqual(state.warmed, TOWN_AND_FIELD);
});

test("a level's tiles, maps and people are waited for, after the tables that name them", async () => {
  const { state, prefetch } = prefetching();
  await prefetch.fetchLevel(1, new AbortController().signal);
  assert.deepEqual(state.fetched.slice(Object.keys(SHEETS).length), [
    ...["town.dt1", "field.dt1", "town.ds1", "town.ds1"],
    "SMNUhth.cof",
  ]);
});

test("who leaves while a level comes frees the line from it", async () => {
  const leaving = new AbortController();
  const { prefetch } = prefetching(SHEETS, async (file, signal) => {
    if (file !== "town.dt1") return;
    leaving.abort();
    assert.ok(signal?.aborted, "the download ends");
  });
  assert.equal(await prefetch.fetchLevel(1, leaving.signal), false);
});

test("missing tables are logged once and not read again", async (t) => {
  const log = t.mock.method(console, "log", () => {});
  const { state, prefetch } = prefetching({});
  prefetch.tick(1);
  prefetch.tick(1);
  await prefetch.warm([1]);
  assert.deepEqual([state.reads, log.mock.callCount()], [1, 1]);
});
