/** The box of text over an item that the pointer rests on. The engine supplies the text; this colours, places and draws it. */
import { actArt } from "../drawing/act-art.ts";
import type { CanvasSource } from "../drawing/frame-canvas.ts";
import { TEXT_COLOUR } from "../engine/values.ts";
import type { ItemLines, LineColour } from "../joined/item-lines.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import type { Rect } from "../panel-basics/grid-cell.ts";
import { drawInFrame, FRAME_HEIGHT, FRAME_WIDTH, type HudOrigin, hudOrigin } from "../panel-basics/hud-origin.ts";

export interface ItemTipFields {
  readonly name: string;
  /** What kind of item it is, when the name doesn't say. */
  readonly baseName?: string;
  readonly quality: number;
  readonly flags: number;
  readonly props: readonly string[];
  readonly propColours: readonly LineColour[];
  readonly costLabel?: string;
  readonly sellLabel?: string;
  /** The price that the open shop pays; negative for none. */
  readonly sell?: number;
}

type NameColourRule = (quality: number, flags: number) => number;

let nameColourRule: NameColourRule | null = null;

export function setItemNameColourEngine(rule: NameColourRule | null): void {
  nameColourRule = rule;
}

/** Returns the `TEXT_COLOUR` of an item's name. */
const itemNameColour: NameColourRule = (quality, flags) =>
  nameColourRule?.(quality | 0, flags | 0) ?? TEXT_COLOUR.white;

/** Returns the lines from the top down. `itemFlags` are those of the item's own record. */
export function itemTooltipSpec(fields: ItemTipFields, itemFlags = fields.flags): ItemLines {
  const { name, baseName = "", quality, props, propColours, sellLabel = "", sell = -1 } = fields;
  const nameColour = itemNameColour(quality, itemFlags);
  const rows = [
    { text: name, colour: nameColour },
    { text: baseName, colour: nameColour },
    ...props.map((text, i) => ({ text, colour: propColours[i] ?? TEXT_COLOUR.white })),
    { text: sell >= 0 ? `${sellLabel}${sell}` : "", colour: TEXT_COLOUR.white },
  ].filter(({ text }) => text !== "");
  return { lines: rows.map(({ text }) => text), colours: rows.map(({ colour }) => colour) };
}

const FONT = "font16";
const LINE_HEIGHT = 16;
const FIRST_BASELINE = 13;
const PADDING = 8;
const GAP = 2;
const BOTTOM_MARGIN = 5;

/** Returns the box above the item, or below it when there is no room. */
export function placeItemTip(cell: Rect, width: number, height: number): Rect {
  const left = cell.left + (cell.width >> 1) - (width >> 1);
  const bottom = cell.top > height ? cell.top + GAP : cell.top + cell.height + height + GAP;
  return {
    left: Math.min(Math.max(left, 0), FRAME_WIDTH - width),
    top: Math.min(Math.max(bottom, height - BOTTOM_MARGIN), FRAME_HEIGHT - BOTTOM_MARGIN) - height,
    width,
    height,
  };
}

function colouredPieces(text: string, colour: LineColour): (readonly [text: string, colour: number])[] {
  if (colour !== "v") return [[text, colour]];
  const valueAt = text.includes(": ") ? text.indexOf(": ") + 2 : text.length;
  return [
    [text.slice(0, valueAt), TEXT_COLOUR.white],
    [text.slice(valueAt), TEXT_COLOUR.blue],
  ];
}

export type ItemTooltip = ReturnType<typeof createItemTooltip>;
export type DrawnTooltip = NonNullable<ReturnType<ItemTooltip["draw"]>>;

export function createItemTooltip(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  // Without its font no tooltip can be built.
  art.font(1, FONT);
  return {
    /** `cell` is the item's rectangle in the 800 × 600 frame, which is centred on the canvas unless `origin` says otherwise. */
    draw(ctx: CanvasRenderingContext2D, act: number, cell: Rect, { lines, colours }: ItemLines, origin?: HudOrigin) {
      if (lines.length === 0) return null;
      const widths = lines.map((line) => art.font(act, FONT).measure(line));
      const box = placeItemTip(cell, Math.max(...widths) + PADDING, LINE_HEIGHT * lines.length);
      drawInFrame(ctx, origin ?? hudOrigin(ctx.canvas.width, ctx.canvas.height), () => {
        ctx.fillStyle = "rgba(0, 0, 0, 0.65)";
        ctx.fillRect(box.left, box.top, box.width, box.height);
        for (const [i, line] of lines.entries()) {
          let x = box.left + Math.floor((box.width - widths[i]!) / 2);
          const y = box.top + FIRST_BASELINE + LINE_HEIGHT * i;
          for (const [text, colour] of colouredPieces(line, colours[i] ?? TEXT_COLOUR.white)) {
            x += art.font(act, FONT, colour).drawAnchored(ctx, text, x, y);
          }
        }
      });
      return { box, lines, colours };
    },
  };
}
