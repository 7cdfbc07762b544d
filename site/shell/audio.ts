/** The page's sound players and the sliders that they follow. */
import { type ActMusicPlayer, createActMusicPlayer } from "../audio/act-music.ts";
import { type AudioVolume, createAudioVolume } from "../audio/audio-volume.ts";
import { createUiClickSoundPlayer, type UiClickSoundPlayer } from "../audio/ui-click-sound.ts";
import { type BikAudioPlayer, createBikAudioPlayer } from "../front-end/cinematic-audio.ts";
import { ensure, type Lazy, lazy } from "./lazy.ts";
import type { Page } from "./page.ts";
import { readerOf, type Shell } from "./shell.ts";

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

/** Made at start, before any archive can be read: every read asks for the reader anew. */
export function startMusicPlayer(shell: Shell): void {
  const { music, volume } = shell.audio;
  ensure(music, () =>
    volume.attach(
      "music",
      createActMusicPlayer((path) => readerOf(shell)(path)),
    ),
  );
}

/** Starts the title's song, or lets it go on. Asked for again by each gesture, since one of them unlocks the sound. */
export function playTitleMusic({ audio }: Shell): void {
  audio.music.object?.playTitle().then(
    () => {
      audio.music.error = "";
    },
    (error: unknown) => {
      audio.music.error = String(error);
    },
  );
}

/** The click of the interface's buttons. */
export function ensureClickSound(shell: Shell): void {
  const { click, volume } = shell.audio;
  ensure(click, () => volume.attach("sound", createUiClickSoundPlayer(readerOf(shell), shell.page.canvas)));
}
