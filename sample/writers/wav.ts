/** Writes WAV files. */
import { byteWriter } from "./bytes.ts";

export const SAMPLE_RATE = 22050;

/** A sound of one channel from samples between −1 and 1. */
export function writeWav(samples: Float32Array): Uint8Array {
  const size = samples.length * 2;
  const head = byteWriter()
    .text("RIFF")
    .u32(36 + size)
    .text("WAVEfmt ")
    .u32(16)
    .u16(1, 1)
    .u32(SAMPLE_RATE, SAMPLE_RATE * 2)
    .u16(2, 16)
    .text("data")
    .u32(size)
    .done();
  const out = new Uint8Array(head.length + size);
  out.set(head);
  const view = new DataView(out.buffer, head.length);
  samples.forEach((sample, i) => view.setInt16(i * 2, Math.round(Math.max(-1, Math.min(1, sample)) * 32767), true));
  return out;
}
