/** The rows of the sound and video pages, and where their sliders stand. */

import { clamp } from "../../lib/numbers.ts";
import { lettering, type MenuCel } from "./menu-art.ts";

export const OPTIONS_PAGE_LAYOUT = Object.freeze({
  titleY: 114,
  rowY0: 159,
  pitch: 45,
  /** A row takes the pointer from this far above its anchor, where nothing is drawn yet, to where the next row begins. */
  bandAbove: 35,
  trackX1: 341,
  trackX2: 630,
  knobX0: 339,
  knobSpan: 266,
  halfKnob: 13,
});

const { rowY0, pitch, bandAbove, trackX1, trackX2, knobX0, knobSpan, halfKnob } = OPTIONS_PAGE_LAYOUT;

export interface Slider {
  /** The widget's file: a plain bar, or one with a mark in its middle. */
  readonly bar: "OptBar" | "OptBarC";
  /** For a row whose value is not stored. */
  readonly initial?: number;
  /** The value that a press at this x of the frame sets. */
  valueAt(x: number): number;
  /** An x that sets this value. */
  xOf(value: number): number;
}

/** The rows that change more than themselves: `sound-and-video-pages.ts` has a first value and a listener for each. */
export type LiveRow = "sound" | "music" | "npcspeech" | "resolution";
type InertRow = "3dsound" | "eax" | "3dbias" | "lighting" | "shadows" | "perspective" | "gamma" | "contrast";

export interface OptionRow {
  readonly key: LiveRow | InertRow | "previous";
  readonly cels: readonly MenuCel[];
  /** The row is only shown and does nothing. */
  readonly dim?: boolean;
  readonly slider?: Slider;
  /** What the row shows, by value. */
  readonly values?: readonly OptionValue[];
}

interface OptionValue {
  /** Written where the game has no picture, or an edition lacks it. */
  readonly words: string;
  readonly cels: readonly MenuCel[];
}

/** The Sound and Music sliders have 21 positions. */
export function nativeAudioSliderValue(x: number): number {
  const delta = clamp(Math.trunc(x) - 352, 0, 265);
  const position = Math.floor(Math.floor(1 + (20 * delta) / 132.5) / 2);
  return (5 * position) / 100;
}

const VOLUME: Slider = {
  bar: "OptBar",
  valueAt: nativeAudioSliderValue,
  xOf: (value) => knobX(value) + halfKnob,
};
const stepless = (initial: number): Slider => ({
  bar: "OptBarC",
  initial,
  valueAt: (x) => clamp((x - trackX1) / (trackX2 - trackX1), 0, 1),
  xOf: (value) => trackX1 + (trackX2 - trackX1) * clamp(value, 0, 1),
});

const OFF: OptionValue = { words: "OFF", cels: lettering("SmallOff", 579) };
const NPC_SPEECH: readonly OptionValue[] = [
  { words: "AUDIO ONLY", cels: lettering("AudioOnly", 446) },
  { words: "TEXT ONLY", cels: lettering("TextOnly", 461) },
  { words: "AUDIO AND TEXT", cels: lettering("AudioText", 370, 626) },
];
const LIGHTING: readonly OptionValue[] = [
  { words: "HIGH", cels: lettering("High", 573) },
  { words: "LOW", cels: lettering("Low", 564) },
];
const SHADOWS: readonly OptionValue[] = [{ words: "ON", cels: lettering("SmallOn", 590) }, OFF];
const RESOLUTIONS: readonly OptionValue[] = [
  { words: "640X480", cels: [] },
  { words: "800X600", cels: lettering("800x600", 495) },
  { words: "WINDOW", cels: [] },
];
const PREVIOUS: OptionRow = { key: "previous", cels: lettering("SPrevious", 284) };

export type OptionsPageName = "sound" | "video";

export const OPTIONS_PAGE_TITLES = {
  sound: lettering("SoundOptions", 245, 501),
  video: lettering("VideoOptions", 252, 508),
};

export const OPTIONS_PAGE_ROWS: Readonly<Record<OptionsPageName, readonly OptionRow[]>> = {
  sound: [
    { key: "sound", cels: lettering("Sound", 170), slider: VOLUME },
    { key: "music", cels: lettering("Music", 170), slider: VOLUME },
    { key: "3dsound", cels: lettering("3DSound", 170), dim: true, values: [OFF] },
    { key: "eax", cels: lettering("EAX", 170, 426), dim: true, values: [OFF] },
    { key: "3dbias", cels: lettering("3DBias", 170), dim: true, slider: stepless(0.5) },
    { key: "npcspeech", cels: lettering("NPCSpeech", 170), values: NPC_SPEECH },
    PREVIOUS,
  ],
  video: [
    { key: "resolution", cels: lettering("Resolution", 170), values: RESOLUTIONS },
    { key: "lighting", cels: lettering("LightQuality", 170, 426), values: LIGHTING },
    { key: "shadows", cels: lettering("BlendShadow", 170, 426), values: SHADOWS },
    { key: "perspective", cels: lettering("Perspective", 170), dim: true, values: [OFF] },
    { key: "gamma", cels: lettering("Gamma", 170), slider: stepless(0.5) },
    { key: "contrast", cels: lettering("Contrast", 170), slider: stepless(1) },
    PREVIOUS,
  ],
};

export const optionRowY = (index: number): number => rowY0 + pitch * index;

export const knobX = (value: number): number => Math.round(knobX0 + knobSpan * clamp(value, 0, 1));

/** Whether a press in a slider's row moves it: on the words before the bar it doesn't, and beyond its end it does. */
export const isOnBar = (x: number): boolean => x >= knobX0;

/** The row whose band holds a point of the 800 × 600 frame, or -1. */
export function optionsPageRowAt(name: OptionsPageName, x: number, y: number): number {
  const index = Math.floor((y - rowY0 + bandAbove) / pitch);
  return x >= 0 && x <= 800 && index >= 0 && index < OPTIONS_PAGE_ROWS[name].length ? index : -1;
}
