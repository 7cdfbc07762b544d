/** A tiny archive for tests of the sprite renderers. Palette index n is the grey n, so a pixel tells its index. */
import { type Picture, paint, picture } from "../../../../sample/art/picture.ts";
import { type LayoutLayer, writeCof } from "../../../../sample/writers/cof.ts";
import { writeDcc } from "../../../../sample/writers/dcc.ts";
import { PL2_ADDITIVE, PL2_BYTES } from "../../../formats/pl2.ts";
import { contextOf, pixelAt, testCanvas } from "../../../lib/testing/canvas.ts";

export const GROUND = 80;

const greys = (bytesPerColour: number) =>
  Uint8Array.from({ length: 256 * bytesPerColour }, (_, at) => Math.floor(at / bytesPerColour));

/** A shadow halves the grey; the additive blend adds two greys. */
function blendTables(): Uint8Array {
  const pl2 = new Uint8Array(PL2_BYTES);
  pl2.set(greys(4));
  for (let under = 0; under < 256; under++) {
    pl2[1024 + 7 * 256 + under] = under >> 1;
    for (let over = 0; over < 256; over++) pl2[PL2_ADDITIVE + under * 256 + over] = Math.min(255, under + over);
  }
  return pl2;
}

const PALETTES = {
  "palette/ACT1/pal.dat": greys(3),
  "palette/ACT1/pal.pl2": blendTables(),
  "palette/ACT2/pal.dat": greys(3),
  "palette/units/pal.dat": greys(3),
};

/** Paths are given from `data\global`, with forward slashes. Act 2 has no blend tables. */
export function spriteArchive(files: Readonly<Record<string, Uint8Array | string>>) {
  const stored = new Map(Object.entries({ ...PALETTES, ...files }).map(([path, file]) => [path.toLowerCase(), file]));
  const reads: string[] = [];
  const read = (fullPath: string): Uint8Array => {
    const path = fullPath.replace("data\\global\\", "").replaceAll("\\", "/");
    reads.push(path);
    const file = stored.get(path.toLowerCase());
    if (file === undefined) throw new Error(`no file ${path}`);
    return typeof file === "string" ? new TextEncoder().encode(file) : file.slice();
  };
  return { read, reads };
}

/** A square of one index whose bottom left pixel is at this offset from the anchor. */
export const square = (index: number, offsetX = 0, offsetY = 0, size = 4): Picture =>
  paint(picture(size, size, offsetX, offsetY), () => index);

/** Frame f of direction block d has the index `first + 4 × d + f`. */
export const squares = (first: number, directions = 1, offsetX = 0): Picture[][] =>
  Array.from({ length: directions }, (_, d) => [0, 1, 2, 3].map((f) => square(first + 4 * d + f, offsetX)));

export const dcc = (first: number, directions = 1, offsetX = 0) => writeDcc(squares(first, directions, offsetX));

/** A layout of four frames, with its layers in drawing order. */
export const cof = (directions: number, ...layers: (LayoutLayer["component"] | LayoutLayer)[]) =>
  writeCof({
    frames: 4,
    directions,
    speed: 128,
    layers: layers.map((layer) => (typeof layer === "string" ? { component: layer, weaponClass: "HTH" } : layer)),
  });

export const GLOWING_HEAD: LayoutLayer = { component: "HD", weaponClass: "HTH", effect: 3 };

/** A canvas of plain ground, and the index of any of its pixels. */
export function ground(size = 32) {
  const canvas = testCanvas(size, size);
  const ctx = contextOf(canvas);
  ctx.fillStyle = `rgb(${GROUND} ${GROUND} ${GROUND})`;
  ctx.fillRect(0, 0, size, size);
  return { ctx, at: (x: number, y: number) => pixelAt(canvas, x, y)[0] };
}
