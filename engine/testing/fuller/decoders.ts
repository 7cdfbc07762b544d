/** The engine's own decoders of sprites and fonts, and its widths of texts. */
import { DC6_FRAME_OFFSET, DCC_FRAME_META, FONT_TABLE_RECORD } from "../../../site/engine/records/engine-files.ts";
import { decodeDc6 } from "../../../site/formats/dc6.ts";
import { decodeDcc } from "../../../site/formats/dcc.ts";
import { decodeFontTbl } from "../../../site/formats/font-table.ts";
import { orNull } from "../../../site/lib/errors.ts";
import type { Family } from "../../exports/exports.ts";
import { keptBlock, keptRecords, writeRecords } from "../../memory.ts";

const REFUSED = -1;
const LINE_FEED = 10;
const COLOUR_CODE = /\u00ffc[0-6](?=.)/gs;
/** The transforms that dye items, with the colours of each and the bytes from one to the next. */
const DYES = { transforms: [1, 2, 5, 6, 7, 8], colours: 21, stride: 105 * 256 };

/** Lays the planes back to back, and returns where each begins. */
function pack(planes: readonly Uint8Array[]) {
  const starts: number[] = [];
  const bytes = new Uint8Array(planes.reduce((sum, { length }) => sum + length, 0));
  planes.reduce((at, plane) => {
    starts.push(at);
    bytes.set(plane, at);
    return at + plane.length;
  }, 0);
  return { bytes, starts };
}

export const decoderExports: Family = ({ memory }) => {
  const given = (address: number, length: number) => memory.HEAPU8.slice(address, address + length);
  const [dc6Offsets, dccFrames] = [keptRecords(memory, DC6_FRAME_OFFSET), keptRecords(memory, DCC_FRAME_META)];
  const [keepDc6, keepDcc] = [keptBlock(memory), keptBlock(memory)];
  let [dc6Pixels, dccPixels, dc6Starts, dccMeta] = [0n, 0n, 0n, 0n];

  const textOf = (units: number, count: number) => new TextDecoder("utf-16le").decode(given(units, count * 2));
  function widthOf(advances: number, text: string): number {
    const codes = Array.from(text, (_, i) => text.charCodeAt(i)).filter((code) => code !== LINE_FEED);
    return codes.reduce((sum, code) => sum + (memory.HEAPU8[advances + code] ?? 0), 0);
  }

  return {
    q9_dc6_decode(file, length) {
      const sheet = orNull(() => decodeDc6(given(file, length)));
      if (!sheet) return REFUSED;
      const { bytes, starts } = pack(sheet.frames.flatMap(({ indices, opaque }) => [indices, opaque]));
      dc6Pixels = keepDc6(bytes);
      dc6Starts = dc6Offsets(...sheet.frames.map((_, i) => ({ offset: starts[2 * i]! })));
      return sheet.frames.length;
    },
    q9_dc6_frame_offsets: () => dc6Starts,
    q9_dc6_pixels: () => dc6Pixels,

    q9_dcc_decode_direction(file, length, direction) {
      const animation = orNull(() => decodeDcc(given(file, length), { directions: [direction] }));
      const frames = animation?.directionRecords[direction]?.frames;
      if (!frames) return REFUSED;
      const { bytes, starts } = pack(frames.map(({ indexed }) => indexed));
      dccPixels = keepDcc(bytes);
      dccMeta = dccFrames(
        ...frames.map(({ width, height, xOffset, yOffset, bottomUp }, i) => {
          return { width, height, xOffset, yOffset, bottomUp: Number(bottomUp), pixelOffset: starts[i]! };
        }),
      );
      return frames.length;
    },
    q9_dcc_frame_meta: () => dccMeta,
    q9_dcc_pixels: () => dccPixels,

    q9_win_font_tbl_decode(file, length, out) {
      const table = orNull(() => decodeFontTbl(given(file, length)));
      const characters = [...(table?.chars ?? [])].map(([code, { width, height, imageIndex }]) => {
        return { code, advance: width, height, frame: imageIndex };
      });
      return writeRecords(memory, out, FONT_TABLE_RECORD, characters);
    },
    q9_win_text_width: (advances, units, count) => widthOf(advances, textOf(units, count)),
    q9_win_text_width_cc: (advances, units, count) => widthOf(advances, textOf(units, count).replace(COLOUR_CODE, "")),

    Q9CMP_14EC0_TableIndex: (transform, colour) =>
      DYES.transforms.includes(transform) && colour < DYES.colours ? transform * DYES.stride + colour * 256 : 0,
  };
};
