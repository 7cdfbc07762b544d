/** Turns the engine's belt operations into pixels: the popup's background, the potions and the key labels. */

import { actArt } from "../../drawing/act-art.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { inventoryItemAsset } from "../../panel-basics/item-art.ts";
import { beltCelAt } from "../../panel-basics/item-cel-place.ts";
import { type Cel, drawCel } from "../replay-cels.ts";
import type { BeltItem, BeltOp } from "./belt-draw-engine.ts";

const PALETTE = "sky";
const POPUP_BG = "data\\global\\ui\\Panel\\ctrlpnl_popbelt.dc6";
const BELT_FONT = "font16";

export type BeltRenderer = ReturnType<typeof createBeltRenderer>;

export function createBeltRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  // Without its palette no belt can be built.
  art.palette(PALETTE);
  const font = (colour: number) => art.font(PALETTE, BELT_FONT, colour);

  function cel(path: string): Cel {
    const [dc6] = art.frames(path);
    if (!dc6) throw new Error(`${path} has no frame`);
    return { path, frame: 0, dc6, image: art.image(PALETTE, dc6) };
  }

  function drawOp(ctx: CanvasRenderingContext2D, op: BeltOp, items: readonly BeltItem[]): void {
    if (op.op === "text") font(op.color).drawAnchored(ctx, op.text, op.x, op.y);
    else if (op.op === "bg") drawCel(ctx, cel(POPUP_BG), op.x, op.y - cel(POPUP_BG).image.height);
    else {
      const file = items[op.item]?.invFile;
      if (!file) return;
      const picture = cel(inventoryItemAsset(file));
      const { left, top } = beltCelAt({ left: op.x, top: op.y }, picture.dc6);
      drawCel(ctx, picture, left, top);
    }
  }

  return {
    /** The label font's width of each code point, with which the engine trims the labels. */
    advanceTable: (): Uint8Array => font(TEXT_COLOUR.gold).advanceTable(),
    /** Draws in the 800 × 600 frame. An operation that fails draws nothing; returns the last failure, "" for none. */
    draw(ctx: CanvasRenderingContext2D, ops: readonly BeltOp[], items: readonly BeltItem[]): string {
      let failure = "";
      for (const op of ops) {
        try {
          drawOp(ctx, op, items);
        } catch (error) {
          failure = String(error);
        }
      }
      return failure;
    },
  };
}
