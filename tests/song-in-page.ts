/** The half of the loop test in `sound.test.ts` that runs in the browser. */
import { createActMusicPlayer } from "../site/audio/music-player.ts";

declare global {
  interface Window {
    /** Returns the first second of the music player's output, with this WAV file as the title's song. */
    renderSong(file: Uint8Array, sampleRate: number): Promise<number[]>;
  }
}

window.renderSong = async (file, sampleRate) => {
  const context = new OfflineAudioContext({ length: sampleRate, sampleRate });
  context.resume = async () => {};
  const player = createActMusicPlayer({
    engine: () => ({ has: () => false, call: () => 0, text: () => "" }),
    read: Object.assign(() => file, { sliced: async () => file }),
    AudioContextClass: new Proxy(AudioContext, { construct: () => context }),
  });
  await player.playTitle();
  return [...(await context.startRendering()).getChannelData(0)];
};
