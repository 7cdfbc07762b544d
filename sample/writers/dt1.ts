/** Writes DT1 tile libraries. */
import type { Picture } from "../art/picture.ts";
import { type ByteWriter, byteWriter } from "./bytes.ts";

export interface Tile {
  /** What the tile is: 0 floor, 1 to 12 and 14 walls, 13 shadow, 15 roof, 16 to 19 lower walls. */
  readonly orientation: number;
  readonly main: number;
  readonly sub: number;
  readonly direction: number;
  /** How often this one is picked among the tiles of one identity. */
  readonly rarity: number;
  readonly roofHeight?: number;
  readonly water?: boolean;
  /** 25 flags, 5 · y + x; bit 0 keeps walkers out. None means that all are free. */
  readonly subtiles?: readonly number[];
  /**
   * A floor is 160 × 80 and fills its diamond. Anything else is free in size; its offsets say where
   * its left column and its bottom row stand from the tile's top corner point, y down.
   */
  readonly picture: Picture;
}

const ROOF = 15;
const HEADER = 276;
const TILE = 96;
const BLOCK = 20;

interface Block {
  readonly x: number;
  readonly y: number;
  readonly gridX: number;
  readonly gridY: number;
  readonly format: 0 | 1;
  readonly data: Uint8Array;
}

/** A tile library. */
export function writeDt1(tiles: readonly Tile[]): Uint8Array {
  const out = byteWriter().u32(7, 6).zeros(260).u32(tiles.length, HEADER);
  const bodies = tiles.map(({ orientation, picture }) => {
    // Roofs are lit as floors are: the first 15 rows of each block.
    const blocks = orientation === 0 ? floorBlocks(picture) : looseBlocks(picture, orientation === ROOF ? 15 : 32);
    return { count: blocks.length, bytes: writeBlocks(blocks) };
  });
  let at = HEADER + TILE * tiles.length;
  tiles.forEach((tile, i) => {
    const body = bodies[i] as (typeof bodies)[number];
    writeTileHeader(out, tile, at, body.bytes.length, body.count);
    at += body.bytes.length;
  });
  for (const { bytes } of bodies) out.append(bytes);
  return out.done();
}

function writeTileHeader(out: ByteWriter, tile: Tile, at: number, length: number, blocks: number) {
  const { picture } = tile;
  const floor = tile.orientation === 0;
  out.u32(tile.direction).u16(tile.roofHeight ?? 0, tile.water ? 2 : 0);
  out.u32(floor ? 80 : -Math.ceil(picture.height / 32) * 32, 160, 0);
  out.u32(tile.orientation, tile.main, tile.sub, tile.rarity, 0);
  out.append(Uint8Array.from({ length: 25 }, (_, i) => tile.subtiles?.[i] ?? 0)).zeros(7);
  out.u32(at, length, blocks).zeros(12);
}

function writeBlocks(blocks: readonly Block[]): Uint8Array {
  const out = byteWriter();
  let at = BLOCK * blocks.length;
  for (const { x, y, gridX, gridY, format, data } of blocks) {
    out.u16(x, y, 0).u8(gridX, gridY).u16(format).u32(data.length).u16(0).u32(at);
    at += data.length;
  }
  for (const { data } of blocks) out.append(data);
  return out.done();
}

/** The 15 rows of a small diamond: 4, 8 … 32 … 8, 4 pixels, centred in 32 columns. */
const DIAMOND_ROWS: readonly number[] = Array.from({ length: 15 }, (_, y) => 4 * (y < 8 ? y + 1 : 15 - y));

function floorBlocks({ width, pixels }: Picture): Block[] {
  return Array.from({ length: 25 }, (_, n): Block => {
    const gridX = n % 5;
    const gridY = Math.floor(n / 5);
    const x = 64 + 16 * (gridX - gridY);
    const y = 8 * (gridX + gridY);
    const data = DIAMOND_ROWS.flatMap((run, row) => {
      const from = (y + row) * width + x + (32 - run) / 2;
      return [...pixels.subarray(from, from + run)];
    });
    return { x, y, gridX, gridY, format: 1, data: Uint8Array.from(data) };
  });
}

function looseBlocks(picture: Picture, rows: number): Block[] {
  const left = picture.offsetX;
  const top = picture.offsetY - picture.height + 1;
  const blocks: Block[] = [];
  const from = (n: number, size: number) => Math.floor(n / size) * size;
  for (let y = from(top, rows); y <= picture.offsetY; y += rows) {
    for (let x = from(left, 32); x < left + picture.width; x += 32) {
      const data = blockRows(picture, x - left, y - top, rows);
      if (data) blocks.push({ x, y, gridX: 0, gridY: 0, format: 0, data });
    }
  }
  return blocks;
}

/** One piece of 32 columns as pairs (skip, run) with their indices; undefined when nothing is there. */
function blockRows(
  { width, height, pixels, opaque }: Picture,
  left: number,
  top: number,
  rows: number,
): Uint8Array | undefined {
  const out = byteWriter();
  let anything = false;
  const solid = (x: number, y: number) =>
    x >= 0 && y >= 0 && x < width && y < height && opaque[y * width + x] !== 0 && pixels[y * width + x] !== 0;
  for (let y = top; y < top + rows; y++) {
    let skipFrom = left;
    for (let x = left; x < left + 32; ) {
      if (!solid(x, y)) {
        x++;
        continue;
      }
      const start = x;
      while (x < left + 32 && solid(x, y)) x++;
      out.u8(start - skipFrom, x - start).append(pixels.subarray(y * width + start, y * width + x));
      skipFrom = x;
      anything = true;
    }
    out.u8(0, 0);
  }
  return anything ? out.done() : undefined;
}
