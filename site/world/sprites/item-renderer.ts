/** Draws items that lie on the ground or are falling to it. */
import { FIXED_PALETTES } from "../../drawing/act-art.ts";
import { DRAW_MODE, recordSprite } from "../../drawing/drawlist.ts";
import { type CanvasSource, framePicture } from "../../drawing/frame-canvas.ts";
import { mixTable } from "../../drawing/mix-palette.ts";
import { readDc6 } from "../../drawing/read-dc6.ts";
import { type ItemPresentation, NO_REMAP } from "../../engine/parsers/item-presentations.ts";
import type { Dc6Sprite } from "../../formats/dc6.ts";
import { type DatPalette, decodeDatPalette } from "../../formats/palette.ts";
import { orNull } from "../../lib/errors.ts";
import { getOrCreate, onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { createPictureCache } from "./rasters.ts";
import { spriteMetrics } from "./sprite-metrics.ts";
import { remapPalette } from "./unit-colours.ts";
import { highlightMap } from "./unit-highlight.ts";

export type GroundItem = Pick<ItemPresentation, "id" | "classId" | "flippyFile"> &
  Partial<Pick<ItemPresentation, "framePrecise" | "colourByte" | "goldAmount" | "landed">>;

/** The amounts from which a pile is drawn one size larger. */
const GOLD_PILE_STEPS = [100, 500, 5000];

/** The gold sheet has a direction for each size of pile; the item's own frame plays the fall. */
function goldPileFrame(amount: number, frameCount: number, framePrecise = 0x1000, directions = 4): number {
  const size = Math.min(GOLD_PILE_STEPS.filter((least) => amount >= least).length, directions - 1);
  const perDirection = Math.max(1, Math.floor(frameCount / directions));
  return size * perDirection + Math.min(perDirection - 1, framePrecise >>> 8);
}

function frameIndex({ frames, directions }: Dc6Sprite, { goldAmount = -1, landed, framePrecise }: GroundItem): number {
  if (frames.length > 1 && goldAmount >= 0) return goldPileFrame(goldAmount, frames.length, framePrecise, directions);
  return landed ? frames.length - 1 : ((framePrecise ?? 0) >>> 8) % frames.length;
}

function placeCel(flippyFile: string, sheet: Dc6Sprite, item: GroundItem) {
  const frame = frameIndex(sheet, item);
  const cel = sheet.frames[frame]!;
  const { width, height, offsetX: xOffset } = cel;
  // Items lie one row higher than other DC6 frames do.
  return { cel, box: { flippyFile, frame, width, height, xOffset, yOffset: cel.offsetY - height } };
}

type PlacedCel = ReturnType<typeof placeCel>;

const drawResult = ({ id, classId }: GroundItem, { cel, box }: PlacedCel, highlight: boolean) => {
  const { flippyFile, frame, width, height } = box;
  const { opaque, pixelHash } = spriteMetrics(cel, cel.indices, cel.opaque);
  const mode = highlight ? DRAW_MODE.highlighted : DRAW_MODE.opaque;
  return { id, classId, flippyFile, frame, width, height, opaque, pixelHash, mode };
};

type ItemDrawResult = Readonly<ReturnType<typeof drawResult>>;

function itemColourPalette(palette: DatPalette, colourByte: number, read: ReadAsset): DatPalette {
  const dye = mixTable(read, colourByte);
  return dye ? remapPalette(palette, dye) : palette;
}

/** Throws if the units palette can't be read. */
export function createItemRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const paletteFile = read(FIXED_PALETTES.units);
  const palette = decodeDatPalette(paletteFile);
  const highlighted = onFirstUse(() => remapPalette(palette, highlightMap(paletteFile)));
  // The item tables bound the map. A sheet that failed is kept as null.
  const sheets = new Map<string, Dc6Sprite | null>();
  const rasters = createPictureCache();
  let lastResult: ItemDrawResult | null = null;

  function resolve(item: GroundItem) {
    const flippyFile = item.flippyFile.trim();
    const load = () => orNull(() => readDc6(read, `data\\global\\items\\${flippyFile}.dc6`));
    const sheet = flippyFile && getOrCreate(sheets, flippyFile, load);
    return sheet ? placeCel(flippyFile, sheet, item) : null;
  }

  const countFailed = () => [...sheets.values()].filter((sheet) => sheet === null).length;

  return {
    /** Draws with the anchor at `x`, `y`. Returns null if the art is missing or damaged. */
    draw(
      ctx: CanvasRenderingContext2D,
      x: number,
      y: number,
      item: GroundItem,
      highlight = false,
    ): ItemDrawResult | null {
      const found = resolve(item);
      if (!found) return null;
      const { cel, box } = found;
      const { flippyFile, frame } = box;
      const { id, colourByte = NO_REMAP } = item;
      const raster = getOrCreate(rasters, `${flippyFile}:${frame}:${colourByte}${highlight ? ":hl" : ""}`, () =>
        framePicture(cel, itemColourPalette(highlight ? highlighted() : palette, colourByte, read), documentObject),
      );
      ctx.drawImage(raster, Math.round(x + box.xOffset), Math.round(y + box.yOffset));

      lastResult = drawResult(item, found, highlight);
      const { mode } = lastResult;
      recordSprite({ op: "item", path: `items\\${flippyFile}`, frame, dir: 0, uid: `4,${id}`, x, y, mode });
      return lastResult;
    },
    /** The box that `draw` covers. */
    measure: (item: GroundItem) => resolve(item)?.box ?? null,
    get lastEvidence() {
      return lastResult;
    },
    get decoded() {
      return sheets.size - countFailed();
    },
    get failures() {
      return countFailed();
    },
  };
}

export type ItemRenderer = ReturnType<typeof createItemRenderer>;
