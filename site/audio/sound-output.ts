/**
 * What each audio player is built on: its own audio context and master gain, unlocked by the first user gesture, and
 * loading of the game's sound files.
 */
import type { AssetReader } from "../files/mpq-assets.ts";
import { createBoundedCache } from "../lib/bounded-cache.ts";
import { getOrCreate } from "../lib/memo.ts";
import { clamp } from "../lib/numbers.ts";
import { keepUnlocked, pauseOnHiddenPhone } from "./audio-unlock.ts";
import { withLoopMargins } from "./seamless-loop.ts";
import { decodeWav } from "./wav.ts";

/** The two sliders of the options, from 0 to 1. */
export interface Sliders {
  readonly sound: number;
  readonly music: number;
}

export interface SoundSource {
  readonly read: AssetReader;
  /**
   * Resolves once the first of these files that the archives hold can be read without waiting for the network, or with
   * false when it is out of reach.
   */
  readonly fetched?: (paths: readonly string[]) => Promise<unknown> | undefined;
  readonly AudioContextClass?: typeof AudioContext;
  /** The event target for the gestures that unlock audio. */
  readonly gestureTarget?: EventTarget;
}

export interface LoadedSound {
  readonly path: string;
  readonly buffer: AudioBuffer;
}

const CUT_SECONDS = 0.02;
const CLOSE_AFTER_MS = 100;

export function createSoundOutput({
  read,
  fetched,
  AudioContextClass = globalThis.AudioContext,
  gestureTarget,
}: SoundSource) {
  if (typeof read !== "function") throw new TypeError("retail asset reader is required");
  if (!AudioContextClass) throw new Error("Web Audio is unavailable");
  const context = new AudioContextClass();
  keepUnlocked(context, gestureTarget);
  pauseOnHiddenPhone(context);
  const master = context.createGain();
  master.connect(context.destination);

  async function readFirst(paths: readonly string[]): Promise<{ path: string; bytes: Uint8Array }> {
    let failure: unknown;
    for (const path of paths) {
      try {
        return { path, bytes: await read.sliced(path) };
      } catch (error) {
        failure = error;
      }
    }
    throw failure;
  }

  /** Decoding detaches the buffer from every other holder, so it gets a copy. */
  async function decodeFirst(paths: readonly string[], copyOf: (file: Uint8Array) => Uint8Array<ArrayBuffer>) {
    if ((await fetched?.(paths)) === false) throw new Error(`${paths[0]} is out of reach`);
    const { path, bytes } = await readFirst(paths);
    decodeWav(bytes);
    return { path, buffer: await context.decodeAudioData(copyOf(bytes).buffer) };
  }

  return {
    context,
    /** Every source ends here. */
    master,
    /** The first of these files that can be read. */
    load: (...paths: readonly string[]): Promise<LoadedSound> => decodeFirst(paths, (file) => file.slice()),
    /** The same for a sound that `createLoopSource` will play. */
    loadLoop: (...paths: readonly string[]): Promise<LoadedSound> => decodeFirst(paths, withLoopMargins),
    async close(): Promise<void> {
      await whenHeard();
      await context.close();
    },
  };
}

export type SoundOutput = ReturnType<typeof createSoundOutput>;

const EFFECT_FOLDERS = ["data\\global\\sfx\\", "data\\local\\sfx\\"];

const decodedBytes = ({ buffer: { length, numberOfChannels } }: LoadedSound) =>
  length * numberOfChannels * Float32Array.BYTES_PER_ELEMENT;

export function createEffectFiles({ load }: Pick<SoundOutput, "load">) {
  const sounds = createBoundedCache<LoadedSound>({ byteSize: decodedBytes });
  const onTheirWay = new Map<string, Promise<LoadedSound>>();

  async function loadFile(file: string): Promise<LoadedSound> {
    try {
      return sounds.set(file, await load(...EFFECT_FOLDERS.map((folder) => folder + file)));
    } finally {
      onTheirWay.delete(file);
    }
  }

  return {
    /** A sound effect or a voice by the file name in its row. Those heard last stay loaded; one that failed is tried again. */
    load: async (file: string): Promise<LoadedSound> =>
      sounds.get(file) ?? getOrCreate(onTheirWay, file, () => loadFile(file)),
  };
}

const MOST_LATE_SECONDS = 1;

/**
 * Whether a sound that was due at this time of its context had better not begin any more: on a slow line a blow would be
 * heard after the fight, and all clicks at once.
 */
export const isTooLate = ({ currentTime }: BaseAudioContext, due: number): boolean =>
  currentTime - due > MOST_LATE_SECONDS;

/**
 * Ends a sound that is still silent when it would come too late. The context's clock stands still before the first gesture
 * and while headphones connect, and all sounds of that time would then start at once.
 */
export function endIfUnheard(context: BaseAudioContext, end: () => void): void {
  const start = context.currentTime;
  setTimeout(() => {
    if (context.currentTime === start) end();
  }, MOST_LATE_SECONDS * 1000);
}

/** Turns a gain node to a new value, and returns when it is there. As a jump it would click. */
export function turnTo(
  { currentTime }: BaseAudioContext,
  { gain }: GainNode,
  value: number,
  from = gain.value,
): number {
  const end = currentTime + CUT_SECONDS;
  gain.value = value;
  gain.cancelScheduledValues(currentTime);
  gain.setValueAtTime(from, currentTime);
  gain.linearRampToValueAtTime(value, end);
  return end;
}

/** Ends a source with its own gain node, which has this gain now. */
export const cutOff = (source: AudioBufferSourceNode, node: GainNode, from: number): void =>
  source.stop(turnTo(source.context, node, 0, from));

/** Resolves once the speakers have played the end of what was cut off: only then may its context close. */
export const whenHeard = (): Promise<void> => new Promise((resolve) => void setTimeout(resolve, CLOSE_AFTER_MS));

/** A slider's value as a gain; a value that is not a number gives silence. */
export const volumeOf = (value: number): number => clamp(value || 0, 0, 1);
