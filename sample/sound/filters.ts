/** Filters that carve sounds out of noise, and the room that they stand in. */
import { SAMPLE_RATE } from "../writers/wav.ts";
import type { Sound } from "./signal.ts";

type Cutoff = number | ((time: number) => number);
type Kind = "low" | "high" | "band";

/** How often a moving cutoff is looked up. */
const STRIDE = 32;

/** A resonant filter of second order; `q` above 1 rings at the cutoff. */
function filtered(sound: Sound, kind: Kind, cutoff: Cutoff, q: number): Sound {
  const out = new Float32Array(sound.length);
  const moving = typeof cutoff === "function" ? cutoff : undefined;
  let g = 0;
  let k = 0;
  const tune = (frequency: number) => {
    g = Math.tan((Math.PI * Math.min(frequency, SAMPLE_RATE * 0.45)) / SAMPLE_RATE);
    k = 1 / q;
  };
  if (typeof cutoff === "number") tune(cutoff);
  let first = 0;
  let second = 0;
  for (let i = 0; i < sound.length; i++) {
    if (moving && i % STRIDE === 0) tune(moving(i / SAMPLE_RATE));
    const high = ((sound[i] as number) - (k + g) * first - second) / (1 + g * (k + g));
    const band = g * high + first;
    const low = g * band + second;
    first = g * high + band;
    second = g * band + low;
    out[i] = kind === "low" ? low : kind === "high" ? high : band * k;
  }
  return out;
}

export const lowPass = (sound: Sound, cutoff: Cutoff, q = 0.7) => filtered(sound, "low", cutoff, q);
export const highPass = (sound: Sound, cutoff: Cutoff, q = 0.7) => filtered(sound, "high", cutoff, q);
export const bandPass = (sound: Sound, cutoff: Cutoff, q = 2) => filtered(sound, "band", cutoff, q);

/** Lengths of the ways through the room, in seconds; no two have a common beat. */
const WAYS = [0.0297, 0.0371, 0.0411, 0.0437, 0.0533, 0.0617, 0.0709, 0.0797];

/**
 * The echo of a room, without the sound itself: eight ways between the walls that feed each other.
 * `decay` is the time to fall by 60 dB, `dullness` (0 to 1) what the walls take from the heights.
 * A loop has sounded forever: it goes round twice, and the second time is kept.
 */
export function room(sound: Sound, { decay = 1.2, size = 1, dullness = 0.35, loop = false } = {}): Sound {
  const lines = WAYS.map((way) => new Float32Array(Math.round(way * size * SAMPLE_RATE)));
  const gains = lines.map((line) => 10 ** ((-3 * line.length) / SAMPLE_RATE / decay));
  const places = lines.map(() => 0);
  const dulled = lines.map(() => 0);
  const heard = new Float32Array(lines.length);
  const out = new Float32Array(sound.length);
  const rounds = loop ? 2 : 1;
  for (let step = 0; step < sound.length * rounds; step++) {
    const i = step % sound.length;
    let sum = 0;
    for (let n = 0; n < lines.length; n++) {
      const fresh = (lines[n] as Float32Array)[places[n] as number] as number;
      const soft = fresh + ((dulled[n] as number) - fresh) * dullness;
      dulled[n] = soft;
      heard[n] = soft * (gains[n] as number);
      sum += heard[n] as number;
    }
    // Every way hears all others: a reflection at the plane between them, which keeps the energy.
    const shared = (2 * sum) / lines.length;
    let echo = 0;
    for (let n = 0; n < lines.length; n++) {
      const line = lines[n] as Float32Array;
      const place = places[n] as number;
      line[place] = (sound[i] as number) + (heard[n] as number) - shared;
      places[n] = place + 1 === line.length ? 0 : place + 1;
      echo += n % 2 === 0 ? (heard[n] as number) : -(heard[n] as number);
    }
    out[i] = echo * 0.35;
  }
  return out;
}

/** The sound as it is heard in a room, which rings on behind it. */
export function inRoom(sound: Sound, { wet = 0.25, decay = 0.5, size = 0.6 } = {}): Sound {
  const longer = new Float32Array(sound.length + Math.round(decay * 0.8 * SAMPLE_RATE));
  longer.set(sound);
  const echo = room(longer, { decay, size });
  return longer.map((sample, i) => sample + (echo[i] as number) * wet);
}
