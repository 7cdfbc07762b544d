import assert from "node:assert/strict";
import { test } from "node:test";
import { Q9_SESSION_UNIT_OVERLAY, Q9_SESSION_UNIT_STATE } from "../../engine/records/session-world.ts";
import type { UnitDraft } from "../../engine/session/read-units.ts";
import { MONSTER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import { joinBytes } from "../../lib/record.ts";
import type { StateFx } from "../../world/effects/state-fx.ts";
import type { UnitOverlayEffect } from "../../world/effects/unit-overlay-fx.ts";
import { playing } from "../testing/fake-shell.ts";
import { addUnitOverlays } from "./session-overlays.ts";

const monster = (fields: Partial<UnitDraft> = {}): UnitDraft => ({
  id: 5,
  type: UNIT_TYPE.monster,
  kind: "monster",
  classId: 19,
  mode: MONSTER_MODE.NU,
  x: 0,
  y: 0,
  lastHitClass: 2,
  ...fields,
});

/** A game in which monster 5 holds the states 1 and 11, and the object with the same id the state 7 and an overlay. */
function game() {
  const states = [
    { type: UNIT_TYPE.monster, id: 5, stateId: 1 },
    { type: UNIT_TYPE.object, id: 5, stateId: 7 },
    { type: UNIT_TYPE.monster, id: 5, stateId: 11 },
  ];
  const { shell, fake } = playing({
    q9_session_unit_state_count: () => states.length,
    q9_session_unit_states: (): bigint =>
      fake.place(joinBytes(states.map((state) => Q9_SESSION_UNIT_STATE.bytes(state)))),
    q9_session_unit_overlay_count: () => 1,
    q9_session_unit_overlays: (): bigint =>
      fake.place(Q9_SESSION_UNIT_OVERLAY.bytes({ type: UNIT_TYPE.object, id: 5, overlayId: 3 })),
  });
  const hits: number[] = [];
  const stateFx: Partial<StateFx> = {
    hit: (_key, _tick, hitClass) => hits.push(hitClass),
    update: () => [],
    retain() {},
  };
  shell.chrome.stateFx = stateFx as StateFx;
  shell.chrome.unitOverlayFx = {
    update: (_tick, carried) =>
      carried.map(({ type, id, overlayId }) => ({ type, id, age: overlayId }) as UnitOverlayEffect),
  };
  return { shell, hits };
}

test("states and overlays go to the unit of their type and id", () => {
  const units = [monster(), monster({ type: UNIT_TYPE.object }), monster({ id: 6 })];
  addUnitOverlays(game().shell, units, 0);
  assert.deepEqual(
    units.map(({ states, overlay }) => [states, overlay?.age]),
    [
      [new Set([1, 11]), undefined],
      [undefined, 3],
      [undefined, undefined],
    ],
  );
});

test("a hit shows once: by the server's message, or else when a known monster staggers", () => {
  const staggering = { mode: MONSTER_MODE.GH };
  const cases: [name: string, reads: (Partial<UnitDraft> | null)[], hitClasses: number[]][] = [
    ["staggers", [{}, staggering, staggering], [2]],
    ["has a message too", [{}, { ...staggering, hitPacketClass: 9 }], [9]],
    ["is first seen staggering", [staggering], []],
    ["comes back into view staggering", [{}, null, staggering], []],
    ["starts to walk", [{}, { mode: MONSTER_MODE.WL }], []],
  ];
  for (const [name, reads, hitClasses] of cases) {
    const { shell, hits } = game();
    for (const [tick, fields] of reads.entries()) addUnitOverlays(shell, fields ? [monster(fields)] : [], tick);
    assert.deepEqual(hits, hitClasses, name);
  }
});
