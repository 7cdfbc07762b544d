/** The page's sound players and the volume sliders that they follow. */
import type { ActMusicPlayer } from "../../audio/act-music.ts";
import { type AudioVolume, createAudioVolume } from "../../audio/audio-volume.ts";
import type { UiClickSoundPlayer } from "../../audio/ui-click-sound.ts";
import { type BikAudioPlayer, createBikAudioPlayer } from "../../front-end/cinematic-audio.ts";
import { ensure, type Lazy, lazy } from "./lazy.ts";
import type { Page } from "./page.ts";

export interface AudioState {
  readonly volume: AudioVolume;
  /** The sound of the boot films. It and the music exist before the first gesture, which unlocks them. */
  readonly film: BikAudioPlayer | null;
  readonly music: Lazy<ActMusicPlayer>;
  readonly click: Lazy<UiClickSoundPlayer>;
}

export function createAudioState(page: Page, playMode: boolean): AudioState {
  return {
    volume: createAudioVolume({ storage: page.storage }),
    film: playMode ? null : (ensure(lazy(), createBikAudioPlayer) ?? null),
    music: lazy(),
    click: lazy(),
  };
}
