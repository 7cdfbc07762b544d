/** Tiles, libraries and light for tests, in a palette whose index is its red value. */
import type { Q9SessionTile } from "../../../engine/records/terrain.ts";
import { DT1_BLOCK_HEADER, DT1_HEADER, DT1_TILE_HEADER } from "../../../formats/dt1.ts";
import { PL2_ADDITIVE, PL2_ALPHA, PL2_ALPHA_25, PL2_BYTES } from "../../../formats/pl2.ts";
import { joinBytes } from "../../../lib/record.ts";
import { createLightmap, type SessionLightmap } from "../light-map.ts";
import { worldToScreen } from "../projection.ts";
import type { PlacedTile } from "../terrain-records.ts";

export interface TestArt {
  readonly orientation: number;
  /** The index of every pixel. */
  readonly colour: number;
  readonly mainIndex?: number;
  readonly rarity?: number;
  readonly roofHeight?: number;
  /** Diamonds for a floor, else squares of 32 pixels. One at the origin when absent. */
  readonly blocks?: readonly { x: number; y: number; gridX?: number; gridY?: number }[];
}

export function testLibrary(...arts: readonly TestArt[]): Uint8Array {
  const headers: Uint8Array[] = [];
  const bodies: Uint8Array[] = [];
  let blockHeadersOffset = DT1_HEADER.size + arts.length * DT1_TILE_HEADER.size;
  for (const { colour, blocks = [{ x: 0, y: 0 }], ...fields } of arts) {
    const format = fields.orientation === 0 ? 1 : 0;
    const row = Uint8Array.of(0, 32, ...new Array(32).fill(colour), 0, 0);
    const data = format === 1 ? new Uint8Array(256).fill(colour) : joinBytes(new Array(32).fill(row));
    const shared = { format, dataLength: data.length, dataOffset: blocks.length * DT1_BLOCK_HEADER.size };
    const body = joinBytes([...blocks.map((block) => DT1_BLOCK_HEADER.bytes({ ...block, ...shared })), data]);
    headers.push(DT1_TILE_HEADER.bytes({ ...fields, blockHeadersOffset, blockCount: blocks.length }));
    bodies.push(body);
    blockHeadersOffset += body.length;
  }
  const header = { versionMajor: 7, versionMinor: 6, tileCount: arts.length, tileHeadersOffset: DT1_HEADER.size };
  return joinBytes([DT1_HEADER.bytes(header), ...headers, ...bodies]);
}

export function testTile(fields: Partial<PlacedTile> = {}): PlacedTile {
  const { worldX = 0, worldY = 0, orientation = 0 } = fields;
  const { x: screenX, y: screenY } = worldToScreen(5 * worldX, 5 * worldY);
  const zeros = { room: 0, ordinal: 0, mainIndex: 0, subIndex: 0, frameIndex: 0, width: 0, height: 0, flags: 0 };
  const layer = orientation === 0 ? 0 : orientation === 15 ? 2 : 1;
  const art = { librarySlot: 0, libraryIndex: 0, entryHint: 0, pop: 0 };
  const tile: Q9SessionTile = { ...zeros, ...art, layer, orientation, worldX, worldY, screenX, screenY };
  return { ...tile, ...fields };
}

/** Stored as blue, green, red. */
export const TEST_PALETTE = Uint8Array.from({ length: 768 }, (_, at) => (at % 3 === 2 ? (at - 2) / 3 : 0));

/** Light adds its level to an index, and each blend tells its row from its column. */
export const TEST_PL2 = new Uint8Array(PL2_BYTES);
for (let row = 0; row < 256; row++) {
  TEST_PL2[4 * row] = row;
  for (let column = 0; column < 256; column++) {
    const at = row * 256 + column;
    if (row < 32) TEST_PL2[1024 + at] = column + row;
    TEST_PL2[PL2_ALPHA_25 + at] = row - column;
    TEST_PL2[PL2_ALPHA + at] = row - 2 * column;
    TEST_PL2[PL2_ADDITIVE + at] = row + 2 * column;
  }
}

/** A light map around the world's origin. */
export function testLight(intensity: (x: number, y: number) => number, ambient = 0): SessionLightmap {
  const cells = Uint8Array.from({ length: 48 * 48 }, (_, at) => intensity((at % 48) - 24, Math.floor(at / 48) - 24));
  const unused = { sources: 0, list: [], colours: [], blocked: cells, cellColours: cells };
  return createLightmap({ ...unused, origin: [-24, -24], ambient, cells, ambientColour: [0, 0, 0] });
}

export const readerOfFiles = (files: Readonly<Record<string, Uint8Array | undefined>>) => (path: string) => {
  const bytes = files[path];
  if (!bytes) throw new Error("no such file");
  return bytes;
};
