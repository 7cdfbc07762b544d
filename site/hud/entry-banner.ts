/** The strip of art that names an area for a few seconds when the hero arrives in it. */
import { actArt, celCorner } from "../drawing/act-art.ts";
import { actPalettePath, clampAct } from "../drawing/act-palette.ts";
import { DRAW_MODE, type DrawRecord, recordDc6 } from "../drawing/drawlist.ts";
import type { CanvasSource } from "../drawing/frame-canvas.ts";
import type { Dc6Frame } from "../formats/dc6.ts";
import { getOrCreate } from "../lib/memo.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { sceneTransform } from "../lib/scene.ts";

/** `frames` is how many game ticks it shows; `colour` is the red text colour. */
export const ENTRY_BANNER = Object.freeze({ frames: 120, rowY: 160, centre: 400, mode: DRAW_MODE.opaque, colour: 1 });

const entryFilePath = (act: number, entryFile: string): string =>
  `data\\local\\ui\\eng\\act${clampAct(act)}\\${entryFile.toLowerCase()}.dc6`;

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** The left column of each frame, when they stand side by side in the middle. */
export function entryFrameAnchors(widths: readonly number[]): number[] {
  const left = ENTRY_BANNER.centre - Math.floor(sum(widths) / 2) - 1;
  return widths.map((_, i) => left + sum(widths.slice(0, i)));
}

interface LevelArt {
  readonly path: string;
  readonly cels: readonly { readonly frame: Dc6Frame; readonly image: HTMLCanvasElement; readonly x: number }[];
  readonly totalWidth: number;
  /** Why there are no cels. */
  readonly error: string;
}

export interface Arrival {
  readonly levelId: number;
  readonly entryFile: string;
  readonly act: number;
}

export type EntryBanner = ReturnType<typeof createEntryBanner>;

export function createEntryBanner(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const byLevel = new Map<number, LevelArt>();

  function load({ act, entryFile }: Arrival): LevelArt {
    const path = entryFilePath(act, entryFile);
    try {
      const frames = art.frames(path);
      const widths = frames.map(({ width }) => width);
      const anchors = entryFrameAnchors(widths);
      const cels = frames.map((frame, i) => ({
        frame,
        image: art.image(act, frame, ENTRY_BANNER.colour),
        x: anchors[i]!,
      }));
      return { path, cels, totalWidth: sum(widths), error: "" };
    } catch (error) {
      return { path, cels: [], totalWidth: 0, error: String(error) };
    }
  }

  return {
    /** Unlike the HUD, the banner grows with the canvas. */
    draw(ctx: CanvasRenderingContext2D, width: number, height: number, arrival: Arrival) {
      const { path, cels, totalWidth, error } = getOrCreate(byLevel, arrival.levelId, () => load(arrival));
      const { scale, left, top } = sceneTransform(width, height);
      const drawAs = { op: "celcolor", mode: ENTRY_BANNER.mode, extra: ENTRY_BANNER.colour };
      const blits = cels.map(({ frame, image, x }, i): DrawRecord => {
        const [celX, celY] = celCorner(frame, x, ENTRY_BANNER.rowY);
        ctx.drawImage(image, left + celX * scale, top + celY * scale, image.width * scale, image.height * scale);
        return recordDc6(path, i, frame, celX, celY, drawAs);
      });
      const drawn = { level: arrival.levelId, entryFile: arrival.entryFile, path, blits, error };
      if (error) return drawn;
      const { rowY: y, mode, colour } = ENTRY_BANNER;
      return { ...drawn, totalWidth, y, mode, colour, palette: actPalettePath(arrival.act), left: cels[0]?.x ?? null };
    },
  };
}
