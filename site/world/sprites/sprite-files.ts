/** Reads and decodes the files of layered animations. A file is decoded once for as long as its bytes are cached. */
import { type Cof, decodeCof, type LayerAnimation, type LayerFrame } from "../../formats/cof.ts";
import { decodeDc6 } from "../../formats/dc6.ts";
import { decodeDcc } from "../../formats/dcc.ts";
import type { Extent } from "../../formats/dcc-direction.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { dccDirection } from "./directions.ts";
import { createRenderCache } from "./render-cache.ts";

/** The art of one layer: a DCC, or a DC6 in the same shape. */
export interface LayerArt extends LayerAnimation {
  readonly container?: "DC6";
  readonly directionRecords: readonly ({ readonly frames: readonly LayerFrame[]; readonly box?: Extent } | null)[];
}

/** A layer's art and the direction block that is drawn from it. */
export interface Layer {
  readonly art: LayerArt;
  readonly block: number;
}

const DCC_DIRECTIONS_AT = 2;

const layouts = new WeakMap<Uint8Array, Cof>();
const sheets = new WeakMap<Uint8Array, LayerArt>();
const dccBlocks = new WeakMap<Uint8Array, Map<number, LayerArt>>();

/** Returns a reader that hands out the same bytes again while the file is among the most recently used. */
export function cachingReader(read: ReadAsset, limit: number, maxBytes: number): ReadAsset {
  const files = createRenderCache<Uint8Array>({ limit, maxBytes, byteSize: (bytes) => bytes.length });
  return (path) => getOrCreate(files, path, () => read(path));
}

export const layoutOf = (bytes: Uint8Array): Cof => getOrCreate(layouts, bytes, () => decodeCof(bytes));

/** Decodes one direction block of a DCC; throws if the file lacks it. */
export function dccLayer(bytes: Uint8Array, block: number): Layer {
  const blocks = getOrCreate(dccBlocks, bytes, () => new Map());
  return { art: getOrCreate(blocks, block, () => decodeDcc(bytes, { directions: [block] })), block };
}

/**
 * Decodes the block that shows this facing, or every block for null. The layers of one unit can differ in their number
 * of directions.
 */
export function dccLayerFacing(bytes: Uint8Array, facing: number | null): Layer {
  const block = dccDirection(facing, bytes[DCC_DIRECTIONS_AT] ?? 0);
  return facing === null ? { art: decodeDcc(bytes), block } : dccLayer(bytes, block);
}

/** Some layers are shipped as DC6 sheets. */
export const dc6AsDcc = (bytes: Uint8Array): LayerArt =>
  getOrCreate(sheets, bytes, () => {
    const { directions, framesPerDirection, frames } = decodeDc6(bytes);
    const planes = frames.map(({ width, height, offsetX, offsetY, indices, opaque }) => ({
      width,
      height,
      xOffset: offsetX,
      // The offset names the bottom row, which is also where the layer's shadow begins.
      yOffset: offsetY,
      bottomUp: false,
      indexed: indices,
      opaque,
    }));
    const directionRecords = Array.from({ length: directions }, (_, direction) => ({
      frames: planes.slice(direction * framesPerDirection, (direction + 1) * framesPerDirection),
    }));
    return { container: "DC6" as const, directions, framesPerDirection, directionRecords };
  });

/** What the objects around a frame's pixels take, roughly. */
const FRAME_OVERHEAD_BYTES = 192;

/** An estimate of the memory that the decoded blocks take. */
export const decodedBytes = ({ directionRecords }: LayerArt): number =>
  directionRecords
    .flatMap((block) => block?.frames ?? [])
    .reduce((sum, { indexed, opaque }) => sum + indexed.length + opaque.length + FRAME_OVERHEAD_BYTES, 0);
