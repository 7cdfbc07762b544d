/**
 * Loops a WAV file without a click. When a browser decodes a file to its output's sample rate, it assumes silence
 * before and after it, which bends the first and last samples. So a loop is decoded with its beginning repeated behind
 * its end, and its loop points are moved away from both edges.
 */
import { viewOf } from "../lib/record.ts";
import { decodeWav } from "./wav.ts";

/** From either edge to its loop point: a whole number of samples at the usual rates. */
const MARGIN_SECONDS = 0.02;
const RIFF_LENGTH_AT = 4;
const RIFF_HEAD = 8;

/** Returns a copy of the file with both margins added. Chunks behind the samples are dropped. */
export function withLoopMargins(file: Uint8Array): Uint8Array<ArrayBuffer> {
  const { dataOffset, dataLength, sampleRate, blockAlign } = decodeWav(file);
  const added = Math.round(2 * MARGIN_SECONDS * sampleRate) * blockAlign;
  const end = dataOffset + dataLength;
  const copy = new Uint8Array(end + added);
  copy.set(file.subarray(0, end));
  for (let at = end; at < copy.length; at++) copy[at] = copy[at - dataLength]!;
  viewOf(copy).setUint32(RIFF_LENGTH_AT, copy.length - RIFF_HEAD, true);
  viewOf(copy).setUint32(dataOffset - Uint32Array.BYTES_PER_ELEMENT, dataLength + added, true);
  return copy;
}

/** `buffer` must have been decoded from the result of `withLoopMargins`. */
export const createLoopSource = (context: BaseAudioContext, buffer: AudioBuffer): AudioBufferSourceNode =>
  Object.assign(context.createBufferSource(), {
    buffer,
    loop: true,
    loopStart: MARGIN_SECONDS,
    loopEnd: buffer.duration - MARGIN_SECONDS,
  });
