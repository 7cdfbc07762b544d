/**
 * Decodes a film's sound. It comes in blocks, each a spectrum whose transform gives the samples. The last sixteenth
 * of a block blends into the next one.
 */
import { type FilmBits, filmBits } from "./bits.ts";
import { cosineTransform, fourierTransform } from "./fourier.ts";
import { SOUND_BAND_EDGES, SOUND_RUNS } from "./tables.ts";

export interface SoundFormat {
  readonly sampleRate: number;
  readonly channels: number;
  /** Which transform it is made for: a cosine transform for each channel, or one Fourier transform for all. */
  readonly isCosine: boolean;
}

/** Samples for each channel, from −1 to 1 unless they are too loud. */
export type SoundBlock = readonly Float32Array[];

const LOUDEST = 32768;
const HEAD_BYTES = 4;
/** No film runs its sound so far ahead of its pictures, but a damaged one could fill the memory. */
const MOST_SECONDS = 5;

export function soundDecoder({ sampleRate, channels, isCosine }: SoundFormat) {
  /** Channels that share a spectrum: their samples take turns. */
  const shared = isCosine ? 1 : channels;
  const size = shared * (sampleRate < 22050 ? 512 : sampleRate < 44100 ? 1024 : 2048);
  const readSpectrum = spectrumReader(size, sampleRate * shared);
  const transform = isCosine ? cosineTransform(size) : fourierTransform(size);
  const blends = Array.from({ length: channels / shared }, (_, i) => createBlend(size / 16, i / 2));

  function decodeBlock(bits: FilmBits): SoundBlock {
    if (isCosine) bits.skip(2);
    const waves = blends.map((blend) => blend(transform(readSpectrum(bits))));
    bits.align();
    return Array.from({ length: channels }, (_, channel) => {
      const [wave, first] = isCosine ? [waves[channel]!, 0] : [waves[0]!, channel];
      return Float32Array.from({ length: wave.length / shared }, (_, i) => wave[first + i * shared]! / LOUDEST);
    });
  }

  /** The blocks of a packet. Whoever takes them keeps those before a damaged one. */
  return function* decodePacket(packet: Uint8Array): Generator<SoundBlock, void> {
    const bits = filmBits(packet.subarray(HEAD_BYTES));
    for (let samples = 0; !bits.isOver; samples += size / shared) {
      if (samples > MOST_SECONDS * sampleRate) throw new RangeError("a film has too much sound in one frame");
      yield decodeBlock(bits);
    }
  };
}

/** Blends the beginning of each block with what the one before it has left over. */
function createBlend(length: number, shift: number) {
  let rest: Float64Array | null = null;
  return (wave: Float64Array): Float64Array => {
    if (rest) {
      for (let i = 0; i < length; i++) {
        const share = (i + shift) / length;
        wave[i] = rest[i]! * (1 - share) + wave[i]! * share;
      }
    }
    rest = wave.subarray(-length);
    return wave.subarray(0, -length);
  };
}

/** Reads spectra of so many numbers; the sample rate decides which of them share a factor. */
function spectrumReader(size: number, sampleRate: number): (bits: FilmBits) => Float64Array {
  const highest = (sampleRate + 1) >> 1;
  const edges = SOUND_BAND_EDGES.filter((edge) => edge < highest);
  const bands = [2, ...edges.map((edge) => 2 * Math.floor((edge * size) / 2 / highest)), size];

  return (bits) => {
    const spectrum = new Float64Array(size);
    for (let i = 0; i < 2; i++) {
      const exponent = bits.read(5) - 23;
      const level = bits.read(23) * 2 ** exponent;
      spectrum[i] = bits.read(1) === 1 ? -level : level;
    }
    const factors = bands.slice(1).map(() => 10 ** (0.0664 * Math.min(bits.read(8), 95)));
    for (let i = 2; i < size; ) {
      const groups = bits.read(1) === 1 ? SOUND_RUNS[bits.read(4)]! : 1;
      const end = Math.min(size, i + 8 * groups);
      const width = bits.read(4);
      if (width === 0) i = end;
      for (; i < end; i++) spectrum[i] = bits.signed(bits.read(width));
    }
    factors.forEach((factor, band) => {
      for (let i = bands[band]!; i < bands[band + 1]!; i++) spectrum[i]! *= factor;
    });
    return spectrum;
  };
}
