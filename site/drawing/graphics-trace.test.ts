import assert from "node:assert/strict";
import { afterEach, beforeEach, test } from "node:test";
import type { Engine } from "../engine/engine.ts";
import { gCelDraw, gFrame, gLoadingWalk, gUnit } from "./graphics-trace.ts";

let lines: string[];

beforeEach(() => {
  lines = [];
  globalThis.__q9G = lines;
  globalThis.__q9GTick = 7;
});

afterEach(() => {
  for (const name of ["__q9G", "__q9GTick", "__q9GHud", "__q9GEngineWalk", "__q9GWalked", "__q9GLoading"] as const) {
    globalThis[name] = undefined;
  }
});

/** A fake engine: text exports return their name and arguments, number exports the given number. */
const engineWith = (answers: Record<string, string | number>) =>
  ({
    has: (name: string) => name in answers,
    call: (name: string) => answers[name],
    text: (name: string, ...args: number[]) => `${answers[name]}${args.map((value) => value.toString(16)).join(",")}\n`,
  }) as unknown as Engine;

test("calls are written in hexadecimal, with a star for what is no small number", () => {
  gCelDraw(-3, 0x1f, 5);
  gUnit([1, 0x13, 2], 10.5, -2.5);
  globalThis.__q9GHud = false;
  gCelDraw(1, 1, 5);
  globalThis.__q9GWalked = true;
  gUnit([1, 0x13, 2], 0, 0);
  assert.deepEqual(lines, ["7 G 10041 0,0,*,*,1f,*,5,0", "7 G 10041 unit u=1:13:2 at=11,-2"]);
});

test("the loading walk asks the engine for each pair of rooms", () => {
  gLoadingWalk((first, second, opening) => `f ${first},${second},${opening}\n\n`, 2, [[3, 4]]);
  const bodies = [
    "f 0,0,1",
    "10083 0,9,1",
    "10043 1,1",
    "10043 1,1",
    "f 3,4,0",
    "10022 0,0,*",
    "10061 0,0,*",
    "10061 0,0,*",
  ];
  assert.deepEqual(
    lines,
    bodies.map((body) => `7 G ${body}`),
  );
});

test("a frame's calls come from the engine, around its own walk through the rooms", () => {
  gFrame(engineWith({ q9_client_frame_g: "frame " }), 0, 0x273c);
  assert.equal(globalThis.__q9GHud, true);
  globalThis.__q9GEngineWalk = true;
  const walking = engineWith({
    q9_client_frame_g: "10047 8,0\n10013 8,0,",
    q9_session_room_walk_g: "rooms ",
    q9_dg_flag8: 0,
    q9_client_frame_tail_g: "tail ",
    q9_client_frame_outer_g: "outer ",
    q9_session_level_rain: -1,
    q9_session_level_drawedges: 2,
    q9_session_view_y: 5,
  });
  gFrame(walking, 0);
  assert.deepEqual([globalThis.__q9GHud, globalThis.__q9GWalked], [false, true]);
  globalThis.__q9GTick = 8;
  gFrame(walking, 1);
  assert.deepEqual([globalThis.__q9GHud, globalThis.__q9GWalked], [true, false]);
  assert.deepEqual(lines, [
    "7 G frame 0,1,0,1,ff,0,0,164c0,22,1720,8,273c,1,0",
    "7 G 10047 0,0",
    "7 G 10013 0,0,0,1,0,1,ff,0,0,5,22,1720,8,0,0,1",
    "7 G rooms 0",
    "8 G tail 0,8,0",
    "8 G 10047 8,0",
    "8 G 10013 8,0,1,1,0,1,ff,0,0,5,22,1720,8,0,0,1",
    "8 G outer 0,8",
  ]);
});
