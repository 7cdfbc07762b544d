/** Builds and starts the sound players that the page has before any game. */

import { createClassSelectSoundPlayer } from "../../audio/class-create-sounds.ts";
import { createActMusicPlayer } from "../../audio/music-player.ts";
import { createUiClickSoundPlayer } from "../../audio/ui-click-sound.ts";
import type { AssetReader } from "../../files/mpq-assets.ts";
import { whenFetched, whenSongFetched } from "../files/fetchers.ts";
import { ensure } from "../state/lazy.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";

/** Looks the reader up on each read, so a player can be built before the engine is ready. */
const lateReader = (shell: Shell): AssetReader =>
  Object.assign((path: string) => readerOf(shell)(path), {
    sliced: async (path: string) => readerOf(shell).sliced(path),
  });

/** Runs at page start, before the engine is ready, so that the first gesture unlocks the player. */
export function startMusicPlayer(shell: Shell): void {
  const { music, volume } = shell.audio;
  ensure(music, () =>
    volume.attach(
      "music",
      createActMusicPlayer({
        read: lateReader(shell),
        fetched: whenSongFetched(shell),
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

export function ensureClassSounds(shell: Shell): void {
  const { classSounds, volume } = shell.audio;
  ensure(classSounds, () =>
    volume.attach("sound", createClassSelectSoundPlayer({ read: readerOf(shell), fetched: whenFetched(shell) })),
  );
}

export function playClassSound({ audio, screenVisit }: Shell, key: string, trigger: "select" | "deselect"): void {
  audio.classSounds.object?.play(key, trigger, screenVisit).catch((error: unknown) => {
    if (!screenVisit.aborted) audio.classSounds.error = String(error);
  });
}
