/** The layout of character selection, and the drawing of its buttons, title and cards into the scene. */
import { DRAW_MODE, recordDcc } from "../../drawing/drawlist.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { CLASS_NAMES } from "../../engine/values.ts";
import type { Box } from "../../lib/scene.ts";
import { buttonArt, centredPen, drawButton, drawCelAt, type SceneKit, stateShown } from "../scene-kit.ts";
import { type CharacterCard, hardcoreMark } from "./character-card.ts";
import type { PortraitLayer } from "./portrait.ts";
import { SELECT_ASSETS } from "./select-assets.ts";

const BUTTONS = Object.freeze({
  ok: { art: "medium", x: 627, y: 538, lines: ["OK"] },
  exit: { art: "medium", x: 33, y: 538, lines: ["EXIT"] },
  create: { art: "tall", x: 33, y: 469, lines: ["CREATE NEW", "CHARACTER"] },
  convert: { art: "tall", x: 233, y: 469, lines: ["CONVERT TO", "EXPANSION"] },
  delete: { art: "tall", x: 433, y: 469, lines: ["DELETE", "CHARACTER"] },
} as const);
export type ButtonId = keyof typeof BUTTONS;
/** The order of drawing and of the hit test. */
export const ORDER: readonly ButtonId[] = ["ok", "exit", "create", "convert", "delete"];

/** From a button's bottom row up to that of its label's last line, by the number of lines. */
const LABEL_RISE = { 1: 8, 2: 12 } as const;
const LABEL_PITCH = 16;
/** A held button's label moves left and down by this much. */
const HELD_SHIFT = 2;

const TITLE = { centre: 318, bottom: 63 } as const;
/** Of the first card; the others are moved by whole columns and rows. A line more than `lines` lifts them all by `rise`. */
const CARD = {
  ...{ x: 37, y: 86, columnWidth: 272, rowHeight: 95 },
  ...{ textX: 113, textBottom: 113, linePitch: 14, lines: 4, rise: 7 },
} as const;
const PORTRAIT = { x: 67, bottom: 165 } as const;
const CARD_LINE_COLOURS = { name: 4, level: 0, expansion: 2, ladder: 4, dead: 1 } as const;
const LADDER_STRING = 10927;

export interface CardLine {
  readonly text: string;
  readonly colour: number;
}

export function cardLines(card: CharacterCard, string: (index: number) => string): CardLine[] {
  const className = CLASS_NAMES[card.playerClass] ?? card.className ?? "";
  const lines: CardLine[] = [
    { text: card.name, colour: CARD_LINE_COLOURS.name },
    { text: `Level ${card.level} ${className}`, colour: CARD_LINE_COLOURS.level },
  ];
  if (card.expansion) lines.push({ text: "EXPANSION CHARACTER", colour: CARD_LINE_COLOURS.expansion });
  if (card.ladder) lines.push({ text: string(LADDER_STRING) || "LADDER CHARACTER", colour: CARD_LINE_COLOURS.ladder });
  if (card.hardcore && card.dead) {
    lines.push({ text: hardcoreMark(card).toUpperCase(), colour: CARD_LINE_COLOURS.dead });
  }
  return lines;
}

/** Reads all of the screen's art at once, and throws when a file is missing or damaged. */
export function createSelectPainter(kit: SceneKit) {
  const { context } = kit;
  const background = kit.background(SELECT_ASSETS.background);
  const selectionBox = buttonArt(kit.cels(SELECT_ASSETS.box), 2);
  const arts = {
    tall: buttonArt(kit.cels(SELECT_ASSETS.tall), 1),
    medium: buttonArt(kit.cels(SELECT_ASSETS.medium), 1),
  };
  const titleFont = kit.font(SELECT_ASSETS.title);
  const labelFont = kit.labelFont(FRONTEND.font, "sky");
  const cardFont = (colour: number) => kit.font(SELECT_ASSETS.card, colour);
  for (const colour of Object.values(CARD_LINE_COLOURS)) cardFont(colour);

  return {
    background,

    buttonBox(id: ButtonId): Box {
      const { art, x, y } = BUTTONS[id];
      return { x, y, width: arts[art].width, height: arts[art].height };
    },

    button(id: ButtonId, held: boolean, dimmed: boolean): void {
      const { art, x, y, lines } = BUTTONS[id];
      const cel = stateShown(arts[art].states, held)[0]!;
      if (dimmed) kit.blendCelAt(cel, x, y, DRAW_MODE.half);
      else drawCelAt(context, cel, x, y);
      const shift = held ? HELD_SHIFT : 0;
      const bottom = y + cel.frame.height - 1 - LABEL_RISE[lines.length] + shift;
      [...lines].reverse().forEach((line, row) => {
        const pen = centredPen(labelFont, line, x, cel.frame.width) - shift;
        labelFont.drawAnchored(context, line, pen, bottom - row * LABEL_PITCH);
      });
    },

    title(name: string): void {
      titleFont.drawAnchored(context, name, Math.trunc(TITLE.centre - titleFont.measure(name) / 2), TITLE.bottom);
    },

    card(index: number, lines: readonly CardLine[], selected: boolean, portrait: readonly PortraitLayer[]): void {
      const dx = CARD.columnWidth * (index % 2);
      const dy = CARD.rowHeight * Math.floor(index / 2);
      const top = CARD.textBottom - CARD.rise * Math.max(0, lines.length - CARD.lines) + dy;
      lines.forEach(({ text, colour }, row) => {
        cardFont(colour).drawAnchored(context, text, CARD.textX + dx, top + row * CARD.linePitch);
      });
      if (selected) drawButton(context, selectionBox, false, CARD.x + dx, CARD.y + dy);
      const [x, y] = [PORTRAIT.x + dx, PORTRAIT.bottom + dy];
      for (const { canvas, left, top, path, frame } of portrait) {
        context.drawImage(canvas, x + left, y + top);
        recordDcc(path, frame, x, y);
      }
    },
  };
}
