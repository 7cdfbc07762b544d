import assert from "node:assert/strict";
import { test } from "node:test";
import { joinBytes } from "../lib/record.ts";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { type ChunkList, pcmFormat, wavFile } from "../lib/testing/wav.ts";
import { decodeWav } from "./wav.ts";

const SAMPLE: ChunkList = [["data", [1, 2]]];
const refusal = (...chunks: ChunkList) => {
  try {
    decodeWav(wavFile(...chunks));
  } catch (error) {
    return String(error);
  }
  return "accepted";
};

test("says where the samples lie", () => {
  const file = wavFile(["fmt ", pcmFormat()], ...SAMPLE);
  const { dataOffset, dataLength, frames, duration, sampleRate } = decodeWav(file);
  assert.deepEqual([file.length, dataOffset, dataLength, frames, sampleRate], [46, 44, 2, 1, 22050]);
  assert.equal(duration, 2 / 44100);
  assert.equal(decodeWav(joinBytes([file, new Uint8Array(5)])).dataLength, 2, "bytes behind the file don't count");
});

test("skips other chunks at even offsets, and a second data chunk", () => {
  const file = wavFile(["LIST", [7, 7, 7]], ["fmt ", pcmFormat()], ...SAMPLE, ["data", [1, 2, 3, 4]]);
  const { dataOffset, dataLength } = decodeWav(file);
  assert.deepEqual([dataOffset, dataLength], [56, 2]);
});

test("refuses what isn't whole before it looks at the encoding", () => {
  const invariant = "RangeError: WAV format/data invariant failed";
  assert.equal(
    refusal(["fmt ", pcmFormat()], ["fmt ", pcmFormat()], ...SAMPLE),
    "RangeError: WAV has invalid fmt chunk",
  );
  assert.equal(refusal(["fmt ", pcmFormat().slice(0, 14)], ...SAMPLE), "RangeError: WAV has invalid fmt chunk");
  assert.equal(refusal(["fmt ", pcmFormat()]), invariant);
  assert.equal(refusal(["fmt ", pcmFormat({ blockAlign: 4 })], ...SAMPLE), invariant);
  assert.equal(refusal(["fmt ", pcmFormat()], ["data", [1, 2, 3]]), invariant);
  assert.equal(refusal(["fmt ", pcmFormat({ encoding: 2, byteRate: 11000 })], ...SAMPLE), invariant);
  const eightBits = pcmFormat({ bitsPerSample: 8, blockAlign: 1, byteRate: 22050 });
  assert.equal(refusal(["fmt ", eightBits], ...SAMPLE), "RangeError: unsupported WAV format 1/8");

  const cut = wavFile(["fmt ", pcmFormat()], ...SAMPLE);
  assert.throws(() => decodeWav(cut.subarray(0, 45)), /^RangeError: WAV RIFF length exceeds input$/);
  cut[40] = 3;
  assert.throws(() => decodeWav(cut), /^RangeError: WAV data chunk exceeds RIFF extent$/);
  assert.throws(() => decodeWav(new Uint8Array(11)), /^TypeError: WAV must begin with RIFF\/WAVE$/);
});

test("rejects damaged files with its own error", () => {
  assertWithstands(decodeWav, wavFile(["fmt ", pcmFormat()], ...SAMPLE), /WAV/);
});
