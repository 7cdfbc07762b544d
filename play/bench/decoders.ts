/** The decoders of the picture formats, each against a plain copy of all the bytes that it produces. */
import { decodeDc6 } from "../../site/formats/dc6.ts";
import { decodeDcc } from "../../site/formats/dcc.ts";
import { decodeDt1 } from "../../site/formats/dt1.ts";
import { decodeDatPalette } from "../../site/formats/palette.ts";
import type { Benchmark } from "./benchmark.ts";
import { sampleFiles } from "./sample-files.ts";
import { ratio } from "./stopwatch.ts";

const decoder = <T>(
  name: string,
  aim: number,
  files: RegExp,
  decode: (file: Uint8Array) => T,
  planes: (decoded: T) => readonly Uint8Array[],
): Benchmark => ({
  name,
  unit: "copies",
  aim,
  measure() {
    const inputs = sampleFiles(files);
    const outputs = inputs.map((file) => new Uint8Array(Buffer.concat(planes(decode(file)))));
    return ratio(
      () => inputs.forEach((file) => decode(file)),
      () => outputs.forEach((bytes) => bytes.slice()),
    );
  },
});

export const decoders: readonly Benchmark[] = [
  decoder("palettes", 8, /\\pal\.dat$/i, decodeDatPalette, (palette) => [palette]),
  decoder("DC6 sheets", 8, /\.dc6$/i, decodeDc6, ({ frames }) => frames.flatMap((f) => [f.indices, f.opaque])),
  decoder("DT1 tile libraries", 10, /\.dt1$/i, decodeDt1, ({ tiles }) =>
    tiles.flatMap(({ blocks, pixels }) => [
      ...[pixels.indices, pixels.opaque],
      ...blocks.flatMap((block) => [block.pixels.indices, block.pixels.written]),
    ]),
  ),
  decoder("DCC animations", 60, /\.dcc$/i, decodeDcc, ({ directionRecords }) =>
    directionRecords.flatMap((direction) => direction!.frames.flatMap((f) => [f.indexed, f.opaque])),
  ),
];
