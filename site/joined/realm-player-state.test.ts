import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../engine/parsers/session-snapshot.ts";
import type { JoinedPlayer } from "../online/protocol/players.ts";
import { createRealmPlayerReassignFade } from "./realm-player-reassign-fade.ts";
import { realmCameraCentre, realmScenePlayers, selectPlayerRenderSource } from "./realm-player-state.ts";

const player = (change: Partial<JoinedPlayer> = {}) =>
  ({ active: true, guid: 7, x: 5, y: 6, clientRoomActive: true, clientRoomLevel: 1, ...change }) as JoinedPlayer;

test("a joined game draws its client's hero or nobody, never the session's", () => {
  const snapshot = normalizeSnapshot({ mode: 1, player: { x: 90, y: 90 } });
  const joinedSource = (hero: JoinedPlayer | null) => selectPlayerRenderSource(snapshot, {}, { player: hero, act: 1 });
  const centreOf = (hero: JoinedPlayer) => realmCameraCentre(joinedSource(hero));
  assert.deepEqual(centreOf(player()), { x: 5.5, y: 6.5 });
  assert.deepEqual(centreOf(player({ preciseX: 5.25, preciseY: 6.75 })), { x: 5.25, y: 6.75 });
  for (const hidden of [null, player({ active: false }), player({ clientRoomActive: false }), player({ x: 0, y: 0 })]) {
    assert.equal(joinedSource(hidden).source, "none");
  }
  const local = selectPlayerRenderSource(snapshot, { presentationMode: 3 }, null);
  assert.deepEqual([local.source, local.x, local.renderState?.mode], ["local", 90, 3]);
});

test("the scene shows the players of the hero's level, and always the hero", () => {
  const roster = [player({ clientRoomLevel: 0 }), player({ guid: 8 }), player({ guid: 9, clientRoomLevel: 2 })];
  const shown = (hero: JoinedPlayer) => realmScenePlayers(roster, hero).map(({ guid }) => guid);
  assert.deepEqual(shown(player()), [8, 7]);
  assert.deepEqual(shown(player({ clientRoomLevel: 3 })), [7]);
  assert.deepEqual(shown(player({ clientRoomActive: false })), []);
});

test("only a flagged reassignment of the known hero fades, for half a second", () => {
  const alphasAfter = (change: Partial<JoinedPlayer>, heroGuid = 7) => {
    const fade = createRealmPlayerReassignFade();
    fade.installRoster([player({ reassignments: 2 })]);
    fade.observe([player({ reassignments: 3, reassignValue: 1, ...change })], player({ guid: heroGuid }), 1000);
    return [1000, 1250, 1500].flatMap((time) => fade.drawState(time, 800, 600)?.alpha ?? []);
  };
  assert.deepEqual(alphasAfter({}), [255, 127]);
  assert.deepEqual([alphasAfter({ reassignValue: 0 }), alphasAfter({}, 8), alphasAfter({ guid: 8 }, 8)], [[], [], []]);
});

test("a queued fade starts with the first frame that has a size", () => {
  const fade = createRealmPlayerReassignFade();
  fade.queue();
  assert.equal(fade.drawState(0, 0, 600), null);
  assert.deepEqual(fade.drawState(9000, 800, 600), { x: 0, y: 0, width: 800, height: 553, color: "#000", alpha: 255 });
});
