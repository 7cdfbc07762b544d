/** Plays the song of the level that the hero is in. */
import { levelMusicDue } from "../../audio/level-music.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { clear } from "../state/lazy.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { startMusicPlayer } from "./title-sounds.ts";

/** `force` starts the song even if it is the one that played last. */
export function syncAreaMusic({ audio }: Shell, level: number, options?: { readonly force?: boolean }): void {
  if (!audio.music.object) return;
  audio.levelMusicSync.sync(level, options).then(
    (track) => {
      if (track) audio.music.error = "";
    },
    (error: unknown) => {
      audio.music.error = String(error);
    },
  );
}

/** Builds the page's one music player if it is missing, also after an earlier failure. */
export function buildChromeMusic(shell: Shell): void {
  if (shell.audio.music.object) return;
  clear(shell.audio.music);
  startMusicPlayer(shell);
}

/** Starts the first song of a new game. */
export function startGameMusic(shell: Shell): void {
  shell.audio.levelMusicSync.reset();
  if (shell.game.snapshot) syncAreaMusic(shell, shell.game.snapshot.level, { force: true });
}

/** Changes the song of a game that isn't joined. The engine says how long the old song carries over. */
export function followLevelMusic(shell: Shell, level: number): void {
  const { audio, loop } = shell;
  if (level !== audio.musicSeenLevel) {
    audio.musicSeenLevel = level;
    audio.musicLevelTick = loop.engineTicks;
  }
  startDueMusic(shell, level);
}

function startDueMusic(shell: Shell, level: number): void {
  const { audio, loop } = shell;
  if (!audio.music.object) return;
  const { activeLevel } = audio.levelMusicSync;
  if (levelMusicDue(level, activeLevel, audio.musicLevelTick, loop.engineTicks, engineOf(shell))) {
    syncAreaMusic(shell, level);
  }
}

/**
 * Browsers hold sound back until the player acts, so each key and press gives a song that is due another chance. A
 * joined game times its songs by its own clock, and asks on every client frame.
 */
export function catchUpLevelMusic(shell: Shell): void {
  const level = shell.game.snapshot.level;
  if (level && !sceneIsShown(shell)) startDueMusic(shell, level);
}
