/**
 * Validates a WAV file before the browser decodes it, and locates its samples. The game uses only 16-bit PCM; a browser
 * would also accept other encodings, or guess at broken files.
 */
import { type RecordOf, record, u16, u32, viewOf } from "../lib/record.ts";
import { latin1 } from "../lib/tables.ts";

const FORMAT = record(16, {
  encoding: u16(0),
  channels: u16(2),
  sampleRate: u32(4),
  /** Bytes a second. */
  byteRate: u32(8),
  /** Bytes of one sample of all channels. */
  blockAlign: u16(12),
  bitsPerSample: u16(14),
});
type WavFormat = RecordOf<typeof FORMAT>;

export interface Wav extends WavFormat {
  readonly dataOffset: number;
  readonly dataLength: number;
  readonly frames: number;
  /** In seconds. */
  readonly duration: number;
}

const FILE_HEAD = 12;
const CHUNK_HEAD = 8;
const PCM = 1;

export function decodeWav(bytes: Uint8Array): Wav {
  const name = (at: number) => latin1(bytes.subarray(at, at + 4));
  if (bytes.length < FILE_HEAD || name(0) !== "RIFF" || name(8) !== "WAVE") {
    throw new TypeError("WAV must begin with RIFF/WAVE");
  }
  const view = viewOf(bytes);
  const end = CHUNK_HEAD + view.getUint32(4, true);
  if (end > bytes.length) throw new RangeError("WAV RIFF length exceeds input");

  let format: WavFormat | undefined;
  let data: { readonly dataOffset: number; readonly dataLength: number } | undefined;
  let at = FILE_HEAD;
  while (at + CHUNK_HEAD <= end) {
    const id = name(at);
    const length = view.getUint32(at + 4, true);
    at += CHUNK_HEAD;
    if (at + length > end) throw new RangeError(`WAV ${id} chunk exceeds RIFF extent`);
    if (id === "fmt ") {
      if (format || length < FORMAT.size) throw new RangeError("WAV has invalid fmt chunk");
      format = FORMAT.read(view, at);
    }
    if (id === "data") data ??= { dataOffset: at, dataLength: length };
    // Chunks begin at even offsets.
    at += length + (length % 2);
  }

  if (!format || !data || !isSound(format) || data.dataLength % format.blockAlign !== 0) {
    throw new RangeError("WAV format/data invariant failed");
  }
  if (format.encoding !== PCM || format.bitsPerSample !== 16) {
    throw new RangeError(`unsupported WAV format ${format.encoding}/${format.bitsPerSample}`);
  }
  return {
    ...format,
    ...data,
    frames: data.dataLength / format.blockAlign,
    duration: data.dataLength / format.byteRate,
  };
}

const isSound = ({ channels, sampleRate, byteRate, blockAlign, bitsPerSample }: WavFormat) =>
  Math.min(channels, sampleRate, blockAlign, bitsPerSample) > 0 &&
  byteRate === sampleRate * blockAlign &&
  blockAlign === channels * Math.ceil(bitsPerSample / 8);
