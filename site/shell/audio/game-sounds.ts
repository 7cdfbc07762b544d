/** Builds the sound players of a game, and ends them with it. */
import { createUnitSoundPlayer } from "../../audio/unit-sound-player.ts";
import { whenFetched } from "../files/fetchers.ts";
import { clear } from "../state/lazy.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";
import { ensureClickSound } from "./players.ts";

/** A game without sound still runs: a failure only shows in the status line. */
export function buildChromeSounds(shell: Shell, fresh: boolean): void {
  const { audio } = shell;
  ensureClickSound(shell);
  if (!fresh && audio.unitSounds.object) return;
  endGameSounds(shell);
  try {
    const source = { read: readerOf(shell), fetched: whenFetched(shell), engine: engineOf(shell) };
    audio.unitSounds.object = audio.volume.attach("sound", createUnitSoundPlayer(source));
  } catch (error) {
    audio.music.error = String(error);
  }
}

export function endGameSounds({ audio }: Shell): void {
  const player = audio.unitSounds.object;
  clear(audio.unitSounds);
  if (!player) return;
  audio.volume.detach("sound", player);
  void player.close();
}
