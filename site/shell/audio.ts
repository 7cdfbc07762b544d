/** The page's sound players and the sliders that they follow. */
import { type ActMusicPlayer, createActMusicPlayer } from "../audio/act-music.ts";
import { type AudioVolume, createAudioVolume } from "../audio/audio-volume.ts";
import { createUiClickSoundPlayer, type UiClickSoundPlayer } from "../audio/ui-click-sound.ts";
import type { AssetReader } from "../files/mpq-assets.ts";
import { type BikAudioPlayer, createBikAudioPlayer } from "../front-end/cinematic-audio.ts";
import { whenFetched } from "./files.ts";
import { ensure, type Lazy, lazy } from "./lazy.ts";
import type { Page } from "./page.ts";
import { engineOf, readerOf, type Shell } from "./shell.ts";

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

/** Asks for the archives' reader at each read, for who is made before there is one. */
const lateReader = (shell: Shell): AssetReader =>
  Object.assign((path: string) => readerOf(shell)(path), {
    sliced: async (path: string) => readerOf(shell).sliced(path),
  });

/** Made at start, so that the first gesture unlocks it, and before the engine. */
export function startMusicPlayer(shell: Shell): void {
  const { music, volume } = shell.audio;
  ensure(music, () =>
    volume.attach(
      "music",
      createActMusicPlayer({
        read: lateReader(shell),
        fetched: whenFetched(shell),
        engine: () => engineOf(shell),
      }),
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
  ensure(click, () =>
    volume.attach(
      "sound",
      createUiClickSoundPlayer({
        read: readerOf(shell),
        fetched: whenFetched(shell),
        canvas: shell.page.canvas,
      }),
    ),
  );
}
