/** The half of the loop test in `sound.test.ts` that runs in the browser. */
import { createActMusicPlayer } from "../site/audio/music-player.ts";

declare global {
  interface Window {
    /**
     * Returns the first second of the music player's output, with this WAV file as the title's song. The music is turned
     * down halfway.
     */
    renderSong(file: Uint8Array, sampleRate: number): Promise<number[]>;
  }
}

window.renderSong = async (file, sampleRate) => {
  const context = new OfflineAudioContext({ length: sampleRate, sampleRate });
  const goOn = context.resume.bind(context);
  context.resume = async () => {};
  const player = createActMusicPlayer({
    engine: () => ({ has: () => false, call: () => 0, text: () => "" }),
    read: Object.assign(() => file, { sliced: async () => file }),
    AudioContextClass: new Proxy(AudioContext, { construct: () => context }),
  });
  await player.playTitle();
  context.suspend(0.5).then(() => {
    player.setVolume(0.2);
    return goOn();
  });
  return [...(await context.startRendering()).getChannelData(0)];
};
