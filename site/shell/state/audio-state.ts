/** The page's sound players and the volume sliders that they follow. */
import type { ActMusicPlayer, MusicTrack } from "../../audio/act-music.ts";
import { type AudioVolume, createAudioVolume } from "../../audio/audio-volume.ts";
import type { ClassSelectSoundPlayer } from "../../audio/class-create-sounds.ts";
import { createLevelMusicSync, type LevelMusicSync } from "../../audio/level-music-sync.ts";
import type { UiClickSoundPlayer } from "../../audio/ui-click-sound.ts";
import type { UnitSoundPlayer } from "../../audio/unit-sound-player.ts";
import { type BikAudioPlayer, createBikAudioPlayer } from "../../front-end/cinematic-audio.ts";
import { ensure, type Lazy, lazy } from "./lazy.ts";
import type { Page } from "./page.ts";

export interface AudioState {
  readonly volume: AudioVolume;
  /** The sound of the boot films. It and the music exist before the first gesture, which unlocks them. */
  readonly film: BikAudioPlayer | null;
  readonly music: Lazy<ActMusicPlayer>;
  readonly levelMusicSync: LevelMusicSync<MusicTrack>;
  /** The level that the music last saw the local hero in, and `engineTicks` when he arrived there. */
  musicSeenLevel: number;
  musicLevelTick: number;
  readonly click: Lazy<UiClickSoundPlayer>;
  /** The sounds of choosing a class. */
  readonly classSounds: Lazy<ClassSelectSoundPlayer>;
  /** Plays every effect and voice of the current game, and is closed with it. */
  readonly unitSounds: Lazy<UnitSoundPlayer>;
}

export function createAudioState(page: Page, playMode: boolean): AudioState {
  const music = lazy<ActMusicPlayer>();
  return {
    volume: createAudioVolume({ storage: page.storage }),
    film: playMode ? null : (ensure(lazy(), createBikAudioPlayer) ?? null),
    music,
    levelMusicSync: createLevelMusicSync(async (level) => music.object?.playLevel(level) ?? null),
    musicSeenLevel: -1,
    musicLevelTick: 0,
    click: lazy(),
    classSounds: lazy(),
    unitSounds: lazy(),
  };
}
