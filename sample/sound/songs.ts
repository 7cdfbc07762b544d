/** The four songs. All stand on D; each loops without a seam. */
import { SAMPLE_RATE } from "../writers/wav.ts";
import {
  BAR_BEATS,
  bowedTune,
  type Chord,
  drone,
  drums,
  figure,
  finished,
  pipeTune,
  pluckedTune,
  repeated,
  type Song,
  song,
  tune,
} from "./band.ts";
import { bandPass } from "./filters.ts";
import { bowed, gusts, note, softNoise, struckIron } from "./instruments.ts";
import { layRound, type Sound, shaped } from "./signal.ts";

const VERSE: readonly Chord[] = ["Dm", "C", "Bb", "Am", "Dm", "F", "Gm", "A5"];
const ANSWER: readonly Chord[] = ["F", "C", "Gm", "Dm", "Bb", "F", "Gm", "A5"];

const VERSE_TUNE = `
  D4:4 E4 F4 | E4:3 C4:3 | D4:4 F4 G4 | E4:6
  F4:3 A4:3 | A4:2 G4 F4:3 | Bb4:3 A4:2 G4 | E4:6`;
const ANSWER_TUNE = `
  A4:3 C5:3 | G4:4 E4:2 | Bb4:3 A4 G4:2 | F4:3 D4:3
  D5:3 C5 Bb4:2 | A4:4 F4:2 | Bb4:2 A4:2 G4:2 | A4:3 E4:3`;

const WAR_DRUMS = ["D..t.d", "..t..d", "D..t.d", "t.d..d"];

/** Dusk over the valley: the town's figure, and the field's drums coming nearer. */
export function titleSong(): Sound {
  const title = song(40 * BAR_BEATS, 0.3);
  const at = (bar: number) => bar * BAR_BEATS;
  drone(title, ["D2", "A2"], { gain: 0.8 });
  drums(title, 0, ["D.....", "......", "D.....", "...d.."], 0.8);

  figure(title, 0, ["D5", "D5", "Dm", "D5"], 0.8);

  figure(title, 4, VERSE);
  pipeTune(title, tune("-:24 F4:3 A4:3 | A4:2 G4 F4:3 | G4:6 | E4:5", at(4)), { gain: 0.55 });

  figure(title, 12, VERSE);
  pluckedTune(title, tune(VERSE_TUNE, at(12)));
  drums(title, 12, repeated(2, ["D.....", "...d..", "D.....", "..d..d"]), 0.7);

  figure(title, 20, ANSWER);
  bowedTune(title, tune(ANSWER_TUNE, at(20)), { gain: 0.9 });
  bowedTune(title, tune("F2:6 C3:6 G2:6 D3:6 Bb2:6 F2:6 G2:6 A2:6", at(20)), { gain: 0.9, dark: 420 });
  drums(title, 20, repeated(2, WAR_DRUMS));

  figure(title, 28, VERSE);
  pipeTune(title, tune(VERSE_TUNE, at(28)), { gain: 0.8, breath: 0.4 });
  bowedTune(title, tune("D3:6 C3:6 Bb2:6 A2:6 D3:6 F3:6 G3:6 E3:6", at(28)), { gain: 0.8, dark: 500 });
  drums(title, 28, [...WAR_DRUMS, "D..t.d", "..t..d", "D.dD.d", "D.dddd"]);

  drums(title, 36, ["D.....", "......", "...d..", "......"]);
  figure(title, 36, ["Dm", "C", "Bb", "A5"], 0.7);
  return finished(title, { decay: 2.6, wet: 0.5, drive: 1.3 });
}

/** Evening by a fire that somebody else keeps. */
export function townSong(): Sound {
  const town = song(32 * BAR_BEATS, 0.335);
  const at = (bar: number) => bar * BAR_BEATS;
  drone(town, ["D2", "A2"], { gain: 0.45 });
  figure(town, 0, [...VERSE, ...VERSE, ...ANSWER, ...VERSE]);
  pluckedTune(town, tune(VERSE_TUNE, at(8)), 0.95);
  pipeTune(town, tune(ANSWER_TUNE, at(16)), { gain: 0.6, breath: 0.45 });
  pluckedTune(town, tune("A4:6 | G4:6 | F4:4 G4:2 | E4:6 | D4:3 F4:3 | A4:6 | G4:4 F4:2 | E4:6", at(24)), 0.8);
  return finished(town, { decay: 1.8, wet: 0.38, drive: 1.2 });
}

/** Grey grass, and something that walks in it. */
export function fieldSong(): Sound {
  const field = song(26 * BAR_BEATS, 0.44);
  const at = (bar: number) => bar * BAR_BEATS;
  drone(field, ["D2", "A2", "D3"], { gain: 0.7, dark: 300 });
  wind(field, 0.5);
  drums(field, 2, repeated(2, ["D.....", "....t.", "D..d..", "......"]), 0.7);
  pipeTune(field, tune("D4:5 E4 | F4:6 | E4:3 C4:3 | D4:8", at(4)), { breath: 0.8 });
  pipeTune(field, tune("A4:4 G4:2 | F4:3 E4:3 | G4:2 F4:2 C4:2 | D4:9", at(10)), { breath: 0.8 });
  drums(field, 10, [...repeated(2, WAR_DRUMS), "D..d..", "......", "D.....", "..d..."], 0.85);
  bowedTune(field, tune("D3:12 Eb3:6 D3:12 C3:6 D3:12", at(14)), { gain: 0.7, dark: 600 });
  pipeTune(field, tune("D4:3 Eb4:3 | D4:6 | -:6 | A3:3 C4:3 | D4:9", at(19)), { breath: 0.9, gain: 0.9 });
  return finished(field, { decay: 3, wet: 0.5, drive: 1.25 });
}

/** Struck iron, far apart, and what the dark makes of it. */
export function cryptSong(): Sound {
  const crypt = song(72, 1);
  drone(crypt, ["D2", "D2"], { gain: 0.8, dark: 200 });
  wind(crypt, 0.25);
  const strokes: readonly (readonly [number, string, number])[] = [
    [2, "D3", 1],
    [9.3, "A2", 0.7],
    [10.1, "Eb3", 0.3],
    [19, "D3", 0.8],
    [26.5, "F3", 0.45],
    [27.2, "E3", 0.5],
    [37, "D2", 1],
    [44.2, "Bb2", 0.6],
    [45.4, "A2", 0.6],
    [54, "D3", 0.9],
    [55.1, "Ab3", 0.22],
    [63.5, "C3", 0.5],
  ];
  strokes.forEach(([at, name, force], i) => {
    layRound(crypt.track, struckIron(note(name), i), at, 0.5 * force);
  });
  for (const [at, name] of [
    [14, "D3"],
    [31, "Eb3"],
    [48, "D3"],
    [58, "C3"],
  ] as const)
    layRound(crypt.track, bowed(note(name), 9, { attack: 4, release: 5, dark: 1500, seed: at }), at, 0.09);
  return finished(crypt, { decay: 5.5, wet: 0.9, drive: 1.1 });
}

function wind({ track }: Song, gain: number): void {
  const seconds = track.length / SAMPLE_RATE;
  const air = bandPass(softNoise(seconds + 2, 77), (time) => 420 * gusts(seconds, 5)(time), 0.9);
  const fade = (time: number) => Math.min(1, time / 2) * Math.min(1, Math.max(0, seconds + 2 - time) / 2);
  const strength = gusts(seconds, 6, 0.8);
  layRound(
    track,
    shaped(air, (time) => fade(time) * Math.max(0.1, strength(time))),
    0,
    0.1 * gain,
  );
}
