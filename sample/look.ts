/**
 * Shows sample pictures as PNG files, to be looked at:
 *   node --import tsx sample/look.ts <chapter> [part of a path] [scale]
 * writes one contact sheet a file into build/look/.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { createCanvas } from "@napi-rs/canvas";
import { decodeDc6 } from "../site/formats/dc6.ts";
import { decodeDcc } from "../site/formats/dcc.ts";
import { PALETTE } from "./art/palette.ts";
import type { Picture } from "./art/picture.ts";
import { makeChapters } from "./make.ts";

/** Lays pictures out in rows on a dark ground and writes them as one PNG. */
function savePng(path: string, pictures: readonly Picture[], scale = 1, columns = 8): void {
  const cellWidth = Math.max(...pictures.map((p) => p.width)) + 4;
  const cellHeight = Math.max(...pictures.map((p) => p.height)) + 4;
  const across = Math.min(columns, pictures.length);
  const canvas = createCanvas(across * cellWidth * scale, Math.ceil(pictures.length / across) * cellHeight * scale);
  const context = canvas.getContext("2d");
  const image = context.createImageData(canvas.width, canvas.height);
  for (let at = 0; at < image.data.length; at += 4) image.data.set([28, 30, 36, 255], at);
  pictures.forEach((picture, n) => {
    const left = (n % across) * cellWidth * scale;
    const top = Math.floor(n / across) * cellHeight * scale;
    for (let y = 0; y < picture.height * scale; y++) {
      for (let x = 0; x < picture.width * scale; x++) {
        const at = Math.floor(y / scale) * picture.width + Math.floor(x / scale);
        if (!picture.opaque[at]) continue;
        image.data.set(
          PALETTE[picture.pixels[at] as number] as readonly number[],
          ((top + y) * canvas.width + left + x) * 4,
        );
      }
    }
  });
  context.putImageData(image, 0, 0);
  writeFileSync(path, canvas.toBuffer("image/png"));
}

function picturesOf(path: string, bytes: Uint8Array): readonly Picture[] {
  if (/\.dc6$/i.test(path)) return decodeDc6(bytes).frames.map((frame) => ({ ...frame, pixels: frame.indices }));
  if (!/\.dcc$/i.test(path)) return [];
  return decodeDcc(bytes).directionRecords.flatMap((direction) =>
    (direction?.frames ?? []).map((frame) => ({
      ...frame,
      pixels: frame.indexed,
      offsetX: frame.xOffset,
      offsetY: frame.yOffset,
    })),
  );
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const [chapter, part = "", scale = "1"] = process.argv.slice(2);
  const folder = fileURLToPath(new URL("../build/look", import.meta.url));
  mkdirSync(folder, { recursive: true });
  for (const { files } of await makeChapters(chapter)) {
    for (const { path, bytes } of files) {
      if (!path.toLowerCase().includes(part.toLowerCase())) continue;
      const pictures = picturesOf(path, bytes);
      if (pictures.length === 0) continue;
      const target = join(folder, `${path.replaceAll(/[\\/]/g, "_")}.png`);
      savePng(target, pictures, Number(scale));
      console.log(target);
    }
  }
}
