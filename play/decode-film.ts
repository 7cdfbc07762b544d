/**
 * Decodes a film into plain files, which other decoders' output can be compared with:
 *
 *     node --import tsx play/decode-film.ts <film> <prefix>
 *
 * `<prefix>.yuv` gets the pictures: for each frame the planes Y, U, V, and A if the film has one, without padding.
 * `<prefix>-0.f32` gets the first track's sound, as 32-bit floats with the channels in turn; `-1` the next one.
 */
import { openAsBlob, openSync, writeSync } from "node:fs";
import { type FilmFrame, readFrames } from "../site/formats/film/film.ts";
import { readFilmLayout } from "../site/formats/film/header.ts";
import type { PictureFormat } from "../site/formats/film/picture.ts";

const [film, prefix] = process.argv.slice(2);
if (!film || !prefix) throw new Error("usage: node --import tsx play/decode-film.ts <film> <prefix>");

const file = await openAsBlob(film);
const layout = await readFilmLayout(file);
if (!layout) throw new Error(`${film} is a film of an unknown version`);

const pictures = openSync(`${prefix}.yuv`, "w");
const tracks = layout.tracks.map((_, i) => openSync(`${prefix}-${i}.f32`, "w"));
let frame = 0;
for await (const { picture, sounds, damage } of readFrames(file, layout)) {
  frame++;
  if (damage !== null) console.warn(`frame ${frame} is damaged: ${damage}`);
  for (const row of shownRows(picture, layout.picture)) writeSync(pictures, row);
  for (const [i, { blocks }] of sounds.entries()) {
    for (const block of blocks) {
      writeSync(
        tracks[i]!,
        Float32Array.from({ length: block.length * block[0]!.length }, (_, at) => {
          return block[at % block.length]![Math.floor(at / block.length)]!;
        }),
      );
    }
  }
}

function* shownRows({ yuv, strides }: FilmFrame["picture"], { width, height, hasAlpha }: PictureFormat) {
  const half = [Math.ceil(width / 2), Math.ceil(height / 2)] as const;
  const sizes = [[width, height] as const, half, half, ...(hasAlpha ? [[width, height] as const] : [])];
  let at = 0;
  for (const [plane, [columns, rows]] of sizes.entries()) {
    for (let row = 0; row < rows; row++, at += strides[plane] ?? strides[0]) yield yuv.subarray(at, at + columns);
  }
}
