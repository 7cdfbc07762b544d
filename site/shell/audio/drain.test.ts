import assert from "node:assert/strict";
import { test } from "node:test";
import { createSoundLog } from "../../audio/sound-requests.ts";
import { createSwingMemory } from "../../audio/triggers/hero-swing.ts";
import { type SoundScene, unitSoundSourcePosition } from "../../audio/unit-sound-spatial.ts";
import type { EngineExports } from "../../engine/exports/exports.ts";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { AMBIENT_KIND, AMBIENT_PAIR, SOUND_EVENT, UNIT_SOUND_EVENT } from "../../engine/records/sounds.ts";
import { joinBytes } from "../../lib/record.ts";
import { bindEngineProtocol } from "../../online/protocol/engine-protocol.ts";
import { advanceRealmClientUnits } from "../joined/connection/client-frame.ts";
import { endGame } from "../state/end-game.ts";
import { SCREEN } from "../state/screens.ts";
import { playing } from "../testing/fake-shell.ts";
import { drainUnitSounds } from "./drain.ts";
import { playCombatSounds, playRefusalVoice } from "./joined-sounds.ts";
import { placeSounds } from "./play.ts";

const HERO = 7;

/** A game that is read from the engine, with players that log what they are asked for. */
function game(exports: Partial<EngineExports> = {}) {
  const { shell, fake } = playing({
    q9_session_take_sounds: () => 0,
    q9_client_take_local_action: () => 0,
    q9_client_explicit_move: () => 0,
    q9_session_advancement: () => 0n,
    q9_session_selected_skills: () => 0n,
    ...exports,
  });
  const asked: string[] = [];
  const logAs = (name: string) => () => void asked.push(name);
  const events = createSoundLog();
  shell.game.snapshot = normalizeSnapshot({ playerId: HERO });
  shell.audio.engineAmbientLevel = 1;
  shell.audio.unitSounds.object = {
    events,
    updateSpatialGain() {},
    playRow: async (row: number, { source = "row" }) => asked.push(`${source} ${row}`),
    play: async ({ soundEvent }: { soundEvent: number }) => asked.push(`event ${soundEvent}`),
    setWeatherLevel: (row: number, level: number) => asked.push(`weather ${row} at ${level}`),
  } as never;
  shell.audio.triggers = {
    steppedTick: 0,
    swing: createSwingMemory(),
    combatSounds: { update: logAs("combat"), weaponHitClass: () => 5 },
    eventSounds: {
      update: logAs("events"),
      localAttack: (hitClass?: number) => asked.push(`swing ${hitClass}`),
      noteServerLevelUp: logAs("level-up noted"),
    },
  } as never;
  const drain = () => {
    drainUnitSounds(shell);
    return asked.splice(0);
  };
  return { shell, fake, drain, events };
}

test("the triggers step once per tick, and a local action waits for that step", () => {
  const actions = [1, 7];
  const { shell, drain } = game({ q9_client_take_local_action: () => actions.pop() ?? 0 });
  assert.deepEqual([drain(), drain()], [[], []]);
  shell.loop.engineTicks++;
  assert.deepEqual([drain(), drain()], [["swing 5", "combat", "events"], []]);
  shell.loop.engineTicks++;
  shell.screen = SCREEN.TITLE;
  assert.deepEqual(drain(), []);
});

test("the combat sounds of a joined game learn of the hero's own swing and of refused casts", () => {
  const actions = [7];
  const { shell } = game({
    q9_client_take_local_action: () => actions.pop() ?? 0,
    q9_session_cast_refused_seq: () => 5,
    q9_session_cast_refused_skill: () => 36,
  });
  const seen: string[] = [];
  shell.audio.triggers!.combatSounds.update = (_, { player }) =>
    seen.push(`${player?.localAction} ${player?.castRefusedSeq} ${player?.castRefusedSkill}`);
  for (let frame = 0; frame < 3; frame++) playCombatSounds(shell, { q9gsClientTakeMissileSounds: () => [] } as never);
  assert.deepEqual(seen, ["7 5 36", "7 5 36", "0 5 36"]);
});

test("a joined game sounds before the engine knows the hero's skills", () => {
  const { shell, fake, drain } = game({
    q9_realm_client_selected_skills: () => 0n,
    q9_realm_client_take_missile_sounds: () => 0,
  });
  const protocol = bindEngineProtocol(fake.module);
  shell.connection.realmFlow = { protocol } as never;
  shell.joined.realmSceneActive = true;
  playCombatSounds(shell, protocol);
  assert.deepEqual(drain(), ["combat"]);
});

test("a monster that has just come is heard from where it stands, before a frame has shown it", () => {
  const { shell } = game();
  const { audio, connection, joined } = shell;
  audio.triggers = null;
  let scene: SoundScene = { entities: [], objects: [] };
  audio.unitSounds.object!.updateSpatialGain = (next) => {
    scene = next;
  };
  const places: unknown[] = [];
  const step = () => places.push(unitSoundSourcePosition({ unitType: 1, unitId: 3 }, scene));
  connection.unitFx.object = { step } as never;
  const protocol = {
    q9gsClientMotionTick() {},
    q9gsClientTakeObjectEvents: () => [],
    q9gsClientMonsters: () => [{ guid: 3, x: 40, y: 7, preciseX: 40.5, preciseY: 7.5 }],
    q9gsClientTakeUnitFx: () => ({}),
    q9gsClientTakeMissileSounds: () => [],
    q9gsClientPlayers: () => [],
    q9gsClientPlayerState: () => null,
    q9gsClientMissiles: () => [],
  };
  connection.realmFlow = { protocol } as never;
  connection.realmTransport = { state: "session-open" } as never;
  joined.realmSceneActive = true;
  advanceRealmClientUnits(shell, true);
  drainUnitSounds(shell);
  step();
  assert.deepEqual(places, Array(2).fill({ x: 40.5, y: 7.5 }));
});

const FRIEND = 8;

test("a friend is heard from where he is, also beyond the border of the hero's level", () => {
  const { shell } = game();
  const { audio, joined } = shell;
  joined.realmPlayerView = { guid: HERO, x: 1, y: 1 } as never;
  joined.realmRosterView = [joined.realmPlayerView, { guid: FRIEND, x: 40, y: 7 }] as never;
  const found: unknown[] = [];
  audio.unitSounds.object!.updateSpatialGain = (scene) => {
    for (const unitId of [FRIEND, HERO]) found.push(unitSoundSourcePosition({ unitType: 0, unitId }, scene)?.x);
  };
  placeSounds(shell);
  // The hero himself has no place, so that he is always heard in full.
  assert.deepEqual(found, [40, undefined]);
});

test("sales and unit events are played, and only the hero's level-up is noted", () => {
  const sales = [221];
  const event = (soundEvent: number, updateUnitId: number) =>
    UNIT_SOUND_EVENT.bytes({
      unitType: 1,
      unitId: 3,
      classId: 0,
      soundEvent,
      updateUnitType: 0,
      updateUnitId,
      nativeSelectedRow: 600,
    });
  const { fake, drain } = game({
    q9_client_4bc80_take_sound: () => sales.pop() ?? 0,
    q9_session_take_sounds(out, words) {
      assert.equal(words, 224);
      fake.write(
        out,
        joinBytes([event(SOUND_EVENT.footstep, 8), event(SOUND_EVENT.levelUp, 8), event(SOUND_EVENT.levelUp, HERO)]),
      );
      return 3;
    },
  });
  assert.deepEqual(drain(), ["transaction 221", "neutral-footstep 600", "event 2", "event 2", "level-up noted"]);
});

test("missile impacts sound between the blows and the steps, and later drains allocate nothing", (t) => {
  const { shell, fake, drain } = game({
    q9_realm_client_take_missile_sounds(out) {
      fake.write(out, new Uint8Array(Int32Array.of(0, 0, 9, 0, 0, 77).buffer));
      return 1;
    },
  });
  drain();
  const malloc = t.mock.method(fake.module, "_malloc");
  shell.loop.engineTicks++;
  assert.deepEqual(drain(), ["combat", "row 77", "events"]);
  assert.equal(malloc.mock.callCount(), 0);
});

test("the weather is followed until it ends, also into the next game, and a refused ambient sound is only logged", () => {
  const { weather, oneShot, refused } = AMBIENT_KIND;
  const pairs = [weather, oneShot, refused].map((kind, i) => AMBIENT_PAIR.bytes({ row: 12 + i, kind }));
  const levels = [6, 12, 0, 9];
  const { shell, fake, drain, events } = game({
    q9_ambient_weather_level: () => levels.shift()!,
    q9_ambient_take(out) {
      fake.write(out, joinBytes(pairs));
      return pairs.splice(0).length;
    },
  });
  const first = drain();
  const { session, snapshot } = shell.game;
  endGame(shell);
  Object.assign(shell.game, { session, snapshot });
  assert.deepEqual(
    [first, drain(), drain(), drain()],
    [["ambient 13", "weather 12 at 6"], ["weather 12 at 12"], ["weather 12 at 0"], []],
  );
  assert.deepEqual(events.entries, [{ row: 14, kind: "table-row", source: "ambient", rejected: true }]);
});

test("the hero voices a refusal at most once in three seconds", (t) => {
  const { shell, drain } = game();
  const now = t.mock.method(shell.page, "now");
  for (const [soundEvent, ms] of [0, 3000, 3001].entries()) {
    now.mock.mockImplementation(() => ms);
    playRefusalVoice(shell, soundEvent);
  }
  assert.deepEqual(drain(), ["event 0", "event 2"]);
});
