/** Loads and draws the ornaments of a wide view. The page's own site serves them; only the palette is the game's. */
import { readActPalette } from "../../drawing/act-palette.ts";
import { type CanvasSource, frameCanvas } from "../../drawing/frame-canvas.ts";
import { decodeDc6 } from "../../formats/dc6.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { PANEL_ACT } from "../control-layout.ts";
import { WIDEMANTLE_FILES, type WidePart } from "./wide-layout.ts";

/** The pictures of each file's frames. */
export type WidemantleArt = ReadonlyMap<string, readonly HTMLCanvasElement[]>;

const FOLDER = "widemantle/";
const CLIP_ROWS = 32768;

/** Rejects when the palette or any of the files is missing. The `cause` is the status that the host answered with. */
export async function loadWidemantleArt(read: ReadAsset, documentObject: CanvasSource): Promise<WidemantleArt> {
  const palette = readActPalette(read, PANEL_ACT);
  const files = WIDEMANTLE_FILES.map(async (name) => {
    const response = await fetch(`${FOLDER}${name}.dc6`);
    if (!response.ok) throw new Error(`${name}: ${response.status}`, { cause: response.status });
    const { frames } = decodeDc6(new Uint8Array(await response.arrayBuffer()));
    return [name, frames.map((frame) => frameCanvas(frame, palette, documentObject))] as const;
  });
  return new Map(await Promise.all(files));
}

/** Draws from the canvas's corner at this scale, whatever the context's transform. */
export function drawParts(
  ctx: CanvasRenderingContext2D,
  art: WidemantleArt,
  parts: readonly WidePart[],
  scale: number,
): void {
  for (const { name, frame, x, y, clip } of parts) {
    const image = art.get(name)?.[frame];
    if (!image) continue;
    ctx.save();
    try {
      ctx.setTransform(scale, 0, 0, scale, 0, 0);
      if (clip) {
        ctx.beginPath();
        ctx.rect(clip[0], 0, clip[1] - clip[0], CLIP_ROWS);
        ctx.clip();
      }
      ctx.drawImage(image, x, y);
    } finally {
      ctx.restore();
    }
  }
}
