import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { PARTY_NONE } from "../skar-roster.ts";
import { hitTest, type OwnState, type PartyRow, REL } from "./party-rules.ts";
import { type PartyHost, tooltipFor } from "./party-tips.ts";

/** Controls of the first row. */
const [HOSTILE, LOOT, BUTTON] = [
  [100, 150],
  [330, 140],
  [280, 140],
] as const;

function tipAt(point: readonly [number, number], host: PartyHost, row: Partial<PartyRow>, own: Partial<OwnState> = {}) {
  const player = { name: "", level: 20, party: PARTY_NONE };
  const other = { ...player, id: 2, cls: 0, flags: 0, relation: REL.NONE, hostile: false, hostileToMe: false };
  const view = { rows: [{ ...other, ...row }], own: { ...player, id: 1, inTown: true, ...own } };
  return tooltipFor(hitTest(...point, view), view, point, host);
}

test("a tip says what a click would do, or why it is refused", () => {
  const { engine } = fakeEngine({});
  assert.deepEqual(tipAt(HOSTILE, engine, {}), { lines: [4106, 4107], x: 160 });
  assert.deepEqual(tipAt(HOSTILE, engine, { flags: 8 })?.lines, [4108, 4109]);
  assert.deepEqual(tipAt(HOSTILE, engine, { level: 3 }, { inTown: false })?.lines, [4122]);
  assert.deepEqual(tipAt(HOSTILE, engine, {}, { inTown: false }), { lines: [4121], x: 110 });
  assert.deepEqual(tipAt(LOOT, engine, { flags: 1 })?.lines, [4112, 4113]);
  assert.deepEqual(tipAt(BUTTON, engine, { relation: REL.INVITES_ME })?.lines, [4102, 4103]);
});

test("an engine with a party routine is told the players, and words the tips of the boxes", () => {
  /** Kind, string, unused, x or y, colour. */
  let operations = [
    [0, 0, 0, 171, 0],
    [2, 9, 9, 9, 9],
    [1, 501, 0, 80, 4],
    [1, 502, 0, 96, 0],
  ];
  const { engine, calls } = fakeEngine({
    q9_client_party_host_begin() {},
    q9_client_party_host_add() {},
    q9_client_party_host_build() {},
    q9_client_party_host_tip: () => operations.length,
    q9_client_party_host_op: (operation, field) => operations[operation]![field]!,
  });
  assert.deepEqual(tipAt(LOOT, engine, { level: 7, flags: 5 }), { lines: [501, 502], x: 171, colour: 4 });
  assert.deepEqual(calls.slice(0, 5), [
    ["q9_client_party_host_begin", 80, 60, 1, 1],
    ["q9_client_party_host_add", 20, PARTY_NONE, 0, 1],
    ["q9_client_party_host_add", 7, PARTY_NONE, 5, 2],
    ["q9_client_party_host_build"],
    ["q9_client_party_host_tip", ...LOOT],
  ]);
  operations = [];
  assert.equal(tipAt(LOOT, engine, {}), null);
  assert.deepEqual(tipAt(BUTTON, engine, {})?.lines, [4100, 4101]);
});
