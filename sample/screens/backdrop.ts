/**
 * The grounds of the screens before a game. Each is painted once, wider than the game's frame of 800 × 600:
 * the whole painting is served beside the page, and the frame cut from it goes into the archives.
 */
import { type Canvas, createCanvas } from "@napi-rs/canvas";
import type { Ground } from "../art/moonlight.ts";
import { fromCanvas, indexed, type Painting, toCanvas } from "../art/painting.ts";
import { storedOf } from "../art/palette.ts";
import { crop, type Picture } from "../art/picture.ts";
import type { SampleFile } from "../files.ts";
import { uiFile } from "../ui-file.ts";

/** Where the frame lies in a wide painting. */
export interface Backdrop {
  readonly file: string;
  readonly w: number;
  readonly h: number;
  /** Pixels of the painting to one of the frame, across and down. */
  readonly s: number;
  readonly sy?: number;
  /** The place of the frame's first pixel in the painting. */
  readonly ox: number;
  readonly oy: number;
}

const size = { w: 2752, h: 1536 };

export const BACKDROPS = {
  trademarkscreenexp: { file: "trademarkscreenEXP.jpg", ...size, s: 1.94, ox: 585.31, oy: 283.5 },
  gameselectscreenexp: { file: "gameselectscreenEXP.jpg", ...size, s: 2.5171, sy: 2.5685, ox: 373.69, oy: -3.38 },
  characterselectscreenexp: {
    file: "characterselectscreenEXP.jpg",
    ...size,
    s: 2.5558,
    sy: 2.5866,
    ox: 356.88,
    oy: -9.13,
  },
  charactercreationscreenexp: {
    file: "charactercreationscreenEXP.jpg",
    ...size,
    s: 2.2778,
    sy: 2.2274,
    ox: 461,
    oy: 224.2,
  },
  creditsbckgexpand: { file: "creditsbckgexpand.jpg", ...size, s: 2.5406, sy: 2.5876, ox: 360.5, oy: -10.25 },
  skar: { file: "skar.jpg", ...size, s: 2.56, ox: 352, oy: 0 },
} as const satisfies Record<string, Backdrop>;

/** Detail 1 works at the size of the file; less is quicker and hardly seen on a screen. */
export function groundOf({ w, h, s, sy = s, ox, oy }: Backdrop, detail: number): Ground {
  return {
    width: Math.round(w * detail),
    height: Math.round(h * detail),
    across: (column) => ((column + 0.5) / detail - ox) / s,
    down: (row) => ((row + 0.5) / detail - oy) / sy,
    scale: s * detail,
  };
}

/** The light on a painting from either end inward, by parts of its width: on a still wider window black lies beside it. */
const FADE = [
  [0, 0],
  [0.02, 45],
  [0.04, 128],
  [0.06, 210],
  [0.08, 255],
] as const;

/** The whole painting for the page, and the frame for the game's archives; `path` lies in the folder of its screens. */
export function backdropFiles(backdrop: Backdrop, path: string, work: Painting): SampleFile[] {
  const wide = wideCanvas(backdrop, work);
  const context = wide.getContext("2d");
  const light = context.createLinearGradient(0, 0, wide.width, 0);
  for (const [at, grey] of FADE) {
    const colour = `rgb(${storedOf([grey, grey, grey])})`;
    light.addColorStop(at, colour);
    light.addColorStop(1 - at, colour);
  }
  context.globalCompositeOperation = "multiply";
  context.fillStyle = light;
  context.fillRect(0, 0, wide.width, wide.height);
  return [
    {
      archive: "beside the page",
      path: `widebg/${backdrop.file}`,
      bytes: new Uint8Array(wide.toBuffer("image/jpeg", 90)),
    },
    frameFile(backdrop, path, work),
  ];
}

/** The frame alone, for a screen without a painting of its own beside the page. */
export function frameFile(backdrop: Backdrop, path: string, work: Painting): SampleFile {
  const { w, h, s, sy = s, ox, oy } = backdrop;
  const wide = wideCanvas(backdrop, work);
  const frame = createCanvas(800, 600);
  const cut = frame.getContext("2d");
  cut.imageSmoothingQuality = "high";
  // Some paintings end inside the frame: their first and last rows are stretched over the rest.
  cut.drawImage(wide, 0, 0, w, 1, -ox / s, 0, w / s, 300);
  cut.drawImage(wide, 0, h - 1, w, 1, -ox / s, 300, w / s, 300);
  cut.drawImage(wide, -ox / s, -oy / sy, w / s, h / sy);
  return uiFile(`${path}.dc6`, tiles(indexed(fromCanvas(frame))));
}

function wideCanvas({ w, h }: Backdrop, work: Painting): Canvas {
  const wide = createCanvas(w, h);
  const context = wide.getContext("2d");
  context.imageSmoothingQuality = "high";
  context.drawImage(toCanvas(work), 0, 0, w, h);
  return wide;
}

/** Twelve tiles, as the game lays them: the first row of the screen stays empty. */
function tiles(screen: Picture): Picture[] {
  const rows = [
    { top: 1, height: 256 },
    { top: 257, height: 256 },
    { top: 512, height: 88 },
  ];
  return rows.flatMap(({ top, height }) =>
    [0, 256, 512, 768].map((left) => crop(screen, left, top, Math.min(256, 800 - left), height)),
  );
}
