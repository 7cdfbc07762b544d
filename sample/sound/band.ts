/** The players of the songs: a song is a loop that they lay their parts on, counted in beats. */
import { random } from "../art/noise.ts";
import { SAMPLE_RATE } from "../writers/wav.ts";
import { room } from "./filters.ts";
import { bowed, drum, note, pipe, pluck } from "./instruments.ts";
import { mastered } from "./mastering.ts";
import { layRound, type Sound } from "./signal.ts";

export interface Song {
  /** Seconds of one beat. */
  readonly beat: number;
  readonly track: Sound;
}

/** A player of another rate resamples the loop; whole multiples of this close without a gap at all usual rates. */
const SEAMLESS_STEP = 147;

export function song(beats: number, beat: number): Song {
  const length = Math.round((beats * beat * SAMPLE_RATE) / SEAMLESS_STEP) * SEAMLESS_STEP;
  return { beat: length / SAMPLE_RATE / beats, track: new Float32Array(length) };
}

/** The song in its room, ready to be written. */
export function finished({ track }: Song, { decay, wet, drive }: { decay: number; wet: number; drive: number }): Sound {
  const echo = room(track, { decay, size: 1.5, dullness: 0.3, loop: true });
  return mastered(
    track.map((sample, i) => sample + (echo[i] as number) * wet),
    { peak: 0.85, drive },
  );
}

interface Tone {
  readonly name: string;
  readonly at: number;
  readonly beats: number;
}

/** A tune as `D4:3 E4 -:2`: tones and how many beats each is held, a dash for silence. */
export function tune(text: string, from = 0): Tone[] {
  let at = from;
  const tones: Tone[] = [];
  for (const word of text.split(/[\s|]+/).filter(Boolean)) {
    const [name = "-", beats = "1"] = word.split(":");
    if (name !== "-") tones.push({ name, at, beats: Number(beats) });
    at += Number(beats);
  }
  return tones;
}

/** No hand is a clock: a few thousandths of a second early or late, a little softer or louder. */
function hand(seed: number, loose = 0.012) {
  const next = random(seed);
  return { late: () => next() * loose, touch: () => 0.85 + next() * 0.3, seed: () => Math.floor(next() * 1e6) };
}

const CHORDS = {
  Dm: ["D2", "A2", "D3", "F3", "A3"],
  C: ["C2", "G2", "C3", "E3", "G3"],
  Bb: ["Bb1", "F2", "Bb2", "D3", "F3"],
  Am: ["A1", "E2", "A2", "C3", "E3"],
  F: ["F2", "C3", "F3", "A3", "C4"],
  Gm: ["G2", "D3", "G3", "Bb3", "D4"],
  A5: ["A1", "E2", "A2", "E3", "A3"],
  D5: ["D2", "A2", "D3", "E3", "A3"],
} as const satisfies Record<string, readonly string[]>;
export type Chord = keyof typeof CHORDS;

export const BAR_BEATS = 6;
const REST = -1;
/** Which string of the chord is pulled on each beat, bar by bar; the fourth bar takes a breath. */
const FINGERS = [
  [0, 2, 3, 4, 3, 2],
  [0, 2, 4, 3, 4, 2],
  [0, 2, 3, 4, 3, 1],
  [0, 1, 3, 4, REST, REST],
];

/** The town's figure: one chord a bar, broken over six beats on doubled strings. */
export function figure({ track, beat }: Song, fromBar: number, chords: readonly Chord[], gain = 1): void {
  const player = hand(fromBar + 11);
  chords.forEach((chord, bar) => {
    const fingers = FINGERS[bar % FINGERS.length] as readonly number[];
    fingers.forEach((string, i) => {
      if (string === REST) return;
      const at = ((fromBar + bar) * BAR_BEATS + i) * beat + player.late();
      const tone = note(CHORDS[chord][string] as string);
      const touch = player.touch() * (i === 0 ? 1.25 : i === 3 ? 0.95 : 0.75);
      const [first, second] = [player.seed(), player.seed()];
      layRound(track, pluck(tone, 3.6, { decay: 6, brightness: 0.45, seed: first }), at, 0.42 * gain * touch);
      layRound(
        track,
        pluck(tone * 2.004, 2.4, { decay: 4, brightness: 0.75, seed: second }),
        at + 0.011,
        0.17 * gain * touch,
      );
    });
  });
}

/** A tune on a single string, pulled with the nail. */
export function pluckedTune({ track, beat }: Song, tones: readonly Tone[], gain = 1): void {
  const player = hand(tones.length + 3);
  for (const { name, at, beats } of tones) {
    const length = Math.min(4, beats * beat + 1.6);
    const string = pluck(note(name), length, { decay: 6, brightness: 0.8, seed: player.seed() });
    layRound(track, string, at * beat + player.late(), 0.75 * gain * player.touch());
  }
}

export function pipeTune({ track, beat }: Song, tones: readonly Tone[], { gain = 1, breath = 0.5 } = {}): void {
  const player = hand(tones.length + 5, 0.03);
  for (const { name, at, beats } of tones) {
    const blown = pipe(note(name), beats * beat + 0.12, { breath, seed: player.seed() });
    layRound(track, blown, at * beat + player.late(), 0.2 * gain * player.touch());
  }
}

export function bowedTune({ track, beat }: Song, tones: readonly Tone[], { gain = 1, dark = 1700 } = {}): void {
  const player = hand(tones.length + 9, 0.02);
  for (const { name, at, beats } of tones) {
    const length = beats * beat + 0.5;
    const string = bowed(note(name), length, { attack: 0.3, release: 0.5, dark, seed: player.seed() });
    layRound(track, string, at * beat + player.late(), 0.2 * gain * player.touch());
  }
}

/** Tones that lie under the whole song: each string is drawn again before it has died away. */
export function drone({ track }: Song, names: readonly string[], { gain = 1, dark = 260 } = {}): void {
  const seconds = track.length / SAMPLE_RATE;
  const strokes = Math.max(2, Math.round(seconds / 9));
  const stroke = seconds / strokes;
  names.forEach((name, voice) => {
    for (let i = 0; i < strokes; i++) {
      const string = bowed(note(name), stroke * 1.5, {
        attack: stroke / 2,
        release: stroke / 2,
        dark,
        seed: 31 * voice + i,
      });
      layRound(track, string, (i + voice / names.length) * stroke, 0.07 * gain);
    }
  });
}

const DRUMS = {
  /** A war drum that two men carry. */
  D: { pitch: 61, seconds: 1.8, decay: 1.3, slap: 0.4, gain: 0.5 },
  d: { pitch: 92, seconds: 1, decay: 0.7, slap: 0.5, gain: 0.36 },
  /** The rim. */
  t: { pitch: 190, seconds: 0.25, decay: 0.09, slap: 1, gain: 0.3 },
};

/** Drums as signs, one a beat: `D..d.t`. */
export function drums({ track, beat }: Song, fromBar: number, bars: readonly string[], gain = 1): void {
  const player = hand(fromBar + 23, 0.008);
  bars.forEach((signs, bar) => {
    [...signs].forEach((sign, i) => {
      if (sign !== "D" && sign !== "d" && sign !== "t") return;
      const { pitch, seconds, decay, slap, gain: level } = DRUMS[sign];
      const at = ((fromBar + bar) * BAR_BEATS + i) * beat + player.late();
      const struck = drum(pitch, seconds, { decay, slap, seed: player.seed() });
      layRound(track, struck, at, level * gain * player.touch());
    });
  });
}

export const repeated = <T>(times: number, bars: readonly T[]): T[] => Array.from({ length: times }, () => bars).flat();
