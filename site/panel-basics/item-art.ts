/** Draws the inventory pictures of items, in their dye and half transparent when ethereal, and the boxes under them. */
import { actArt } from "../drawing/act-art.ts";
import { clampAct, readActPl2 } from "../drawing/act-palette.ts";
import type { Blender } from "../drawing/blender.ts";
import { DRAW_MODE, recordDc6 } from "../drawing/drawlist.ts";
import { type CanvasSource, createCanvas, frameCanvas, pictureBytes, READ_BACK } from "../drawing/frame-canvas.ts";
import { mixTable } from "../drawing/mix-palette.ts";
import { ITEM_FLAG } from "../engine/values.ts";
import type { Dc6Frame } from "../formats/dc6.ts";
import { createBoundedCache } from "../lib/bounded-cache.ts";
import { getOrCreate } from "../lib/memo.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { type BoxTables, boxTables, type ItemBox, paintBoxes } from "./item-box-colour.ts";
import type { CelPlace } from "./item-cel-place.ts";

const ITEM_DRAW_MODE_NORMAL = DRAW_MODE.opaque;
const ITEM_DRAW_MODE_ETHEREAL = DRAW_MODE.half;

export interface ItemLook {
  /** The name of its art; "" for none. */
  readonly invFile: string;
  readonly invColourByte?: number;
  readonly itemFlags?: number;
}

export interface DrawnItemCel extends CelPlace {
  readonly invFile: string;
  readonly width: number;
  readonly height: number;
  readonly mode: number;
}

type Context = CanvasRenderingContext2D;

export function inventoryItemAsset(invFile: string): string {
  if (!/^\w+$/.test(invFile)) throw new RangeError("invalid inventory item file");
  return `data\\global\\items\\${invFile}.dc6`;
}

const itemDrawMode = (itemFlags: number): number =>
  itemFlags & ITEM_FLAG.ethereal ? ITEM_DRAW_MODE_ETHEREAL : ITEM_DRAW_MODE_NORMAL;

export type ItemArt = ReturnType<typeof createItemArt>;

export function createItemArt(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const pictures = createBoundedCache<{ readonly frame: Dc6Frame; readonly image: HTMLCanvasElement }>({
    byteSize: ({ image }) => pictureBytes(image),
  });
  const tables = new Map<number, BoxTables>();
  let error = "";

  function pictureOf(act: number, { invFile, invColourByte = 0 }: ItemLook) {
    return getOrCreate(pictures, `${clampAct(act)} ${invFile} ${invColourByte}`, () => {
      const [plain] = art.frames(inventoryItemAsset(invFile));
      if (!plain) throw new Error(`empty inventory item ${invFile}`);
      const remap = mixTable(read, invColourByte);
      const frame = remap ? { ...plain, indices: plain.indices.map((index) => remap[index]!) } : plain;
      return { frame, image: frameCanvas(frame, art.palette(act), documentObject) };
    });
  }

  /** Returns null when the read fails, and keeps the reason. */
  function attempt<T>(load: () => T): T | null {
    try {
      return load();
    } catch (failure) {
      error = String(failure);
      return null;
    }
  }

  /** The blender ignores the context's transform, so a scaled panel blends in a canvas of the picture's own size. */
  function blendCel(ctx: Context, blend: Blender, frame: Dc6Frame, image: HTMLCanvasElement, { left, top }: CelPlace) {
    const { a: scaleX, d: scaleY, e: shiftX, f: shiftY } = ctx.getTransform();
    const [x, y] = [shiftX + left * scaleX, shiftY + top * scaleY];
    if (scaleX === 1 && scaleY === 1) return blend(ctx, frame, Math.round(x), Math.round(y), ITEM_DRAW_MODE_ETHEREAL);
    const { width, height } = image;
    const { canvas: scratch, context: scratchCtx } = createCanvas(documentObject, width, height, READ_BACK);
    scratchCtx.imageSmoothingEnabled = false;
    scratchCtx.drawImage(ctx.canvas, x, y, width * scaleX, height * scaleY, 0, 0, width, height);
    blend(scratchCtx, frame, 0, 0, ITEM_DRAW_MODE_ETHEREAL);
    scratchCtx.globalCompositeOperation = "destination-in";
    scratchCtx.drawImage(image, 0, 0);
    ctx.drawImage(scratch, left, top);
  }

  return {
    /** Why the last picture that failed did so. */
    get error() {
      return error;
    },
    /** Draws the picture where `place` says. Returns null for an item without art, and for art that can't be read. */
    draw(ctx: Context, act: number, item: ItemLook, place: (frame: Dc6Frame) => CelPlace): DrawnItemCel | null {
      const picture = item.invFile ? attempt(() => pictureOf(act, item)) : null;
      if (!picture) return null;
      const { frame, image } = picture;
      const at = place(frame);
      const isEthereal = itemDrawMode(item.itemFlags ?? 0) === ITEM_DRAW_MODE_ETHEREAL;
      const blend = isEthereal ? attempt(() => art.blender(act)) : null;
      if (blend) blendCel(ctx, blend, frame, image, at);
      else ctx.drawImage(image, at.left, at.top);
      const mode = blend ? ITEM_DRAW_MODE_ETHEREAL : ITEM_DRAW_MODE_NORMAL;
      recordDc6(inventoryItemAsset(item.invFile), 0, frame, at.left, at.top, { mode });
      return { ...at, invFile: item.invFile, width: frame.width, height: frame.height, mode };
    },
    boxes(ctx: Context, act: number, boxes: readonly ItemBox[]): void {
      const ofAct = getOrCreate(tables, act, () => boxTables(art.palette(act), readActPl2(read, act)));
      paintBoxes(ctx, ofAct, boxes);
    },
  };
}
