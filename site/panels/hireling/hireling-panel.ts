/** The hireling screen: the companion's name, figures and equipment. */
import { actArt } from "../../drawing/act-art.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { numberCell, readRows } from "../../joined/tables/rows.ts";
import { onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { type Box, inBox } from "../../lib/scene.ts";
import { drawInFrame, framePoint, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { createItemArt } from "../../panel-basics/item-art.ts";
import { mercSlotCelAt } from "../../panel-basics/item-cel-place.ts";
import { createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import type { GameStrings } from "../../panel-basics/side-panel.ts";
import {
  HIRELING_CELL,
  HIRELING_CLOSE,
  type HirelingRecord,
  type HirelingTexts,
  hirelingPanelDrawList,
} from "./hireling-draw-list.ts";
import type { HirelingMerc } from "./hireling-stats.ts";

export interface HirelingPanelState extends Pick<GameStrings, "line"> {
  readonly merc: HirelingMerc;
  readonly act: number;
  readonly closePressed: boolean;
}

export type HirelingPanelRenderer = ReturnType<typeof createHirelingPanelRenderer>;
export type HirelingPanelDraw = ReturnType<HirelingPanelRenderer["draw"]>;

const HIRELING_RECT = Object.freeze({ left: 80, top: 60, width: 320, height: 432 });
export const HIRELING_CLOSE_BOX: Box = { x: HIRELING_CLOSE.x, y: HIRELING_CLOSE.y - 32, width: 33, height: 33 };

export const hirelingCloseAt = (px: number, py: number, w: number, h: number): boolean =>
  inBox(HIRELING_CLOSE_BOX, ...framePoint(px, py, w, h));

export function createHirelingPanelRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  const itemArt = createItemArt(read, documentObject);
  const fonts = { font6: art.font(1, "font6"), font8: art.font(1, "font8") };
  const measure: HirelingTexts["measure"] = (font, text) => fonts[font].measure(text);
  const difficulties = onFirstUse(() => readRows(read, "DifficultyLevels"));

  function drawRecord(ctx: CanvasRenderingContext2D, act: number, record: HirelingRecord): void {
    if ("path" in record) {
      chrome.cel(ctx, act, record.path, record.frame, record.x, record.y);
    } else if ("text" in record) {
      art.font(act, record.font, record.colour).drawAnchored(ctx, record.text, record.x, record.y);
    } else {
      const { item, slot } = record;
      itemArt.draw(ctx, act, item, (frame) => mercSlotCelAt(slot, item.invWidth, item.invHeight, HIRELING_CELL, frame));
    }
  }

  return {
    resistPenalty: (difficulty: number): number => numberCell(difficulties()[difficulty] ?? {}, "resistpenalty"),
    draw(ctx: CanvasRenderingContext2D, w: number, h: number, { merc, act, line, closePressed }: HirelingPanelState) {
      const records = hirelingPanelDrawList(merc, { line, measure }, closePressed);
      const origin = hudOrigin(w, h);
      drawInFrame(ctx, origin, () => {
        for (const record of records) drawRecord(ctx, act, record);
      });
      const { x, y, scale } = origin;
      const { left, top, width, height } = HIRELING_RECT;
      const bounds = { left: x + left * scale, top: y + top * scale, width: width * scale, height: height * scale };
      return { open: true as const, records, bounds };
    },
  };
}
