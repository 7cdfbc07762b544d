/**
 * DT1 tile libraries: the floors, walls, shadows and roofs that the maps are laid with. A tile is made of
 * blocks 32 pixels wide, which are kept beside the whole tile's picture since the terrain is lit by block.
 */

import { i16, i32, type RecordOf, raw, record, u8, u16, u32, viewOf } from "../lib/record.ts";
import { type BytesInput, bytesOf, isPictureSize, pixelLimitOf, requireRange } from "./input.ts";
import type { IndexedPixels } from "./palette.ts";

const MAX_ENTRIES = 1048576;

export const DT1_HEADER = record(276, {
  versionMajor: i32(0),
  versionMinor: i32(4),
  tileCount: u32(268),
  tileHeadersOffset: u32(272),
});

export const DT1_TILE_HEADER = record(96, {
  direction: i32(0),
  roofHeight: i16(4),
  materialFlags: u16(6),
  /** The two bytes of the material flags. */
  soundIndex: u8(6),
  animated: u8(7),
  height: i32(8),
  width: i32(12),
  heightToBottom: i32(16),
  /** With the main and the sub index, what maps ask for. */
  orientation: i32(20),
  mainIndex: i32(24),
  subIndex: i32(28),
  /** Chooses among tiles that share the same three numbers. */
  rarity: i32(32),
  transparentColor: u32(36),
  subtileFlags: raw(40, 25),
  /** The offsets of block data count from here. */
  blockHeadersOffset: u32(72),
  blockDataLength: u32(76),
  blockCount: u32(80),
  cacheIndex: u16(90),
});

export const DT1_BLOCK_HEADER = record(20, {
  x: i16(0),
  y: i16(2),
  unknown: u16(4),
  gridX: u8(6),
  gridY: u8(7),
  format: u16(8),
  dataLength: u32(10),
  unknown2: u16(14),
  dataOffset: u32(16),
});

export interface Dt1BlockPixels {
  /** 32 to a row. */
  readonly indices: Uint8Array;
  /** 255 where the block has a pixel, also one of index 0. */
  readonly written: Uint8Array;
}

type BlockHeader = Readonly<RecordOf<typeof DT1_BLOCK_HEADER>>;
export type Dt1Block = BlockHeader & { readonly pixels: Dt1BlockPixels };

/** The box that holds every block. */
export interface Dt1Box {
  /** The picture's top left corner in tile pixels. */
  readonly originX: number;
  readonly originY: number;
  readonly width: number;
  readonly height: number;
}

/** The whole tile, top row first. In a tile, index 0 is clear. */
export type Dt1TilePixels = Dt1Box & IndexedPixels;

/** The pixels are decoded when they are first asked for, and throw if they are damaged. */
export interface Dt1Tile extends Readonly<RecordOf<typeof DT1_TILE_HEADER>> {
  readonly box: Dt1Box;
  readonly blocks: readonly Dt1Block[];
  readonly pixels: Dt1TilePixels;
}

export interface Dt1Library extends Readonly<RecordOf<typeof DT1_HEADER>> {
  readonly tiles: readonly Dt1Tile[];
}

/** Blocks are this wide and, but for diamonds, as high. */
export const DT1_BLOCK_SIDE = 32;
/** The block format of a diamond. */
export const DT1_ISOMETRIC = 1;
const SKIP_RUN_FORMATS: ReadonlySet<number> = new Set([0, 0x1001, 0x2005]);

/** Where each row of a diamond begins, and how long it is. */
export const DT1_ISO_SKIP: readonly number[] = [14, 12, 10, 8, 6, 4, 2, 0, 2, 4, 6, 8, 10, 12, 14];
const DT1_ISO_RUN: readonly number[] = DT1_ISO_SKIP.map((skip) => DT1_BLOCK_SIDE - 2 * skip);
const DIAMOND_BYTES = 256;

const rowsOf = (block: BlockHeader) => (block.format === DT1_ISOMETRIC ? DT1_ISO_SKIP.length : DT1_BLOCK_SIDE);

/** Decodes the whole library at once, and so finds any damage. */
export function decodeDt1(input: BytesInput): Dt1Library {
  const bytes = bytesOf(input, "DT1");
  const tiles = openDt1(bytes);
  for (const tile of tiles) void tile.pixels;
  return { ...readHeader(bytes), tiles };
}

function readHeader(bytes: Uint8Array): RecordOf<typeof DT1_HEADER> {
  requireRange(bytes, 0, DT1_HEADER.size, "DT1 header");
  const header = DT1_HEADER.read(viewOf(bytes));
  const { versionMajor, versionMinor, tileCount, tileHeadersOffset } = header;
  if (versionMajor !== 7 || versionMinor !== 6) {
    throw new RangeError(`unsupported DT1 version ${versionMajor}.${versionMinor}`);
  }
  if (tileCount > MAX_ENTRIES) throw new RangeError(`invalid DT1 tile count ${tileCount}`);
  requireRange(bytes, tileHeadersOffset, tileCount * DT1_TILE_HEADER.size, "DT1 tile headers");
  return header;
}

/** The tiles of a library, whose bytes must stay as they are. A level draws few of its thousands, so only they are decoded. */
export function openDt1(bytes: Uint8Array): Dt1Tile[] {
  const { tileCount, tileHeadersOffset } = readHeader(bytes);
  const view = viewOf(bytes);
  const limit = pixelLimitOf(bytes);
  let total = 0;

  function decode(headers: readonly BlockHeader[], dataStart: number, box: Dt1Box, t: number) {
    if (headers.length > 0 && !isPictureSize(box.width, box.height)) {
      throw new RangeError(`invalid DT1 tile ${t} pixel bounds ${box.width}x${box.height}`);
    }
    total += box.width * box.height + headers.length * DT1_BLOCK_SIDE ** 2;
    if (total > limit) throw new RangeError(`DT1 tile ${t} takes the library past ${limit} pixels`);
    return decodeTilePixels(bytes, dataStart, headers, box, t);
  }

  return Array.from({ length: tileCount }, (_, t) => {
    const header = DT1_TILE_HEADER.read(view, tileHeadersOffset + t * DT1_TILE_HEADER.size);
    const { blockHeadersOffset, blockCount } = header;
    if (blockCount > MAX_ENTRIES) throw new RangeError(`invalid DT1 tile ${t} block count ${blockCount}`);
    requireRange(bytes, blockHeadersOffset, blockCount * DT1_BLOCK_HEADER.size, `DT1 tile ${t} block headers`);
    let headers: readonly BlockHeader[] | undefined;
    let box: Dt1Box | undefined;
    let art: Pick<Dt1Tile, "blocks" | "pixels"> | undefined;
    const headersOf = () => (headers ??= readBlockHeaders(view, blockHeadersOffset, blockCount));
    const boxAround = () => (box ??= boxOf(headersOf()));
    const artOf = () => (art ??= decode(headersOf(), blockHeadersOffset, boxAround(), t));
    return {
      get box() {
        return boxAround();
      },
      get blocks() {
        return artOf().blocks;
      },
      get pixels() {
        return artOf().pixels;
      },
      // The header goes last: an object that grows after a spread is an order of magnitude slower to make.
      ...header,
    };
  });
}

const readBlockHeaders = (view: DataView, offset: number, count: number): BlockHeader[] =>
  Array.from({ length: count }, (_, b) => DT1_BLOCK_HEADER.read(view, offset + b * DT1_BLOCK_HEADER.size));

function boxOf(blocks: readonly BlockHeader[]): Dt1Box {
  if (blocks.length === 0) return { originX: 0, originY: 0, width: 0, height: 0 };
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const block of blocks) {
    left = Math.min(left, block.x);
    top = Math.min(top, block.y);
    right = Math.max(right, block.x + DT1_BLOCK_SIDE);
    bottom = Math.max(bottom, block.y + rowsOf(block));
  }
  return { originX: left, originY: top, width: right - left, height: bottom - top };
}

/** Where a block's pixels go: `plane` holds its own two planes and the tile's. */
interface BlockTarget {
  readonly plane: Uint8Array;
  readonly indices: number;
  readonly written: number;
  readonly tile: number;
  readonly tileWidth: number;
}

function writeRun(target: BlockTarget, column: number, row: number, source: Uint8Array, from: number, run: number) {
  const { plane } = target;
  const inBlock = row * DT1_BLOCK_SIDE + column;
  const indices = target.indices + inBlock;
  const written = target.written + inBlock;
  const tile = target.tile + row * target.tileWidth + column;
  for (let i = 0; i < run; i++) {
    const index = source[from + i]!;
    plane[indices + i] = index;
    plane[written + i] = 255;
    plane[tile + i] = index;
  }
}

function decodeTilePixels(
  bytes: Uint8Array,
  dataStart: number,
  headers: readonly BlockHeader[],
  box: Dt1Box,
  t: number,
): Pick<Dt1Tile, "blocks" | "pixels"> {
  const { width, height, originX, originY } = box;
  const area = width * height;
  const blockBytes = headers.reduce((sum, header) => sum + 2 * DT1_BLOCK_SIDE * rowsOf(header), 0);
  const plane = new Uint8Array(2 * area + blockBytes);

  let free = 2 * area;
  const blocks = headers.map((header, b): Dt1Block => {
    const size = DT1_BLOCK_SIDE * rowsOf(header);
    const indices = free;
    const written = indices + size;
    free = written + size;
    const name = `DT1 tile ${t} block ${b}`;
    requireRange(bytes, dataStart + header.dataOffset, header.dataLength, `${name} pixel data`);
    const data = bytes.subarray(dataStart + header.dataOffset, dataStart + header.dataOffset + header.dataLength);
    const tile = (header.y - originY) * width + header.x - originX;
    const target = { plane, indices, written, tile, tileWidth: width };
    if (header.format === DT1_ISOMETRIC) drawDiamond(target, data, name);
    else if (SKIP_RUN_FORMATS.has(header.format)) drawRuns(target, data, name);
    else throw new RangeError(`unsupported ${name} format 0x${header.format.toString(16)}`);
    const pixels = { indices: plane.subarray(indices, written), written: plane.subarray(written, free) };
    return { pixels, ...header };
  });

  // Only now, since a later block may clear what an earlier one drew.
  markOpaque(plane, area);
  return { blocks, pixels: { ...box, indices: plane.subarray(0, area), opaque: plane.subarray(area, 2 * area) } };
}

/** Writes the second plane: 255 where the first one has an index other than 0. */
function markOpaque(plane: Uint8Array, area: number): void {
  const view = viewOf(plane);
  let i = 0;
  for (; i <= area - 4; i += 4) {
    const four = view.getInt32(i);
    if (four === 0) continue;
    // The top bit of each of the four bytes that is not 0, spread over its byte.
    const tops = (((four & 0x7f7f7f7f) + 0x7f7f7f7f) | four) & 0x80808080;
    view.setInt32(area + i, (tops << 1) - (tops >>> 7));
  }
  for (; i < area; i++) if (plane[i] !== 0) plane[area + i] = 255;
}

function drawDiamond(target: BlockTarget, data: Uint8Array, name: string): void {
  if (data.length !== DIAMOND_BYTES) throw new RangeError(`${name} isometric data must be ${DIAMOND_BYTES} bytes`);
  for (let row = 0, at = 0; row < DT1_ISO_RUN.length; row++) {
    const run = DT1_ISO_RUN[row]!;
    writeRun(target, DT1_ISO_SKIP[row]!, row, data, at, run);
    at += run;
  }
}

/** Pairs of a skip and a run; two zeros end the row. */
function drawRuns(target: BlockTarget, data: Uint8Array, name: string): void {
  let column = 0;
  let row = 0;
  for (let at = 0; at < data.length; ) {
    if (at + 2 > data.length) throw new RangeError(`truncated ${name} RLE command`);
    const skip = data[at++]!;
    const run = data[at++]!;
    if (run === 0) {
      if (skip !== 0) throw new RangeError(`${name} has a zero-length RLE run`);
      column = 0;
      if (++row > DT1_BLOCK_SIDE) throw new RangeError(`${name} RLE row overrun`);
      continue;
    }
    column += skip;
    if (row >= DT1_BLOCK_SIDE || column + run > DT1_BLOCK_SIDE) throw new RangeError(`${name} RLE pixel overrun`);
    if (at + run > data.length) throw new RangeError(`truncated ${name} RLE run`);
    writeRun(target, column, row, data, at, run);
    column += run;
    at += run;
  }
}
