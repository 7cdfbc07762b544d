/** Voices for the people of the town: no words, but the breath, the vowels and the pauses of what they say. */
import { random } from "../art/noise.ts";
import { SAMPLE_RATE } from "../writers/wav.ts";
import { bandPass, highPass, inRoom, lowPass } from "./filters.ts";
import { noise } from "./instruments.ts";
import { curve, type Sound, shaped, sounding } from "./signal.ts";

export interface Speaker {
  /** The middle of the voice, in Hz. */
  readonly pitch: number;
  /** Syllables take this long, in seconds. */
  readonly pace: number;
  /** A larger head has lower resonances: 1 for a man of middle size. */
  readonly size: number;
  readonly breath: number;
}

/** Resonances of the mouth for each vowel, in Hz. */
const VOWELS: Readonly<Record<string, readonly [number, number]>> = {
  a: [690, 1150],
  e: [480, 1750],
  i: [330, 2050],
  o: [460, 880],
  u: [340, 950],
  y: [330, 1700],
};
const HISSING = /[sfzcxh]/;
const HUMMING = /[mnlrwvgbd]/;

interface Sounds {
  readonly at: number;
  readonly voiced: number;
  readonly hiss: number;
  readonly mouth: readonly [number, number];
  readonly pitch: number;
}

/** The text as moments of the throat, letter by letter. */
function spoken(text: string, { pace, pitch }: Speaker, seed: number): Sounds[] {
  const next = random(seed);
  let mouth = VOWELS.a as readonly [number, number];
  const moments: Sounds[] = [{ at: 0, voiced: 0, hiss: 0, mouth, pitch }];
  let at = 0.05;
  const phrases = text.split(/(?<=[.,?!:;])\s+/);
  for (const phrase of phrases) {
    const rises = phrase.endsWith("?");
    const letters = [...phrase.toLowerCase().replace(/[^a-z ]/g, "")];
    letters.forEach((letter, i) => {
      const way = i / letters.length;
      const tune =
        pitch * (1.12 - 0.24 * way + (rises && way > 0.75 ? (way - 0.75) * 1.4 : 0)) * (0.96 + 0.08 * next());
      const vowel = VOWELS[letter];
      if (vowel) mouth = vowel;
      const again = letter === letters[i - 1];
      const length = letter === " " ? 0.12 : vowel ? (again ? 0.35 : 0.75) : 0.32;
      const voiced = vowel ? 0.85 + 0.3 * next() : HUMMING.test(letter) ? 0.4 : letter === " " ? 0.25 : 0.02;
      moments.push({ at, voiced, hiss: HISSING.test(letter) ? 0.5 : 0, mouth, pitch: tune });
      at += length * pace;
    });
    moments.push({ at, voiced: 0, hiss: 0, mouth, pitch: pitch * 0.85 });
    at += phrase.endsWith(",") ? 0.22 : 0.45;
  }
  moments.push({ at, voiced: 0, hiss: 0, mouth, pitch: pitch * 0.85 });
  return moments;
}

/** A line that moves from one moment to the next, asked for in order of time. */
function following(moments: readonly Sounds[], value: (moment: Sounds) => number): (time: number) => number {
  let place = 0;
  return (time) => {
    while (place + 2 < moments.length && (moments[place + 1] as Sounds).at <= time) place++;
    return curve(...moments.slice(place, place + 2).map((moment) => [moment.at, value(moment)] as const))(time);
  };
}

export function speech(text: string, speaker: Speaker, seed: number): Sound {
  const moments = spoken(text, speaker, seed);
  const seconds = (moments.at(-1) as Sounds).at + 0.1;
  const next = random(seed + 1);
  const pitch = following(moments, (moment) => moment.pitch);
  const force = following(moments, (moment) => moment.voiced);
  let phase = 0;
  let tune = 1;
  const cords = sounding(seconds, (time, i) => {
    if (i % 32 === 0) tune = pitch(time);
    phase += tune / SAMPLE_RATE;
    if (phase >= 1) phase -= 1 + (next() - 0.5) * 0.02;
    const open = phase < 0.6 ? Math.sin((Math.PI * phase) / 0.6) ** 2 - phase * 0.8 : 0;
    return open + (next() * 2 - 1) * speaker.breath * (0.4 + open);
  });
  const tones = [0, 1].map((tone) =>
    bandPass(
      cords,
      following(moments, (moment) => (moment.mouth[tone as 0 | 1] as number) / speaker.size),
      6,
    ),
  );
  const high = bandPass(cords, 2600 / speaker.size, 5);
  // Each breath pushes the air one way, which would thump with every syllable.
  const chest = highPass(lowPass(cords, 300), 50);
  const voiced = shaped(
    cords.map(
      (_, i) =>
        (chest[i] as number) * 0.3 +
        (tones[0]?.[i] as number) * 1.5 +
        (tones[1]?.[i] as number) * 1.9 +
        (high[i] as number) * 0.9,
    ),
    force,
  );
  const hiss = shaped(
    highPass(noise(seconds, seed + 2), 3200),
    following(moments, (moment) => moment.hiss),
  );
  return inRoom(
    voiced.map((sample, i) => sample + (hiss[i] as number) * 0.25),
    { wet: 0.12, decay: 0.5 },
  );
}
