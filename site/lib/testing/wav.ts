/** Small WAV files, put together chunk by chunk. */
import { joinBytes } from "../record.ts";

export type ChunkList = readonly (readonly [id: string, payload: ArrayLike<number>])[];

const ascii = (text: string) => new TextEncoder().encode(text);
const u32 = (value: number) => new Uint8Array(Uint32Array.of(value).buffer);

export function wavFile(...chunks: ChunkList): Uint8Array {
  const body = joinBytes(
    chunks.flatMap(([id, payload]) => [
      ascii(id),
      u32(payload.length),
      Uint8Array.from(payload),
      new Uint8Array(payload.length % 2),
    ]),
  );
  return joinBytes([ascii("RIFF"), u32(4 + body.length), ascii("WAVE"), body]);
}

/** The format chunk of one channel of 16 bits, 22,050 times a second. */
export function pcmFormat({
  encoding = 1,
  channels = 1,
  sampleRate = 22050,
  byteRate = 44100,
  blockAlign = 2,
  bitsPerSample = 16,
} = {}): Uint8Array {
  const bytes = new Uint8Array(16);
  new Uint16Array(bytes.buffer).set([encoding, channels], 0);
  new Uint32Array(bytes.buffer).set([sampleRate, byteRate], 1);
  new Uint16Array(bytes.buffer).set([blockAlign, bitsPerSample], 6);
  return bytes;
}

/** A healthy file of one sample. */
export const shortWav = (): Uint8Array => wavFile(["fmt ", pcmFormat()], ["data", [1, 2]]);
