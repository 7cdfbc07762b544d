/** The figures by which a draw result identifies its picture. Each is computed once per picture. */

import { fnv1a } from "../../drawing/drawlist.ts";
import type { LayerFrame } from "../../formats/cof.ts";
import { getOrCreate } from "../../lib/memo.ts";

export interface SpriteMetrics {
  /** The number of opaque pixels. */
  readonly opaque: number;
  /** Of the palette indices; present once a caller has passed them. */
  pixelHash?: number;
}

const metricsByPlane = new WeakMap<object, SpriteMetrics>();

/** `plane` is the frame that the bytes belong to; it must not change afterwards. */
export function spriteMetrics(plane: object, indices: Uint8Array | null, opaque: Uint8Array): SpriteMetrics {
  const metrics = getOrCreate(metricsByPlane, plane, () => ({ opaque: opaque.reduce((sum, byte) => sum + byte, 0) }));
  if (indices) metrics.pixelHash ??= fnv1a(indices);
  return metrics;
}

/** A picture's size, and its top left corner measured from the anchor. */
export type PictureBox = Pick<LayerFrame, "width" | "height" | "xOffset" | "yOffset">;

/** What a draw result says of a unit's picture: its box, measured from the anchor, and its pixels. */
export const pictureReport = (plane: LayerFrame) => {
  const { width, height, xOffset, yOffset, indexed } = plane;
  const { opaque, pixelHash } = spriteMetrics(plane, indexed, plane.opaque);
  return { width, height, xOffset, yOffset, opaque, pixelHash };
};
