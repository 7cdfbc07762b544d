/** Decodes a film's pictures. Most of a picture refers to the one before it, so they are decoded in order. */
import { joinBytes } from "../../lib/record.ts";
import { type FilmBits, filmBits } from "./bits.ts";
import { BLOCK, type Plane, rowPainter } from "./blocks.ts";
import { openLists } from "./lists.ts";

/** A picture as films store it: brightness, then two planes of colour at half the width and height, rounded up. */
export interface FilmPicture {
  /** All planes, one after the other. A film with transparency adds a plane for it, as large as the first one. */
  readonly yuv: Uint8Array;
  /** Bytes from one row to the next, of each plane. */
  readonly strides: readonly [y: number, u: number, v: number];
}

export interface PictureFormat {
  /** A letter. */
  readonly version: string;
  readonly width: number;
  readonly height: number;
  readonly hasAlpha: boolean;
}

/** A level of colour that adds none. */
const GREY = 128;

interface PicturePlane extends Plane {
  /** How many rows of pixels are shown. */
  readonly height: number;
  pixels: Uint8Array;
  /** The newest picture that was decoded to its end. */
  previous: Uint8Array;
}

function createPlane(width: number, height: number): PicturePlane {
  const columns = Math.ceil(width / BLOCK);
  const rows = Math.ceil(height / BLOCK);
  // The last block may be one of twice the size.
  const stride = Math.ceil(columns / 2) * 2 * BLOCK;
  const size = stride * Math.ceil(rows / 2) * 2 * BLOCK;
  return { columns, rows, stride, height, pixels: new Uint8Array(size), previous: new Uint8Array(size) };
}

export function pictureDecoder({ version, width, height, hasAlpha }: PictureFormat) {
  const halfWidth = Math.ceil(width / 2);
  const y = createPlane(width, height);
  const u = createPlane(halfWidth, Math.ceil(height / 2));
  const v = createPlane(halfWidth, Math.ceil(height / 2));
  const alpha = hasAlpha ? [createPlane(width, height)] : [];
  const colours = version < "h" ? [u, v] : [v, u];
  /** For colour, some lists are as long as if the film's width were even. */
  const colourSpan = Math.max(1, Math.ceil((width >> 1) / BLOCK));

  function decodePlane(bits: FilmBits, plane: PicturePlane, span: number): void {
    if (version === "k" && bits.read(1) === 1) {
      plane.pixels.fill(bits.read(8));
    } else {
      const lists = openLists(bits, { columns: plane.columns, span, version });
      const paintRow = rowPainter(bits, lists, plane);
      for (let row = 0; row < plane.rows; row++) {
        for (const list of Object.values(lists)) list.refill();
        paintRow(row);
      }
    }
    bits.align();
  }

  return {
    /** Decodes the next picture. One that is damaged throws, and leaves the last one as it was. */
    decode(bytes: Uint8Array): void {
      const bits = filmBits(bytes);
      for (const plane of [...alpha, y]) {
        if (version >= "i") bits.skip(32);
        decodePlane(bits, plane, plane.columns);
      }
      for (const plane of colours) {
        // A grey film may leave them out.
        if (bits.isOver) plane.pixels.fill(GREY);
        else decodePlane(bits, plane, colourSpan);
      }
      for (const plane of [...alpha, y, ...colours]) {
        [plane.pixels, plane.previous] = [plane.previous, plane.pixels];
      }
    },

    /** A copy of the newest picture. */
    picture(): FilmPicture {
      const planes = [y, u, v, ...alpha].map(({ previous, stride, height }) => previous.subarray(0, stride * height));
      return { yuv: joinBytes(planes), strides: [y.stride, u.stride, v.stride] };
    },
  };
}
