import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { TRACE_MONSTER } from "../../engine/records/diagnostics.ts";
import { playing } from "../testing/fake-shell.ts";
import { traceFrameEnd, traceFrameStart } from "./frame-graphics-trace.ts";

test("a trace begins with the loading screen's walk past the monsters near the hero, and only once", (t) => {
  const listed: number[] = [];
  const { shell, session, fake } = playing({
    q9_session_hero_near_rooms: () => 3,
    q9_client_loading_pairs(list, count) {
      const monsters = new DataView(fake.read(list, count * TRACE_MONSTER.size).buffer);
      for (let i = 0; i < count; i++) listed.push(TRACE_MONSTER.read(monsters, i * TRACE_MONSTER.size).class);
      return "a:10 0x20:b ff:ff";
    },
    q9_client_loading_g: (opening, first, second) => `step ${opening},${first},${second}`,
    q9_session_client_assign_g: () => "assign",
    q9_client_frame_g: (phase) => `frame ${phase}`,
  });
  const entities = [
    { id: 1, type: 0, x: 100, y: 100 },
    { id: 2, type: 1, classId: 19, x: 140, y: 60 },
    { id: 3, type: 1, classId: 20, x: 141, y: 100 },
  ];
  session.snapshot = () => normalizeSnapshot({ entities });
  const frame = () => {
    traceFrameStart(shell);
    traceFrameEnd(shell);
    return globalThis.__q9G?.map((line) => line.replace("0 G ", ""));
  };

  frame();
  assert.deepEqual(fake.calls, [], "without a list nothing is traced");
  globalThis.__q9G = [];
  t.after(() => (globalThis.__q9G = null));
  const first = frame() ?? [];
  assert.deepEqual(first.slice(0, 5), ["step 1,0,0", "10083 0,3,1", "10043 1,1", "step 0,10,16", "step 0,32,11"]);
  assert.deepEqual([first.length, listed, fake.blocks.size], [10, [19], 0]);
  assert.deepEqual(frame()?.slice(first.length), ["assign", "frame 0", "frame 1"]);
});
