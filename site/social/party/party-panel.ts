/** Draws the party screen: the other players of the game, each with a party button and four relation boxes. */
import { actArt } from "../../drawing/act-art.ts";
import { collectDraws } from "../../drawing/drawlist.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { partyRowMode } from "../../engine/client-rules.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { Point } from "../../lib/scene.ts";
import { drawInFrame, framePoint, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { BORDER_LEFT, CHROME_ART, createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { drawCloseButton, PANEL_QUARTERS } from "../../panel-basics/side-panel.ts";
import { PARTY_NONE } from "../skar-roster.ts";
import {
  BOXES,
  boxPlace,
  buttonPlace,
  CLOSE,
  frameBox,
  hitTest,
  hostileBlocked,
  inParty,
  isOn,
  LEAVE,
  type OwnState,
  PANEL,
  type PartyRow,
  type PartyView,
  type Place,
  partyBars,
  REL,
  rowBottom,
} from "./party-rules.ts";
import { type PartyHost, type PartyTip, tooltipFor } from "./party-tips.ts";

const PARTY_ART = Object.freeze({
  panel: "data\\global\\ui\\Menu\\party.dc6",
  buttons: "data\\global\\ui\\Menu\\partybuttons.dc6",
  boxes: "data\\global\\ui\\Menu\\partyboxes.dc6",
  bar: "data\\global\\ui\\Menu\\partybar.dc6",
});

export const PARTY_FILES: readonly string[] = Object.values(PARTY_ART);

/** String indexes. */
const LEAVE_WORD = 4152;
const BUTTON_WORD: Readonly<Record<number, number>> = {
  [REL.NONE]: 4150,
  [REL.INVITES_ME]: 4151,
  [REL.LEAVE]: LEAVE_WORD,
  [REL.ASKED]: 5103,
};
const CLASS_WORD = [4154, 4155, 4157, 4158, 4156, 10097, 10098] as const;
const LEVEL_WORDS = [3368, 3997, 3995] as const;

const FONT = "font8";
const HEADER = { centre: 105, bottom: 31 } as const;
const NAME_X = 36;
const LEVEL_X = 266;
const NAME_CUT = { alone: 136, inParty: 96 } as const;
const BAR = { columns: [12, 267], aboveRow: 23 } as const;
const TIP = { padding: 5, lineHeight: 15, tops: [42, 35], firstRows: [55, 50] } as const;

type Lang = (index: number) => string;

const levelText = (string: Lang, level: number): string =>
  LEVEL_WORDS.map((index) => string(index)).join("") + String(level).padStart(2);

/** Shortens a text, with an ellipsis, until it is narrower than `width`. */
function cutText(measure: (text: string) => number, text: string, width: number): string {
  if (measure(text) < width) return text;
  let kept = text;
  while (kept !== "" && measure(`${kept}...`) >= width) kept = kept.slice(0, -1);
  return `${kept}...`;
}

function headerFont({ length }: string): string {
  if (length <= 10) return "font16";
  return length <= 12 ? "font8" : "font6";
}

const rowColour = (row: PartyRow, own: OwnState): number =>
  partyRowMode(row.party === PARTY_NONE ? 1 : 2, row.party, own.party, row.hostile);

export interface PartyPanelState extends PartyView {
  readonly act: number;
  readonly string: Lang;
  readonly host: PartyHost;
  /** In canvas pixels. */
  readonly pointer: { readonly x: number; readonly y: number };
}

export type PartyPanelRenderer = ReturnType<typeof createPartyPanelRenderer>;
export type PartyDraw = ReturnType<PartyPanelRenderer["draw"]>;

export function createPartyPanelRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);

  function drawPanel(ctx: CanvasRenderingContext2D, state: PartyPanelState, pointer: Point) {
    const { act, rows, own, string } = state;
    const texts: string[] = [];
    const measure = (text: string, font = FONT) => art.font(act, font).measure(text);
    const cel = (path: string, frame: number, { x, bottom }: Pick<Place, "x" | "bottom">) =>
      chrome.cel(ctx, act, path, frame, PANEL.x + x, PANEL.y + bottom);

    function write(text: string, x: number, bottom: number, colour = 0, font = FONT): void {
      art.font(act, font, colour).drawAnchored(ctx, text, PANEL.x + x, PANEL.y + bottom);
      texts.push(text);
    }

    const centre = (text: string, x: number, bottom: number, colour = 0, font = FONT) =>
      write(text, x - Math.floor(measure(text, font) / 2), bottom, colour, font);

    function drawButton(place: Place, word: number | undefined, colour = 0): void {
      cel(PARTY_ART.buttons, 0, place);
      if (word) centre(string(word), place.x + Math.ceil(place.width / 2), place.bottom - 2, colour);
    }

    function drawRow(row: PartyRow, index: number): void {
      const [bottom, colour] = [rowBottom(index), rowColour(row, own)];
      const name = cutText(measure, row.name, NAME_CUT[row.party === PARTY_NONE ? "alone" : "inParty"]);
      write(name, NAME_X, bottom - 2, colour);
      write(string(CLASS_WORD[Math.min(row.cls, CLASS_WORD.length - 1)]!), NAME_X, bottom + 12, colour);
      write(levelText(string, row.level), LEVEL_X, bottom + 12, colour);
      if (row.relation !== REL.MEMBER) drawButton(buttonPlace(index), BUTTON_WORD[row.relation]);
      for (const box of BOXES) {
        const place = boxPlace(box, index);
        cel(PARTY_ART.boxes, isOn(row, box) ? box.on : box.off, place);
        if (box.kind !== "hostile" || !hostileBlocked(row, own)) continue;
        const { x, y, width, height } = frameBox(place);
        ctx.fillStyle = "rgba(255, 0, 0, 0.5)";
        ctx.fillRect(x, y + 1, width, height);
      }
    }

    function drawTip({ lines: indexes, x, colour }: PartyTip): void {
      const lines = indexes.map((index) => string(index)).filter((line, i) => i === 0 || line !== "");
      const width = Math.max(...lines.map((line) => measure(line)));
      const [top, firstRow] = [TIP.tops[lines.length - 1]!, TIP.firstRows[lines.length - 1]!];
      const left = x - Math.floor(width / 2) - TIP.padding;
      ctx.fillStyle = "rgba(0, 0, 0, 0.75)";
      ctx.fillRect(PANEL.x + left, PANEL.y + top, width + 2 * TIP.padding, TIP.lineHeight * lines.length);
      for (const [i, line] of lines.entries()) centre(line, x, firstRow + TIP.lineHeight * i, colour);
    }

    for (const piece of PANEL_QUARTERS) chrome.cel(ctx, act, PARTY_ART.panel, ...piece);
    centre(own.name, HEADER.centre, HEADER.bottom, TEXT_COLOUR.white, headerFont(own.name));
    if (inParty(state)) drawButton(LEAVE, LEAVE_WORD, TEXT_COLOUR.green);
    rows.forEach(drawRow);
    for (const index of partyBars(state)) {
      const bottom = rowBottom(index) - BAR.aboveRow;
      for (const [frame, x] of BAR.columns.entries()) cel(PARTY_ART.bar, frame, { x, bottom });
    }
    drawCloseButton(chrome, ctx, act, false, [PANEL.x + CLOSE.x, PANEL.y + CLOSE.bottom]);
    // A wide view draws no frame of its own around this panel, so the border is always needed.
    for (const piece of BORDER_LEFT) chrome.cel(ctx, act, CHROME_ART.border, ...piece);
    const tooltip = tooltipFor(hitTest(...pointer, state), state, pointer, state.host);
    if (tooltip) drawTip(tooltip);
    return { rows, texts, tooltip };
  }

  return {
    draw(ctx: CanvasRenderingContext2D, w: number, h: number, state: PartyPanelState) {
      const pointer = framePoint(state.pointer.x, state.pointer.y, w, h);
      const { result, cels } = collectDraws(() =>
        drawInFrame(ctx, hudOrigin(w, h), () => drawPanel(ctx, state, pointer)),
      );
      return { ...result, blits: cels };
    },
  };
}
