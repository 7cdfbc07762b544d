/** Sounds as lists of samples between −1 and 1, and what is done with all of them: joined, shaped, brought to a level. */
import { SAMPLE_RATE } from "../writers/wav.ts";

export type Sound = Float32Array;

export const samples = (seconds: number) => Math.round(seconds * SAMPLE_RATE);
export const silence = (seconds: number): Sound => new Float32Array(samples(seconds));

/** A sound from a function of the time in seconds. */
export function sounding(seconds: number, at: (time: number, sample: number) => number): Sound {
  const out = silence(seconds);
  for (let i = 0; i < out.length; i++) out[i] = at(i / SAMPLE_RATE, i);
  return out;
}

/** Lays a sound over another from a moment on; what passes the end is left out. */
export function lay(under: Sound, over: Sound, at: number, gain = 1): void {
  const start = samples(at);
  const end = Math.min(over.length, under.length - start);
  for (let i = 0; i < end; i++) under[start + i] = (under[start + i] as number) + (over[i] as number) * gain;
}

/** The same on a loop: what passes the end sounds on at the beginning. */
export function layRound(under: Sound, over: Sound, at: number, gain = 1): void {
  let place = samples(at) % under.length;
  for (let i = 0; i < over.length; i++) {
    under[place] = (under[place] as number) + (over[i] as number) * gain;
    if (++place === under.length) place = 0;
  }
}

/** Parts that start at their own moments, as one sound. */
export function together(seconds: number, parts: readonly (readonly [Sound, number, number])[]): Sound {
  const out = silence(seconds);
  for (const [part, at, gain] of parts) lay(out, part, at, gain);
  return out;
}

type Moment = readonly [time: number, level: number];

/** The level at a time, between given moments. */
export function curve(...moments: readonly Moment[]): (time: number) => number {
  const last = moments.at(-1) as Moment;
  return (time) => {
    let before = moments[0] as Moment;
    for (const moment of moments) {
      if (moment[0] > time) {
        const way = Math.max(0, time - before[0]) / (moment[0] - before[0] || 1);
        return before[1] + (moment[1] - before[1]) * way;
      }
      before = moment;
    }
    return last[1];
  };
}

export function shaped(sound: Sound, level: (time: number) => number): Sound {
  const out = new Float32Array(sound.length);
  for (let i = 0; i < out.length; i++) out[i] = (sound[i] as number) * level(i / SAMPLE_RATE);
  return out;
}

/** Rises within `attack` seconds and dies away, by 60 dB in `decay` seconds. */
export const struck =
  (attack: number, decay: number) =>
  (time: number): number =>
    (time < attack ? time / attack : 1) * 10 ** ((-3 * Math.max(0, time - attack)) / decay);

export const loudness = (sound: Sound) =>
  Math.sqrt(sound.reduce((sum, sample) => sum + sample * sample, 0) / sound.length);

/** A loop out of a sound that never repeats: its end fades out over its own beginning. */
export function looped(sound: Sound, overlap = 1): Sound {
  const fade = samples(overlap);
  const length = sound.length - fade;
  return Float32Array.from({ length }, (_, i) => {
    if (i >= fade) return sound[i] as number;
    // Two noises add up by their squares, so both fades are roots.
    const here = Math.sqrt(i / fade);
    return (sound[i] as number) * here + (sound[length + i] as number) * Math.sqrt(1 - i / fade);
  });
}
