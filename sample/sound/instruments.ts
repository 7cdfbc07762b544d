/** What makes the sounds: plucked strings, struck bars and skins, bowed strings, pipes and plain noise. */
import { random } from "../art/noise.ts";
import { SAMPLE_RATE } from "../writers/wav.ts";
import { bandPass, highPass, lowPass } from "./filters.ts";
import { lay, loudness, type Sound, shaped, silence, sounding, struck, together } from "./signal.ts";

/** Half tones from the A of 440 Hz: `note("D3")`, `note("Bb4")`. */
export function note(name: string): number {
  const [, letter = "A", sign = "", octave = "4"] = /^([A-G])([#b]?)(\d)$/.exec(name) ?? [];
  const half = { C: -9, D: -7, E: -5, F: -4, G: -2, A: 0, B: 2 }[letter] ?? 0;
  return 440 * 2 ** ((half + (sign === "#" ? 1 : sign === "b" ? -1 : 0) + 12 * (Number(octave) - 4)) / 12);
}

export function noise(seconds: number, seed: number): Sound {
  const next = random(seed);
  return sounding(seconds, () => next() * 2 - 1);
}

/** Noise with more depth than height, as wind and water have. */
export function softNoise(seconds: number, seed: number): Sound {
  const next = random(seed);
  let level = 0;
  return sounding(seconds, () => {
    level = level * 0.98 + (next() * 2 - 1) * 0.2;
    return level;
  });
}

interface Pluck {
  /** Time to fall by 60 dB. */
  readonly decay?: number;
  /** 0 for a thumb, 1 for a nail. */
  readonly brightness?: number;
  readonly seed?: number;
}

/** A string that was pulled and let go: a moment of noise that runs round and grows duller. */
export function pluck(
  frequency: number,
  seconds: number,
  { decay = 3, brightness = 0.5, seed = 1 }: Pluck = {},
): Sound {
  // Each turn mixes a sample with its neighbour; short strings turn more often and lose less each time.
  const loss = Math.min(0.5, 60 / frequency) * (1.2 - 0.6 * brightness);
  const period = SAMPLE_RATE / frequency - loss;
  const length = Math.floor(period - 0.5);
  // What is left of the period is less than two samples: an all-pass holds the wave back that long.
  const rest = period - length;
  const hold = (1 - rest) / (1 + rest);
  const gain = 10 ** (-3 / (decay * frequency));

  const string = pulled(length, brightness, seed);
  const out = silence(seconds);
  let place = 0;
  let before = 0;
  let heldBefore = 0;
  let held = 0;
  for (let i = 0; i < out.length; i++) {
    const now = string[place] as number;
    held = hold * (now - heldBefore) + before;
    string[place] = (held * (1 - loss) + heldBefore * loss) * gain;
    before = now;
    heldBefore = held;
    out[i] = now;
    if (++place === length) place = 0;
  }
  return shaped(out, (time) => Math.min(1, time / 0.002) * Math.min(1, (seconds - time) / 0.4));
}

/** The string at the moment it is let go: noise, softer under a thumb, all strings equally strong. */
function pulled(length: number, brightness: number, seed: number): Sound {
  const next = random(seed);
  const softness = 0.94 - 0.35 * brightness;
  let level = 0;
  const wave = Float32Array.from({ length }, () => {
    level = level * softness + (next() * 2 - 1) * (1 - softness);
    return level;
  });
  // Where the finger pulls, the string has no wave: the sound loses every fifth tone or so.
  const finger = Math.round(length * 0.21);
  const raw = wave.map((sample, i) => sample - (wave[(i + finger) % length] as number));
  const strength = loudness(raw) * 2.5;
  return raw.map((sample) => sample / strength);
}

interface Partial {
  /** Multiple of the lowest tone. */
  readonly ratio: number;
  readonly level: number;
  /** Multiple of the lowest tone's decay. */
  readonly decay: number;
}

/** Tones of a free iron bar. */
export const BAR: readonly Partial[] = [
  { ratio: 1, level: 1, decay: 1 },
  { ratio: 2.756, level: 0.55, decay: 0.55 },
  { ratio: 5.404, level: 0.32, decay: 0.3 },
  { ratio: 8.933, level: 0.16, decay: 0.16 },
  { ratio: 13.34, level: 0.08, decay: 0.09 },
];

/** Tones of a cast bell: a low hum, and a third that makes it sad. */
export const BELL: readonly Partial[] = [
  { ratio: 0.5, level: 0.5, decay: 1.4 },
  { ratio: 1, level: 1, decay: 1 },
  { ratio: 1.19, level: 0.6, decay: 0.8 },
  { ratio: 1.5, level: 0.25, decay: 0.6 },
  { ratio: 2, level: 0.5, decay: 0.45 },
  { ratio: 2.74, level: 0.2, decay: 0.3 },
  { ratio: 4.07, level: 0.12, decay: 0.16 },
];

/** Tones of a plank or a box: dull at once. */
export const WOOD: readonly Partial[] = [
  { ratio: 1, level: 1, decay: 1 },
  { ratio: 1.74, level: 0.6, decay: 0.7 },
  { ratio: 2.63, level: 0.45, decay: 0.5 },
  { ratio: 4.1, level: 0.2, decay: 0.35 },
];

/** Tones of a stretched skin. */
const SKIN: readonly Partial[] = [
  { ratio: 1, level: 1, decay: 1 },
  { ratio: 1.594, level: 0.45, decay: 0.6 },
  { ratio: 2.136, level: 0.25, decay: 0.45 },
  { ratio: 2.653, level: 0.15, decay: 0.35 },
];

/** What is left from one sample to the next of the sharpness at the moment of a blow. */
const STRAIGHTENING = Math.exp(-1 / (0.02 * SAMPLE_RATE));

/** Something solid that was struck; each tone has its own length. */
export function strike(
  partials: readonly Partial[],
  frequency: number,
  seconds: number,
  { decay = 1, bend = 0, seed = 1 } = {},
): Sound {
  const next = random(seed);
  const out = silence(seconds);
  for (const { ratio, level, decay: share } of partials) {
    const tone = frequency * ratio * (1 + (next() - 0.5) * 0.004);
    if (tone > SAMPLE_RATE * 0.45) continue;
    const fall = 10 ** (-3 / (decay * share * SAMPLE_RATE));
    const step = (2 * Math.PI * tone) / SAMPLE_RATE;
    let strength = level * (0.9 + next() * 0.2);
    let phase = next() * 0.4;
    let sharp = bend;
    for (let i = 0; i < out.length; i++) {
      out[i] = (out[i] as number) + Math.sin(phase) * strength;
      phase += step * (1 + sharp);
      strength *= fall;
      sharp *= STRAIGHTENING;
    }
  }
  return shaped(out, (time) => Math.min(1, time / 0.001) * Math.min(1, (seconds - time) / 0.03));
}

/** A drum: the skin's tones, a little sharp at first, and the slap of the hand. */
export function drum(frequency: number, seconds: number, { decay = 0.5, slap = 0.4, seed = 1 } = {}): Sound {
  const skin = strike(SKIN, frequency, seconds, { decay, bend: 0.5, seed });
  const hand = shaped(lowPass(noise(seconds, seed + 7), 900 + 2500 * slap), struck(0.001, 0.09 + 0.05 * decay));
  return skin.map((sample, i) => sample * 0.6 + (hand[i] as number) * slap);
}

const CYCLE = 2048;

/** One turn of a wave with the given levels of its harmonics. */
function wave(levels: readonly number[]): Float32Array {
  return Float32Array.from({ length: CYCLE }, (_, i) =>
    levels.reduce((sum, level, n) => sum + level * Math.sin((2 * Math.PI * (n + 1) * i) / CYCLE + n * n), 0),
  );
}

const BOWED = wave(Array.from({ length: 14 }, (_, n) => 1 / (n + 1) ** 1.25));

/** Three bowed strings that are never quite in tune, opening and closing slowly. */
export function bowed(
  frequency: number,
  seconds: number,
  { attack = 1, release = 1, dark = 500, seed = 1 } = {},
): Sound {
  const next = random(seed);
  const out = silence(seconds);
  for (const detune of [0.9972, 1, 1.0031]) {
    let phase = next() * CYCLE;
    const sway = 0.11 + next() * 0.1;
    const start = next() * 7;
    const even = (frequency * detune * CYCLE) / SAMPLE_RATE;
    let step = even;
    for (let i = 0; i < out.length; i++) {
      if (i % 64 === 0) step = even * (1 + 0.0012 * Math.sin(2 * Math.PI * sway * (i / SAMPLE_RATE) + start));
      out[i] = (out[i] as number) + (BOWED[phase | 0] as number) * 0.33;
      phase += step;
      if (phase >= CYCLE) phase -= CYCLE;
    }
  }
  const opening = lowPass(out, (time) => dark * (1 + 0.35 * Math.sin(time * 0.9 + frequency)), 0.8);
  return shaped(opening, (time) => Math.min(1, time / attack) * Math.min(1, Math.max(0, seconds - time) / release));
}

/** A wooden pipe: more breath than tone at first, and a tremble when a tone is held. */
export function pipe(frequency: number, seconds: number, { breath = 0.5, attack = 0.09, seed = 1 } = {}): Sound {
  let phase = 0;
  const tone = sounding(seconds, (time) => {
    const tremble = 0.006 * Math.min(1, Math.max(0, time - 0.35) / 0.6);
    const scoop = -0.02 * Math.exp(-time / 0.04);
    phase += ((2 * Math.PI * frequency) / SAMPLE_RATE) * (1 + scoop + tremble * Math.sin(2 * Math.PI * 4.7 * time));
    return Math.sin(phase) + 0.3 * Math.sin(2 * phase) + 0.24 * Math.sin(3 * phase) + 0.08 * Math.sin(5 * phase);
  });
  const air = noise(seconds, seed);
  const blown = bandPass(air, frequency, 14);
  const wide = bandPass(air, frequency * 2.6, 1.2);
  const chiff = struck(0.01, 0.25);
  return tone.map((sample, i) => {
    const time = i / SAMPLE_RATE;
    const body = Math.min(1, time / attack) * Math.min(1, Math.max(0, seconds - time) / 0.14);
    const wind = (blown[i] as number) * 2.2 + (wide[i] as number) * (0.5 + 1.6 * chiff(time));
    return body * (sample * 0.5 + wind * breath);
  });
}

/** Repeats nothing and never stops: slow waves of a level around 1, for wind and coals. */
export function gusts(seconds: number, seed: number, depth = 0.5): (time: number) => number {
  const next = random(seed);
  // Whole turns in the given time, so that a loop closes.
  const turns = Array.from({ length: 5 }, (_, i) => ({
    rate: i + 1 + Math.floor(next() * (i + 2)),
    start: next() * 7,
  }));
  return (time) =>
    1 +
    turns.reduce(
      (sum, { rate, start }, i) =>
        sum + (depth / (1 + i * 0.5)) * 0.5 * Math.sin((2 * Math.PI * rate * time) / seconds + start),
      0,
    );
}

/** Resonances of a throat and mouth, in Hz. */
export const VOWELS = { ah: [650, 1080, 2500], oh: [420, 800, 2400], uh: [520, 1150, 2300], eh: [500, 1750, 2450] };

interface Throat {
  readonly pitch: (time: number) => number;
  readonly vowel?: readonly number[];
  /** 0 for a clear voice, 1 for a torn one. */
  readonly rough?: number;
  readonly breath?: number;
  readonly seed?: number;
}

/** A throat of flesh or of something else: pulses that stumble, through the resonances of a mouth. */
export function voice(
  seconds: number,
  { pitch, vowel = VOWELS.uh, rough = 0.2, breath = 0.2, seed = 1 }: Throat,
): Sound {
  const next = random(seed);
  let phase = 0;
  let stumble = 1;
  let force = 1;
  const cords = sounding(seconds, (time) => {
    phase += (pitch(time) * stumble) / SAMPLE_RATE;
    if (phase >= 1) {
      phase -= 1;
      stumble = 1 + (next() - 0.5) * (0.02 + 0.35 * rough);
      force = 1 - next() * 0.8 * rough;
    }
    const open = phase < 0.55 ? Math.sin((Math.PI * phase) / 0.55) ** 2 - phase * 0.9 : 0;
    return force * open + (next() * 2 - 1) * breath * (0.3 + open * 0.7);
  });
  const mouth = vowel.map((tone, i) => ({ tone: bandPass(cords, tone, 5 + 2 * i), level: [1, 0.65, 0.3][i] ?? 0.2 }));
  const chest = highPass(lowPass(cords, 260), 30);
  return cords.map(
    (_, i) =>
      (chest[i] as number) * 0.35 + mouth.reduce((sum, { tone, level }) => sum + (tone[i] as number) * level, 0) * 1.6,
  );
}

/** Single cracks of burning wood or breaking ice, scattered over the time. */
export function crackle(seconds: number, count: number, { low = 900, high = 4500, seed = 1 } = {}): Sound {
  const next = random(seed);
  const out = silence(seconds);
  for (let i = 0; i < count; i++) {
    const at = next() * (seconds - 0.05);
    const tone = low * (high / low) ** next();
    const crack = shaped(bandPass(noise(0.05, seed * 97 + i), tone, 2.5), struck(0.0005, 0.012 + next() * 0.04));
    lay(out, crack, at, 0.25 + next() ** 3 * 1.6);
  }
  return out;
}

/** A beam that hangs from a chain and is hit with a hammer. */
export function struckIron(frequency: number, seed: number): Sound {
  const hammer = shaped(bandPass(noise(0.3, seed), 2600, 1.5), struck(0.001, 0.12));
  return together(8, [
    [strike(BAR, frequency * 2, 7, { decay: 5, seed }), 0, 0.5],
    [strike(BELL, frequency, 8, { decay: 6, seed: seed + 40 }), 0, 0.3],
    [hammer, 0, 0.8],
  ]);
}
