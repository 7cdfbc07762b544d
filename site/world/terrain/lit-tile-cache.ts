/**
 * Keeps tiles as they were last lit, since a frame repeats most of the one before. The cache has two generations: a
 * picture stays as long as it is used once in each, so it never empties all at once and stalls a frame.
 */
import { type CanvasSource, type IndexedFrame, type Picture, paintPicture } from "../../drawing/frame-canvas.ts";
import type { Dt1Tile } from "../../formats/dt1.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { opaqueRuns, type PixelBuffer, paintFrame, pixelBufferOf, RUN_STRIDE } from "../pixel-buffer.ts";

/** A tile in one lighting. The two forms that draw fast are made on first use. */
export interface TilePicture {
  readonly frame: IndexedFrame;
  readonly colours: Uint32Array;
  picture: Picture | null;
  /** The pixels of each of the frame's opaque runs. */
  rows: readonly Uint32Array[] | null;
}

type Generation = Map<Dt1Tile, Map<number, TilePicture>>;

const NEW_PICTURES_PER_GENERATION = 96;

function rowsOf({ frame, colours }: TilePicture): Uint32Array[] {
  const runs = opaqueRuns(frame);
  const words = new Uint32Array(frame.indices.length);
  const rows: Uint32Array[] = [];
  for (let at = 0, used = 0; at < runs.length; at += RUN_STRIDE) {
    const from = runs[at]! * frame.width + runs[at + 1]!;
    const row = words.subarray(used, used + runs[at + 2]!);
    for (let i = 0; i < row.length; i++) row[i] = colours[frame.indices[from + i]!]!;
    rows.push(row);
    used += row.length;
  }
  return rows;
}

/** Copies the picture run by run, which is several times faster than pixel by pixel. */
export function copyPicture(target: PixelBuffer, picture: TilePicture, left: number, top: number): void {
  const { words, width, height } = target;
  const runs = opaqueRuns(picture.frame);
  picture.rows ??= rowsOf(picture);
  for (let i = 0; i < picture.rows.length; i++) {
    const row = picture.rows[i]!;
    const y = top + runs[i * RUN_STRIDE]!;
    const x = left + runs[i * RUN_STRIDE + 1]!;
    if (y < 0 || y >= height || x >= width || x + row.length <= 0) continue;
    if (x >= 0 && x + row.length <= width) words.set(row, y * width + x);
    else words.set(row.subarray(Math.max(0, -x), width - x), y * width + Math.max(0, x));
  }
}

export function createTilePictures(documentObject: CanvasSource) {
  let current: Generation = new Map();
  let old: Generation = new Map();
  let made = 0;

  function paint({ frame, colours }: TilePicture): Picture {
    const start = perfT0();
    const picture = paintPicture(
      frame.width,
      frame.height,
      (image) => paintFrame(pixelBufferOf(image), frame, 0, 0, colours),
      documentObject,
    );
    perfT("terrain-bitmap", start);
    return picture;
  }

  return {
    /** Starts a new generation when this one is full. */
    beginFrame(): void {
      if (made < NEW_PICTURES_PER_GENERATION) return;
      old = current;
      current = new Map();
      made = 0;
    },

    /** The picture of a tile in the lighting that `key` stands for; `light` is called when there is none yet. */
    get(tile: Dt1Tile, key: number, colours: Uint32Array, light: () => IndexedFrame): TilePicture {
      const pictures = current.get(tile) ?? new Map<number, TilePicture>();
      let picture = pictures.get(key);
      if (picture) return picture;
      picture = old.get(tile)?.get(key);
      if (!picture) {
        picture = { frame: light(), colours, picture: null, rows: null };
        made++;
      }
      current.set(tile, pictures.set(key, picture));
      return picture;
    },

    pictureOf(tile: TilePicture): Picture {
      tile.picture ??= paint(tile);
      return tile.picture;
    },
  };
}
