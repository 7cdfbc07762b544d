import assert from "node:assert/strict";
import { test } from "node:test";
import { type FakeEngine, fakeEngine } from "../../engine/testing/fake-engine.ts";
import { engineAutomapSource } from "./source.ts";

test("the session's geometry is read for one level, and is empty while that is not built", () => {
  const words = (...values: number[]) => fake.place(new Uint8Array(Int32Array.from(values).buffer));
  const fake: FakeEngine = fakeEngine({
    q9_session_level_type: () => 3,
    q9_session_room_count: () => 2,
    q9_session_rooms: () => words(0, 2, 1, 1, 1, 1, 0, 0, 0, 1, 40, 200, 240, 40, 35, 0, 0, 0),
    q9_session_level_rect: (level) => (level === 40 ? words(200, 240, 280, 300) : 0n),
    q9_session_level_picked_file: (level) => (level === 40 ? 0 : -1),
    q9_session_seam_edges: (level) => (level === 40 ? 1 : 0),
    q9_session_seam_edge_data: () => words(1, -2, 3, 4),
  });
  const source = engineAutomapSource(fake.engine);
  const geometry = (level: number) => [source.rooms(level), source.levelRect(level), source.pickedFile(level)];
  assert.equal(source.levelType(), 3);
  assert.deepEqual(geometry(40), [[{ x: 200, y: 240, w: 40, h: 35 }], { x: 200, y: 240, w: 280, h: 300 }, 0]);
  assert.deepEqual(geometry(75), [[], { x: 0, y: 0, w: 0, h: 0 }, null]);
  assert.deepEqual([source.seamEdges(40), source.seamEdges(75)], [[[1, -2, 3, 4]], []]);
});
