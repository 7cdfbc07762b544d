/** Builds the sound players of a game, and ends them with it. */
import { createAmbientSound, nativeAmbientSelect } from "../../audio/ambient-sound.ts";
import { combatSoundEngine } from "../../audio/triggers/combat-sound-engine.ts";
import { createCombatSoundTrigger } from "../../audio/triggers/combat-sound-trigger.ts";
import { createSwingMemory } from "../../audio/triggers/hero-swing.ts";
import { wasmMissileRules } from "../../audio/triggers/missile-rules.ts";
import { createMissileSounds } from "../../audio/triggers/missile-sounds.ts";
import { createEventSounds } from "../../audio/triggers/non-combat-sounds.ts";
import type { PlayRow } from "../../audio/triggers/trigger-tables.ts";
import { createUnitSoundPlayer, type UnitSoundPlayer } from "../../audio/unit-sound-player.ts";
import { optionalExport } from "../../engine/engine.ts";
import { createRealmEventSoundFeed } from "../../joined/realm-event-sounds.ts";
import { whenFetchedInTurn } from "../files/fetchers.ts";
import { clear } from "../state/lazy.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";
import type { SoundTriggers } from "../state/slices/audio-state.ts";
import { playSoundRow } from "./play.ts";
import { ensureClickSound, playTitleMusic } from "./title-sounds.ts";

/** A game without sound still runs: a failure only shows in the status line. */
export function buildChromeSounds(shell: Shell, fresh: boolean): void {
  const { audio, page } = shell;
  ensureClickSound(shell);
  if (!fresh && audio.triggers && audio.ambient) return;
  closeGameSounds(shell);
  try {
    const engine = engineOf(shell);
    const source = { read: readerOf(shell), fetched: whenFetchedInTurn(shell), engine };
    const player = audio.volume.attach("sound", createUnitSoundPlayer(source));
    audio.unitSounds.object = player;
    Object.assign(page.canvas, { __q9UnitSound: player });
    audio.ambient ??= audio.volume.attach(
      "sound",
      createAmbientSound({ ...source, select: nativeAmbientSelect(engine) }),
    );
    audio.triggers = createSoundTriggers(shell, player);
  } catch (error) {
    audio.music.error = String(error);
  }
}

export function createSoundTriggers(shell: Shell, player: UnitSoundPlayer): SoundTriggers {
  const read = readerOf(shell);
  const engine = engineOf(shell);
  const rules = combatSoundEngine(engine);
  const playAs =
    (subject: string): PlayRow =>
    (row, event) =>
      playSoundRow(shell, row, event, subject);
  const eventSounds = createEventSounds(read, playAs("Event sound"), {
    monsterStep: optionalExport(engine, "q9_client_monster_footstep_row"),
    monsterLayer: optionalExport(engine, "q9_client_monster_footstep_layer"),
    monsterIdle: optionalExport(engine, "q9_session_monster_idle_take"),
    floorClass: optionalExport(engine, "q9_session_floor_class_level"),
    stepDue: optionalExport(engine, "q9_client_footstep_due"),
    modeSounds: rules?.modeSounds,
  });
  return {
    combatSounds: createCombatSoundTrigger({
      read,
      play: playAs("Combat sound"),
      engine: rules,
      note: player.noteSubmit,
      voices: player.voices,
    }),
    eventSounds,
    missileSounds: createMissileSounds(wasmMissileRules(engine), playAs("Missile sound")),
    remoteFeed: createRealmEventSoundFeed(eventSounds),
    steppedTick: shell.loop.engineTicks,
    swing: createSwingMemory(),
    realmShrineUse: false,
  };
}

/** Silences the game that was left; the title's song takes over from the level's. */
export function leaveGameSounds(shell: Shell): void {
  closeGameSounds(shell);
  shell.audio.levelMusicSync.reset();
  playTitleMusic(shell);
}

/** The ambience player is kept for the next game, with its decoded loops. */
export function closeGameSounds({ audio, page }: Shell): void {
  const player = audio.unitSounds.object;
  clear(audio.unitSounds);
  audio.triggers = null;
  audio.ambient?.stop();
  audio.engineAmbientLevel = -1;
  if (!player) return;
  Reflect.deleteProperty(page.canvas, "__q9UnitSound");
  audio.volume.detach("sound", player);
  void player.close();
}
