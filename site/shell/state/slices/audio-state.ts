/** The page's sound players and the volume sliders that they follow. */

import type { AmbientSound } from "../../../audio/ambient-sound.ts";
import { createAudioVolume } from "../../../audio/audio-volume.ts";
import type { ClassSelectSoundPlayer } from "../../../audio/class-create-sounds.ts";
import { createLevelMusicSync } from "../../../audio/level-music-sync.ts";
import type { ActMusicPlayer } from "../../../audio/music-player.ts";
import type { CombatSoundTrigger } from "../../../audio/triggers/combat-sound-trigger.ts";
import type { createSwingMemory } from "../../../audio/triggers/hero-swing.ts";
import type { MissileSounds } from "../../../audio/triggers/missile-sounds.ts";
import type { EventSounds } from "../../../audio/triggers/non-combat-sounds.ts";
import type { UiClickSoundPlayer } from "../../../audio/ui-click-sound.ts";
import type { UnitSoundPlayer } from "../../../audio/unit-sound-player.ts";
import { type BikAudioPlayer, createBikAudioPlayer } from "../../../front-end/films/film-sound.ts";
import type { RealmEventSoundFeed } from "../../../joined/realm-event-sounds.ts";
import { ensure, lazy, none } from "../lazy.ts";
import type { Page } from "../page.ts";

/** What decides when the sounds of one game start. */
export interface SoundTriggers {
  readonly combatSounds: CombatSoundTrigger;
  readonly eventSounds: EventSounds;
  readonly missileSounds: MissileSounds;
  /** Steps `eventSounds` in a remote game. */
  readonly remoteFeed: RealmEventSoundFeed;
  /** `engineTicks` at their last step. */
  steppedTick: number;
  /** For a joined game, whose combat sounds mustn't repeat the hero's swing. */
  readonly swing: ReturnType<typeof createSwingMemory>;
  /** A shrine has taken life since the combat sounds of a joined game last stepped. */
  realmShrineUse: boolean;
}

/** Ends with the game. */
export const newGameAudio = () => ({
  /** The level that the music last saw the local hero in, and `engineTicks` when he arrived there. */
  musicSeenLevel: -1,
  musicLevelTick: 0,
  /** The page time of the hero's last refusal voice. */
  needSkillAt: Number.NEGATIVE_INFINITY,
});

export function createAudioState(page: Page, playMode: boolean) {
  const music = lazy<ActMusicPlayer>();
  return {
    ...newGameAudio(),
    volume: createAudioVolume({ storage: page.storage }),
    /** The sound of the boot films. It and the music exist before the first gesture, which unlocks them. */
    film: playMode ? null : ensure(lazy<BikAudioPlayer>(), createBikAudioPlayer),
    music,
    levelMusicSync: createLevelMusicSync(async (level) => music.object?.playLevel(level) ?? null),
    click: lazy<UiClickSoundPlayer>(),
    /** The sounds of choosing a class. */
    classSounds: lazy<ClassSelectSoundPlayer>(),
    /** Plays every effect and voice of the current game, and is closed with it. */
    unitSounds: lazy<UnitSoundPlayer>(),
    triggers: none<SoundTriggers>(),
    /** The player of the areas' loops; built with the first game. */
    ambient: none<AmbientSound>(),
    /** The level that the engine's ambience was last told. */
    engineAmbientLevel: -1,
    /** The sound table row of the current weather; 0 for none. The engine names it once, even if another game begins. */
    weatherRow: 0,
  };
}

export type AudioState = ReturnType<typeof createAudioState>;
