/**
 * The sound of a film. Each frame carries a stretch of 1024 samples as a sum of 1024 cosine waves:
 * the two lowest as numbers of their own, the others in bands that share a step, eight at a time in
 * as many bits as the largest of the eight needs. A stretch blends into the next over 64 samples.
 */
import { type BitWriter, bitWriter } from "./bits.ts";
import { SAMPLE_RATE } from "./wav.ts";

const LENGTH = 1024;
const OVERLAP = 64;
export const SAMPLES_A_FRAME = LENGTH - OVERLAP;

/** The first wave of each band, at this sample rate. */
const BANDS = [
  ...[2, 8, 18, 26, 36, 46, 58, 70, 84, 100, 116, 136, 158, 184, 214, 250],
  ...[292, 342, 408, 492, 594, 714, 882],
];
const TOGETHER = 8;
const COARSEST_STEP = 95;
const stepSize = (step: number) => 2 ** -19 * 10 ** (0.0664 * step);
/** How fine a band is kept: parts of its strongest wave, and a floor that nobody hears. */
const PARTS = 40;
const INAUDIBLE = 0.00012;

/** One turn of a cosine; its length is a power of two, so that a mask brings a place back into it. */
const TURN = Float64Array.from({ length: 4 * LENGTH }, (_, i) => Math.cos((Math.PI * i) / (2 * LENGTH)));

function waves(samples: Float32Array, start: number): Float64Array {
  // Even waves are the same from both ends, odd ones turned over: half of the stretch is enough for each.
  const half = (sign: number) =>
    Float64Array.from(
      { length: LENGTH / 2 },
      (_, i) => (samples[start + i] ?? 0) + sign * (samples[start + LENGTH - 1 - i] ?? 0),
    );
  const halves = [half(1), half(-1)];
  return Float64Array.from({ length: LENGTH }, (_, wave) => {
    const values = halves[wave % 2]!;
    let sum = 0;
    for (let i = 0, place = wave; i < values.length; i++, place = (place + 2 * wave) & (TURN.length - 1))
      sum += values[i]! * TURN[place]!;
    return (sum * (wave === 0 ? 1 : 2)) / LENGTH;
  });
}

/** The sound that one frame carries: these stretches of samples between −1 and 1, or nothing at all. */
export function writeFilmSound(samples: Float32Array, first: number, end: number): Uint8Array {
  const out = bitWriter();
  if (first === end) return out.done();
  out.put(16, (end - first) * SAMPLES_A_FRAME * 2);
  out.put(16, 0);
  for (let stretch = first; stretch < end; stretch++) writeStretch(out, samples, stretch);
  return out.done();
}

function writeStretch(out: BitWriter, samples: Float32Array, stretch: number): void {
  const levels = waves(samples, stretch * SAMPLES_A_FRAME);
  const steps = BANDS.map((first, band) => {
    const strongest = levels
      .subarray(first, BANDS[band + 1])
      .reduce((most, level) => Math.max(most, Math.abs(level)), 0);
    const wanted = Math.max(strongest / PARTS, INAUDIBLE);
    return Math.min(COARSEST_STEP, Math.max(0, Math.round(Math.log10(wanted / 2 ** -19) / 0.0664)));
  });

  out.put(2, 0);
  for (const level of levels.subarray(0, 2)) putNumber(out.put, level);
  for (const step of steps) out.put(8, step);

  let band = 0;
  const counts = levels.map((level, wave) => {
    if (wave >= (BANDS[band + 1] ?? LENGTH)) band++;
    return wave < 2 ? 0 : Math.round(level / stepSize(steps[band] as number));
  });
  for (let first = 2; first < LENGTH; first += TOGETHER) {
    const group = counts.subarray(first, first + TOGETHER);
    const bits = Math.ceil(Math.log2(group.reduce((most, count) => Math.max(most, Math.abs(count)), 0) + 1));
    out.put(1, 0);
    out.put(4, bits);
    if (bits === 0) continue;
    for (const count of group) {
      out.put(bits, Math.abs(count));
      if (count !== 0) out.put(1, Number(count < 0));
    }
  }
  out.align();
}

/** 5 bits of exponent, 23 of mantissa and the sign. */
function putNumber(put: (bits: number, value: number) => void, value: number): void {
  const size = Math.abs(value);
  const exponent = Math.min(31, Math.max(0, Math.floor(Math.log2(size + 1e-12)) + 20));
  put(5, exponent);
  put(23, Math.min(2 ** 23 - 1, Math.round(size * 2 ** (42 - exponent))));
  put(1, Number(value < 0));
}

/** What the film's header says of its sound: samples a second, the kind of coding, one channel. */
export const FILM_SOUND_KIND = { rate: SAMPLE_RATE, coding: 0x1000 };
