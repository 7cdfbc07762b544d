/** Plays sounds that have no place in the world, such as those of the interface, each at the volume of its row. */
import { gainBehindMaster, retailSoundChannelVolume, sliderPercent } from "./sound-channel-volume.ts";
import { endIfUnheard, type Sliders, type SoundOutput, volumeOf } from "./sound-output.ts";
import type { SoundRow } from "./unit-sound-resolver.ts";

export function createPlacelessSounds({ context, master }: Pick<SoundOutput, "context" | "master">) {
  const playing = new Map<AudioBufferSourceNode, { readonly node: GainNode; readonly row: SoundRow | null }>();
  let sliders: Sliders = { sound: 1, music: 1 };

  function gainOf(row: SoundRow | null): number {
    if (!row) return 1;
    const percent = sliderPercent(sliders.sound);
    const channel = retailSoundChannelVolume(row.volume, percent, sliderPercent(sliders.music), row.music);
    return gainBehindMaster(channel, percent);
  }

  return {
    /** A sound without a row has its full volume. */
    start(buffer: AudioBuffer, row: SoundRow | null): void {
      const node = context.createGain();
      node.gain.value = gainOf(row);
      node.connect(master);
      const sound = Object.assign(context.createBufferSource(), { buffer });
      sound.connect(node);
      const end = () => {
        playing.delete(sound);
        sound.disconnect();
        node.disconnect();
      };
      sound.onended = end;
      playing.set(sound, { node, row });
      sound.start();
      endIfUnheard(context, end);
    },
    setVolume(value: number, pair: Sliders = { sound: volumeOf(value), music: 1 }): void {
      sliders = { ...pair };
      master.gain.value = volumeOf(value);
      for (const { node, row } of playing.values()) node.gain.value = gainOf(row);
    },
    close(): Promise<void> {
      for (const sound of playing.keys()) sound.stop();
      playing.clear();
      return context.close();
    },
  };
}
