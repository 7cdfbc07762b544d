/** A box of rows that hangs over a townsperson: his menu, or a question with its answers. */

import { clamp } from "../../lib/numbers.ts";
import { type Box, inBox, type Point, type TargetMap } from "../../lib/scene.ts";
import { boxOf, type Corners, menuFramePieces } from "../../panel-basics/box-frame.ts";
import { rowLines } from "../../panel-basics/row-lines.ts";
import type { StageFrame } from "../stage.ts";
import { type BoxArt, fillBox } from "./box-art.ts";
import type { NpcMenuEntry } from "./menu-entries.ts";

const NPC_MENU_LAYOUT = { padX: 20, firstLine: 21, pitch: 15, bottomBaseAboveFeet: 148, bottomPerLine: 10 } as const;
const { pitch, firstLine } = NPC_MENU_LAYOUT;
const NEARLY_BLACK = "rgba(0,0,0,0.85)";
/** The frame is this wide, and a press on it is not outside. */
const MARGIN = 4;

export interface MenuContent {
  readonly head: readonly string[];
  readonly headInk?: "gold" | "red";
  readonly entries: readonly NpcMenuEntry[];
  /** It lies over other texts, which must not show through. */
  readonly coversText?: boolean;
}

/** The box for this many lines over the feet, pushed back onto the canvas where it would leave it. */
export function menuCorners(textWidth: number, lines: number, [feetX, feetY]: Point, canvasWidth: number): Corners {
  const { padX, bottomBaseAboveFeet, bottomPerLine } = NPC_MENU_LAYOUT;
  const width = textWidth + padX;
  const height = pitch * lines + firstLine;
  const x1 = clamp(Math.trunc(feetX) - Math.trunc(width / 2), 0, canvasWidth - width);
  const y1 = Math.max(0, Math.trunc(feetY) - bottomBaseAboveFeet + bottomPerLine * lines - height);
  return { x1, y1, x2: x1 + width, y2: y1 + height };
}

const centreOf = ({ x, y, width, height }: Box): Point => [Math.round(x + width / 2), Math.round(y + height / 2)];

export type NpcMenu = ReturnType<typeof createNpcMenu>;

/** One showing of a menu. Points are tested against where it was last drawn, so before that nothing is hit. */
export function createNpcMenu(art: BoxArt, string: (index: number) => string, content: MenuContent) {
  const { head, headInk = "gold", entries, coversText = false } = content;
  const labels = [...head, ...entries.map(({ label, stringId }) => label || string(stringId) || String(stringId))];
  const textWidth = Math.max(...labels.map(art.measure));
  let box: Corners | null = null;
  /** The lines of text that each entry takes. */
  let lines = 1;
  let selected: NpcMenuEntry | null = entries[0] ?? null;

  const rowBox = (at: Corners, index: number): Box => ({
    x: at.x1 + 16,
    y: at.y1 + firstLine + pitch * (head.length + lines * index) - 12,
    width: at.x2 - at.x1 - 31,
    height: pitch * lines,
  });
  const entryAt = (x: number, y: number) => entries.find((_, i) => box && inBox(rowBox(box, i), x, y)) ?? null;

  return {
    entries,
    entryAt,
    /** Names the entry at the point, also among those of other menus. */
    nameAt(x: number, y: number): string | null {
      const entry = entryAt(x, y);
      return entry && [...head, entry.action, entry.stringId].join();
    },
    draw({ ctx, feet, act, byFinger }: Pick<StageFrame, "ctx" | "feet" | "act" | "byFinger">): void {
      if (!feet) return;
      lines = rowLines(byFinger);
      box = menuCorners(textWidth, head.length + lines * entries.length, feet, ctx.canvas.width);
      if (coversText) fillBox(ctx, boxOf(box), NEARLY_BLACK);
      art.darken(ctx, act, boxOf(box));
      art.drawPieces(ctx, menuFramePieces(box));
      for (const [i, label] of labels.entries()) {
        const row = i - head.length;
        const ink = entries[row] === selected ? "blue" : "white";
        const line = row < 0 ? i : head.length + lines * row + (lines - 1) / 2;
        art.drawCentred(ctx, act, row < 0 ? headInk : ink, label, box, Math.round(box.y1 + firstLine + pitch * line));
      }
    },
    hover(x: number, y: number): void {
      if (box) selected = entryAt(x, y);
    },
    outside: (x: number, y: number): boolean =>
      box !== null && (x < box.x1 - MARGIN || x > box.x2 + MARGIN || y < box.y1 - MARGIN || y > box.y2 + MARGIN),
    targets: (): TargetMap =>
      Object.fromEntries(entries.flatMap(({ action }, i) => (box ? [[action, centreOf(rowBox(box, i))]] : []))),
    get evidence() {
      return { labels, box, selected: selected?.action ?? null };
    },
  };
}
