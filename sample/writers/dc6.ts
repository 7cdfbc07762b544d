/** Writes DC6 sprite sheets. */
import type { Picture } from "../art/picture.ts";
import { byteWriter } from "./bytes.ts";

/** A sprite sheet; every direction has the same number of frames. */
export function writeDc6(directions: readonly (readonly Picture[])[]): Uint8Array {
  const framesPerDirection = directions[0]?.length ?? 0;
  if (framesPerDirection === 0 || directions.some((frames) => frames.length !== framesPerDirection)) {
    throw new RangeError("every direction of a sheet needs the same number of frames, at least one");
  }
  const frames = directions.flat().map(writeFrame);
  const out = byteWriter().u32(6, 1, 0, 0, directions.length, framesPerDirection);
  let at = 24 + 4 * frames.length;
  for (const frame of frames) {
    out.u32(at);
    at += frame.length;
  }
  for (const frame of frames) out.append(frame);
  return out.done();
}

/** One direction of frames. */
export const sheet = (frames: readonly Picture[]): Uint8Array => writeDc6([frames]);

function writeFrame(picture: Picture): Uint8Array {
  const rows = encodeRows(picture);
  return byteWriter()
    .u32(0, picture.width, picture.height, picture.offsetX, picture.offsetY, 0, 0, rows.length)
    .append(rows)
    .zeros(3)
    .done();
}

/** Rows from the bottom up: runs of indices, skips, and an end mark each. */
function encodeRows({ width, height, pixels, opaque }: Picture): Uint8Array {
  const out = byteWriter();
  for (let y = height - 1; y >= 0; y--) {
    const row = y * width;
    let last = width;
    while (last > 0 && !opaque[row + last - 1]) last--;
    for (let x = 0; x < last; ) {
      const solid = Boolean(opaque[row + x]);
      let end = x + 1;
      while (end < last && Boolean(opaque[row + end]) === solid && end - x < 127) end++;
      if (solid) out.u8(end - x).append(pixels.subarray(row + x, row + end));
      else out.u8(0x80 | (end - x));
      x = end;
    }
    out.u8(0x80);
  }
  return out.done();
}
