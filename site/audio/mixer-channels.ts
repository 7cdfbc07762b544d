/**
 * The audio nodes of each playing sound effect: its gain by the mixer's rules, its fades, scheduled on the audio clock,
 * and its stereo balance.
 */
import type { Engine } from "../engine/engine.ts";
import type { Xy } from "../lib/scene.ts";
import { CHANNEL_MAX, gainBehindMaster, sliderPercent } from "./sound-channel-volume.ts";
import { MIXER_TICK_SECONDS, type MixedRow, nativeSoundChannel, soundFadeLevel } from "./sound-mixer-rules.ts";
import { cutOff, type Sliders, type SoundOutput, turnTo, volumeOf } from "./sound-output.ts";
import { nativeSoundPanBalance, type PanBalance } from "./unit-sound-spatial.ts";

export interface MixerChannel {
  /** Its distance from the listener, and its attenuation there, from 0 to 255. */
  place(offset: Xy | null, gainByte: number): void;
  /** Pans a mono source between the speakers. */
  pan(code: number): PanBalance;
  setLevel(level: number): void;
  readonly isFading: boolean;
  /** Ends it at once, which takes 20 ms, or when it has faded out. */
  stop(fadeOutTicks?: number): void;
  close(): void;
}

interface ChannelStart {
  readonly row: MixedRow;
  readonly offset?: Xy | null;
  readonly gainByte?: number;
  /** 0 to 255: a source may be quieter than its row. */
  readonly level?: number;
  readonly fadeInTicks?: number;
}

interface Fade {
  readonly from: number;
  readonly to: number;
  readonly start: number;
  readonly ticks: number;
}

export function createMixerChannels(
  { context, master }: Pick<SoundOutput, "context" | "master">,
  engine: Pick<Engine, "has" | "call">,
) {
  const updates = new Set<() => void>();
  let sliders: Sliders = { sound: 1, music: 1 };
  let opened = 0;

  /** A fade changes the level a step each mixer tick. */
  const newFade = (from: number, to: number, ticks: number): Fade | null =>
    ticks > 0 ? { from, to, start: context.currentTime, ticks } : null;

  function open(source: AudioBufferSourceNode, { row, fadeInTicks = 0, ...start }: ChannelStart): MixerChannel {
    let { offset = null, gainByte = CHANNEL_MAX, level = CHANNEL_MAX } = start;
    let fade = newFade(0, level, fadeInTicks);
    const node = context.createGain();
    const nodes: AudioNode[] = [source, node];
    /** Left and right, once the source is balanced. */
    let speakers: readonly GainNode[] = [];

    function gainAt(heard: number): number {
      const masterPercent = sliderPercent(sliders.sound);
      const channel = nativeSoundChannel(row, masterPercent, sliderPercent(sliders.music), offset, heard);
      return gainBehindMaster(Math.trunc((channel * gainByte) / CHANNEL_MAX), masterPercent);
    }

    const tickOf = ({ start }: Fade) => Math.max(0, Math.floor((context.currentTime - start) / MIXER_TICK_SECONDS));
    const levelAt = ({ from, to, ticks }: Fade, tick: number) => soundFadeLevel(from, to, 0, ticks, tick);
    const levelNow = () => (fade ? levelAt(fade, tickOf(fade)) : level);
    const isFading = () => fade !== null && context.currentTime < fade.start + fade.ticks * MIXER_TICK_SECONDS;

    /** Also reschedules the rest of a running fade. */
    function update(): void {
      if (fade && !isFading()) {
        level = fade.to;
        fade = null;
      }
      if (!fade) {
        node.gain.value = gainAt(level);
        return;
      }
      const now = context.currentTime;
      node.gain.cancelScheduledValues(now);
      for (let tick = tickOf(fade); tick <= fade.ticks; tick++) {
        const time = Math.max(now, fade.start + tick * MIXER_TICK_SECONDS);
        node.gain.setValueAtTime(gainAt(levelAt(fade, tick)), time);
      }
    }

    /** An equal-power panner would make the middle quieter; here the near speaker keeps everything. */
    function splitSpeakers(): readonly GainNode[] {
      node.disconnect();
      node.channelCount = 1;
      node.channelCountMode = "explicit";
      const merger = context.createChannelMerger(2);
      merger.connect(master);
      const sides = [context.createGain(), context.createGain()];
      sides.forEach((speaker, side) => {
        node.connect(speaker);
        speaker.connect(merger, 0, side);
      });
      nodes.push(merger, ...sides);
      return sides;
    }

    const channel: MixerChannel = {
      place(place, gain) {
        offset = place;
        gainByte = gain;
        update();
      },
      pan(code) {
        if (speakers.length === 0) speakers = splitSpeakers();
        const balance = nativeSoundPanBalance(code, engine);
        speakers[0]!.gain.value = balance.left;
        speakers[1]!.gain.value = balance.right;
        return balance;
      },
      setLevel(value) {
        fade = null;
        level = value;
        update();
      },
      get isFading() {
        return isFading();
      },
      stop(fadeOutTicks = 0) {
        if (fadeOutTicks <= 0) {
          cutOff(source, node, gainAt(levelNow()));
          return;
        }
        fade = newFade(levelNow(), 0, fadeOutTicks);
        update();
        source.stop(context.currentTime + fadeOutTicks * MIXER_TICK_SECONDS);
      },
      close() {
        for (const each of nodes) each.disconnect();
        updates.delete(update);
      },
    };

    update();
    source.connect(node);
    node.connect(master);
    updates.add(update);
    opened++;
    return channel;
  }

  return {
    open,
    /** How many there ever were. */
    get opened() {
      return opened;
    },
    setVolume(volume: number, pair: Sliders = { sound: volumeOf(volume), music: 1 }): void {
      sliders = { ...pair };
      turnTo(context, master, volumeOf(volume));
      for (const update of updates) update();
    },
  };
}

export type MixerChannels = ReturnType<typeof createMixerChannels>;
