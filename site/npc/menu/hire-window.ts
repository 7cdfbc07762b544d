/** The list of mercenaries for hire. */

import { clamp } from "../../lib/numbers.ts";
import { type Box, inBox, type Point, type TargetMap } from "../../lib/scene.ts";
import { boxOf, type Corners, menuFramePieces, scrollBarPieces } from "../../panel-basics/box-frame.ts";
import {
  type CanvasSize,
  canvasBox,
  canvasCentre,
  drawInFrame,
  framePoint,
  hudOrigin,
} from "../../panel-basics/hud-origin.ts";
import type { HireOffer } from "../conversation.ts";
import type { BoxArt } from "./box-art.ts";
import { CANCEL } from "./menu-entries.ts";

const WINDOW: Corners = { x1: 155, y1: 85, x2: 645, y2: 435 };
const FRAMES = [...menuFramePieces(WINDOW), ...menuFramePieces({ ...WINDOW, y1: 120, y2: 400 })];
const CANCEL_BOX: Box = { x: 357, y: 405, width: 120, height: 24 };
const BASELINE = { header: 106, firstOffer: 145, skillBelow: 14, cancel: 421 } as const;
const LIST = { rows: 7, pitch: 34, textX: 187 } as const;
const SLIDER = { x: 627, top: 148, bottom: 388, cels: 21, pitch: 12 } as const;
const arrowBox = (bottom: number): Box => ({
  x: SLIDER.x,
  y: bottom - SLIDER.pitch + 1,
  width: SLIDER.pitch,
  height: SLIDER.pitch,
});
const ARROWS = { up: arrowBox(SLIDER.top - SLIDER.pitch), down: arrowBox(SLIDER.bottom) };
const STRING = { header: 3364, life: 3366, def: 3367, level: 3368, cost: 3369, space: 3995, dash: 3996, colon: 3997 };
const LONGEST_LABEL = 20;

const rowBox = (row: number): Box => ({ x: 175, y: 133 + LIST.pitch * row, width: 440, height: LIST.pitch });

/** The thumb's length in cels, and how far it has dropped in pixels. */
export function hireThumb(top: number, offers: number) {
  const cels = Math.max(3, Math.floor(SLIDER.cels * Math.min(1, LIST.rows / Math.max(1, offers))));
  const hidden = offers - LIST.rows;
  const travel = SLIDER.bottom - SLIDER.top - 1 - SLIDER.pitch * (cels - 1);
  return { cels, drop: hidden > 0 ? Math.round((travel * top) / hidden) : 0 };
}

function sliderPieces(top: number, offers: number) {
  const { cels, drop } = hireThumb(top, offers);
  const thumb = { cels, y: SLIDER.top + 1 + drop };
  return scrollBarPieces({ x: SLIDER.x, bottom: SLIDER.top - SLIDER.pitch, cels: SLIDER.cels, thumb });
}

export function hireOfferLine(offer: HireOffer, string: (index: number) => string): string {
  const space = string(STRING.space) || " ";
  const field = (key: "level" | "life" | "def" | "cost", label: string) => {
    const name = (string(STRING[key]) || label).slice(0, LONGEST_LABEL);
    return `${name}${string(STRING.colon) || ":"}${space}${String(offer[key] ?? "?").padStart(2)}`;
  };
  const first = [offer.name, string(STRING.dash) || "-", field("level", "Lvl")].join(space);
  return [first, field("life", "Life"), field("def", "Def"), field("cost", "Cost")].join(space + space);
}

/** By an offer's skill index; 0 for no text. */
export const HIRE_SKILL_STRINGS = Object.freeze([0, 3371, 3372, 11090, 11088, 11089, 3377, 3376, 3375]);

/** The page doesn't call it: the engine doesn't say which skill an offer has. */
export function hireSkillText(index: number, string: (index: number) => string): string {
  const text = HIRE_SKILL_STRINGS[index];
  return text ? string(text) : "";
}

/** One showing of the window. */
export function createHireWindow(art: BoxArt, string: (index: number) => string, offers: readonly HireOffer[]) {
  let top = 0;
  let selected: HireOffer | "cancel" | null = offers[0] ?? null;
  const visible = () => offers.slice(top, top + LIST.rows);

  function scroll(rows: number): void {
    top = clamp(top + rows, 0, offers.length - LIST.rows);
  }

  function hireAt(point: Point, canvas: CanvasSize): HireOffer | "cancel" | null {
    const at = framePoint(...point, canvas.width, canvas.height);
    if (inBox(CANCEL_BOX, ...at)) return "cancel";
    return visible().find((_, row) => inBox(rowBox(row), ...at)) ?? null;
  }

  return {
    offers,
    hireAt,
    hover(point: Point, canvas: CanvasSize): void {
      selected = hireAt(point, canvas);
    },
    scroll,
    controlAt(point: Point, canvas: CanvasSize): string | number | null {
      const hit = hireAt(point, canvas);
      if (hit) return hit === "cancel" ? hit : hit.mercName;
      const at = framePoint(...point, canvas.width, canvas.height);
      return Object.entries(ARROWS).find(([, box]) => inBox(box, ...at))?.[0] ?? null;
    },
    /** Scrolls by one row when the point is on an arrow. */
    pressArrow(point: Point, canvas: CanvasSize): void {
      const at = framePoint(...point, canvas.width, canvas.height);
      if (inBox(ARROWS.up, ...at)) scroll(-1);
      if (inBox(ARROWS.down, ...at)) scroll(1);
    },
    draw(ctx: CanvasRenderingContext2D, act: number, gold: number): void {
      art.darken(ctx, act, canvasBox(boxOf(WINDOW), ctx.canvas.width, ctx.canvas.height));
      drawInFrame(ctx, hudOrigin(ctx.canvas.width, ctx.canvas.height), () => {
        art.drawPieces(ctx, FRAMES);
        art.drawSlider(ctx, sliderPieces(top, offers.length));
        for (const [row, offer] of visible().entries()) {
          const font = art.font(act, offer === selected ? "blue" : "white");
          const baseline = BASELINE.firstOffer + LIST.pitch * row;
          font.drawAnchored(ctx, hireOfferLine(offer, string), LIST.textX, baseline);
          font.drawAnchored(ctx, `  ${offer.skill}`, LIST.textX, baseline + BASELINE.skillBelow);
        }
        art.drawCentred(ctx, act, "gold", string(STRING.header).replace("%d", String(gold)), WINDOW, BASELINE.header);
        art.drawCentred(ctx, act, "white", string(CANCEL.stringId), WINDOW, BASELINE.cancel);
      });
    },
    targets: (canvas: CanvasSize): TargetMap => ({
      ...Object.fromEntries(
        visible().map((_, row) => [top + row, canvasCentre(rowBox(row), canvas.width, canvas.height)]),
      ),
      cancel: canvasCentre(CANCEL_BOX, canvas.width, canvas.height),
    }),
  };
}
