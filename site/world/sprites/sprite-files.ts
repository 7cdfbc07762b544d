/**
 * Reads and decodes the files of layered animations. What was decoded from a file is found again for as long as its
 * bytes are cached and an animation still holds it.
 */
import { type Cof, decodeCof, type LayerAnimation, type LayerFrame } from "../../formats/cof.ts";
import { decodeDc6 } from "../../formats/dc6.ts";
import { decodeDcc } from "../../formats/dcc.ts";
import type { Extent } from "../../formats/dcc-direction.ts";
import { createBoundedCache } from "../../lib/bounded-cache.ts";
import { getOrCreate, type Store, weakStore } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { dccDirection } from "./directions.ts";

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
/** By direction block; a DC6 sheet is decoded whole. */
const arts = new WeakMap<Uint8Array, Store<number | "sheet", LayerArt>>();
const artsOf = (bytes: Uint8Array) => getOrCreate(arts, bytes, weakStore);

/** Returns a reader that hands out the same bytes again while the file is among the most recently used. */
export function cachingReader(read: ReadAsset): ReadAsset {
  const files = createBoundedCache<Uint8Array>({ byteSize: (bytes) => bytes.length });
  return (path) => getOrCreate(files, path, () => read(path));
}

export const layoutOf = (bytes: Uint8Array): Cof => getOrCreate(layouts, bytes, () => decodeCof(bytes));

/** Decodes one direction block of a DCC; throws if the file lacks it. */
export function dccLayer(bytes: Uint8Array, block: number): Layer {
  return { art: getOrCreate(artsOf(bytes), block, () => decodeDcc(bytes, { directions: [block] })), block };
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
  getOrCreate(artsOf(bytes), "sheet", () => {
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

/** The layers of an animation, and roughly as much again for the frames that are composed of them. */
export const animationBytes = ({ components }: { readonly components: ReadonlyMap<number, LayerArt> }): number =>
  [...components.values()].reduce((sum, art) => sum + 2 * decodedBytes(art), 0);
