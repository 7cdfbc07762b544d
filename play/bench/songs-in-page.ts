/** The half of the benchmarks of `large-files.ts` that plays music: the page's player, with songs of four minutes. */
import { SAMPLE_RATE, writeWav } from "../../sample/writers/wav.ts";
import type { MusicEngine } from "../../site/audio/level-music.ts";
import { createActMusicPlayer } from "../../site/audio/music-player.ts";

declare global {
  interface Window {
    /** Loads the songs of twelve levels, one after the other. */
    benchSongs(): Promise<void>;
  }
}

const SONGS = 12;
const SONG_SECONDS = 240;
const FULL = 255;

/** Each level has a song of its own. */
const engine = {
  has: () => true,
  call: (_name: string, level: number, field: number) => [level, level, FULL, 1][field]!,
  text: () => "song.wav",
} as unknown as MusicEngine;

window.benchSongs = async () => {
  const read = () => writeWav(new Float32Array(SAMPLE_RATE * SONG_SECONDS).map(() => Math.random() - 0.5));
  const player = createActMusicPlayer({
    read: Object.assign(read, { sliced: async () => read() }),
    engine: () => engine,
  });
  for (let level = 1; level <= SONGS; level++) await player.prepare(level);
  // It lives as long as the page, as the page's own does.
  Object.assign(window, { benchMusicPlayer: player });
};
