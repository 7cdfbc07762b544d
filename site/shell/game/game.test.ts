import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { DEFAULT_SESSION_FIXTURES } from "../../engine/session-fixtures.ts";
import { menuEntriesFor } from "../npc/conversation.ts";
import { openPanel } from "../panels/side-panels.ts";
import { engineOf } from "../state/shell.ts";
import { playing } from "../testing/fake-shell.ts";
import { advanceEngine } from "./advance.ts";
import { pointerWorldExact, projectStatic, viewCX } from "./camera.ts";
import { buildMissingChrome, chromeMissing } from "./chrome-builders.ts";
import { startPlayModeGame } from "./enter-session.ts";
import { hasUnidentifiedItem } from "./hero-reads.ts";
import { leaveNativeSession, noSessionNotice } from "./session-lifecycle.ts";
import { markWorldWrites, readWorld } from "./world-read.ts";

test("the hero stands at the anchor, and the pointer's transform undoes the projection", () => {
  const { shell } = playing();
  shell.game.snapshot = normalizeSnapshot({ player: { x: 10, y: 20 } });
  assert.deepEqual(projectStatic(shell, 10.5, 20.5), [400, 292]);
  assert.deepEqual(projectStatic(shell, 10, 20), [400, 284]);
  openPanel(shell, "inventory");
  assert.deepEqual(pointerWorldExact(shell, ...projectStatic(shell, 3.25, 27)), { x: 3.25, y: 27 });
});

test("the world's centre moves to the half that no panel covers", () => {
  const cases = [
    [800, "inventory", 200],
    [800, "hireling", 600],
    [800, "stash", 400],
    [800, "cube", 400],
    [800, "party", 400],
    [1366, "quest", 1025],
  ] as const;
  for (const [width, open, column] of cases) {
    const { shell } = playing({}, width);
    openPanel(shell, open);
    assert.equal(viewCX(shell), column);
  }
});

test("a refused create or save file starts no map and leaks no memory", () => {
  const { session, fake, called } = playing({
    q9_session_create_stream() {},
    q9_session_join_units() {},
    q9_session_join_reveal() {},
    q9_session_create_class: () => 0,
    q9_session_create_from_save: () => 3,
    q9_session_client_map_start() {},
  });
  assert.equal(session.create(DEFAULT_SESSION_FIXTURES[0]!), 0);
  assert.equal(session.createFromSave({ bytes: Uint8Array.of(1, 2), born: 1 }, 0), 3);
  assert.ok(!called().includes("q9_session_client_map_start"));
  assert.equal(fake.blocks.size, 0);
});

test("an arrival is stamped with the tick that changed the level", () => {
  let ticks = 0;
  const { shell } = playing({ q9_session_tick: () => ++ticks, q9_session_player_level: () => (ticks < 3 ? 1 : 2) });
  for (let i = 0; i < 12; i++) advanceEngine(shell, false);
  assert.deepEqual([ticks, shell.game.entryBannerLevel, shell.game.entryBannerAt], [5, 2, 3]);
});

test("a game whose tick throws is stopped, and destroyed when the player leaves", () => {
  const broken = () => {
    throw new Error("trap");
  };
  const { shell, called } = playing({ q9_session_tick: broken, q9_session_destroy: broken });
  assert.equal(advanceEngine(shell, true), 0);
  advanceEngine(shell, true);
  assert.match(shell.game.sessionError, /trap/);
  assert.equal(noSessionNotice(shell).length, 2);
  leaveNativeSession(shell);
  assert.deepEqual(called(), ["q9_session_tick", "q9_session_destroy"]);
  assert.deepEqual(noSessionNotice(shell), []);
});

test("the switch play=1 starts no second game: it would begin with the file that the last one began with", () => {
  const { shell } = playing({ q9_session_destroy() {} });
  Object.assign(shell.page.entry, { retail: true });
  leaveNativeSession(shell);
  startPlayModeGame(shell);
  assert.equal(shell.game.stage, "left");
});

test("only calls that can change the world mark the snapshot as stale", () => {
  const { shell } = playing({ q9_session_set_character_name: () => 1, q9_session_tick: () => 1 });
  const engine = engineOf(shell);
  markWorldWrites(shell);
  const marks = (call: () => unknown) => {
    shell.game.worldDirty = false;
    call();
    return shell.game.worldDirty;
  };
  assert.ok(marks(() => engine.call("q9_session_set_character_name", "Ada")));
  assert.ok(marks(() => engine.call("q9_session_tick", 1)));
  assert.ok(!marks(() => engine.address("q9_session_snapshot")));
});

test("units beyond the engine's answer keep their default flags", () => {
  const { shell, session, fake } = playing({
    q9_session_unit_kinds(out) {
      fake.write(out, Uint8Array.of(1));
      return 1;
    },
    q9_session_npc_speech_alerts() {
      throw new Error("no alerts");
    },
  });
  session.readSnapshot = () => normalizeSnapshot({ entities: [{ hostile: true }, { hostile: true }] });
  readWorld(shell, session);
  assert.deepEqual(
    shell.game.snapshot?.entities.map(({ npc, hostile, speechPending }) => [npc, hostile, speechPending]),
    [
      [true, false, undefined],
      [undefined, true, undefined],
    ],
  );
  assert.equal(fake.blocks.size, 0);
});

test("only a positive count means that the hero has something to identify", () => {
  const hasItem = (count: number) => hasUnidentifiedItem(playing({ q9_session_unidentified_count: () => count }).shell);
  assert.deepEqual([-1, 0, 2].filter(hasItem), [2]);
});

test("without a conversation, a menu follows the session's quests and what the hero carries", () => {
  const rows = (classId: number, unidentified: number, quest = 0) => {
    const { shell, fake }: ReturnType<typeof playing> = playing({
      q9_session_unidentified_count: () => unidentified,
      q9_session_quest_record: () => fake.place(new Uint8Array(96).fill(quest)),
    });
    return menuEntriesFor(shell, { classId })?.map(({ stringId }) => stringId);
  };
  assert.deepEqual(rows(244, 0), [3381, 3400]);
  assert.deepEqual(rows(244, 1), [3381, 4020, 3400]);
  assert.deepEqual(rows(155, 0), [3381, 3400]);
  assert.deepEqual(rows(155, 0, 1), [3381, 3382, 3400]);
  assert.equal(rows(999, 0), undefined);
});

const CHROME = `hoverPlatePalette hoverFont automapFont groundLabelFont gameCursor pointerLayer playerRenderer
  missileRenderer skillFx stateFx unitOverlayFx overlayRenderer weatherRenderer corpseRenderer monsterRenderer npcSpeechAlertRenderer
  areaNameRenderer entryBannerRenderer inventoryPanelRenderer characterPanelRenderer hirelingPanelRenderer
  skillPanelRenderer questLogRenderer messageLogRenderer partyRenderer bubbleRenderer stashPanelRenderer
  cubePanelRenderer stashGoldRenderer waypointPanelRenderer beltRenderer beltTooltip controlPanelRenderer hudHelp
  helpRenderer automapOverlay skillSelectRenderer actMusic uiClickSounds unitSounds combatSounds eventSounds
  missileSounds ambient`;

test("scripts are told by name what a game lacks, and which step failed to build it", (t) => {
  t.mock.method(console, "warn", () => {});
  const { shell } = playing();
  assert.deepEqual(chromeMissing(shell), CHROME.split(/\s+/));
  const failedSteps = buildMissingChrome(shell)
    .split("; ")
    .map((failure) => failure.split(":")[0]);
  assert.deepEqual(
    [...new Set(failedSteps)],
    ["text", "pointer", "items", "panels", "logs", "hud", "automap", "unit fx"],
  );
});
