/** The character screen: draws a hero's sheet, with a "+" beside each attribute while stat points remain. */
import { actArt } from "../../drawing/act-art.ts";
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { loadFont } from "../../drawing/load-font.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import { textColourPalette } from "../../formats/pl2.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { type Box, inBox } from "../../lib/scene.ts";
import { drawInFrame, framePoint, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { BORDER_LEFT, createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { centredBetween, centredLeft, drawCloseButton, PANEL_QUARTERS } from "../../panel-basics/side-panel.ts";
import { type CharacterField, type CharacterSheet, characterFields, shownValues } from "./character-fields.ts";

interface PanelLook {
  readonly act: number;
  readonly closePressed: boolean;
  /** The attribute whose "+" is held down. */
  readonly statPressed: number | null;
}

export type CharacterPanelState = PanelLook & CharacterSheet;
export type CharacterPanelRenderer = ReturnType<typeof createCharacterPanelRenderer>;
export type CharacterPanelDraw = ReturnType<CharacterPanelRenderer["draw"]>;

/** The inventory has the second half of the sheet. */
export const PANEL_ART = "data\\global\\ui\\PANEL\\invchar6.DC6";
const PANEL_FRAMES = 8;
export const STAT_PLUS_SOCKET_ART = "data\\global\\ui\\PANEL\\levelsocket.dc6";
const STAT_PLUS_ART = "data\\global\\ui\\PANEL\\level.DC6";

export const CHARACTER_RECT = Object.freeze({ left: 80, top: 61, width: 320, height: 441 });
/** The corner that the reported texts are measured from. */
const TEXT_ORIGIN = Object.freeze({ x: 80, y: 60 });
const CLOSE_ANCHOR = [208, 480] as const;
export const CHARACTER_CLOSE_BOX: Box = { x: 208, y: 448, width: 33, height: 33 };

/** In the order of their stat ids. */
export const STAT_BUTTONS = (
  [
    ["strength", 137],
    ["energy", 347],
    ["dexterity", 199],
    ["vitality", 285],
  ] as const
).map(([slot, y]) => ({ stat: STAT[slot], slot, box: { x: 205, y, width: 30, height: 30 } }));

const VALUE_BOX_WIDTH = 36;
const POINTS_LABELS = [
  ["strchrstat", 415],
  ["strchrrema", 423],
] as const;
const POINTS = Object.freeze({ labelCentre: 130, countCentre: 190, countY: 420 });

export const characterPanelCloseAt = (px: number, py: number, w: number, h: number): boolean =>
  inBox(CHARACTER_CLOSE_BOX, ...framePoint(px, py, w, h));

/** Returns the stat id of the "+" under a canvas point. There is none without points to spend. */
export function statButtonAt(px: number, py: number, w: number, h: number, statPoints: number): number | null {
  if (statPoints <= 0) return null;
  return STAT_BUTTONS.find(({ box }) => inBox(box, ...framePoint(px, py, w, h)))?.stat ?? null;
}

export function createCharacterPanelRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  if (art.frames(PANEL_ART).length < PANEL_FRAMES) throw new Error("unexpected retail invchar6 frame set");
  const pointsLabelFont = art.font("sky", "font6", TEXT_COLOUR.red);
  const pointsFont = art.font("sky", "font16");
  const tintedFonts = new Map<string, BitmapFont>();

  /** Unlike other panels, this one tints with the Sky palette's table in every act. */
  function font(act: number, size: number, colour: number): BitmapFont {
    if (colour === 0) return art.font(act, `font${size}`);
    return getOrCreate(tintedFonts, `${act} ${size} ${colour}`, () => {
      const palette = textColourPalette(art.tables("sky"), art.palette(act), colour);
      return loadFont(read, `font${size}`, palette, documentObject, colour);
    });
  }

  function placeText(text: string, { place, size }: CharacterField): { x: number; size: number } {
    const plain = font(1, size, 0);
    if ("left" in place) return { x: place.left, size };
    if ("centre" in place) {
      const fitting = plain.measure(text) > (place.width ?? Number.POSITIVE_INFINITY) ? 8 : size;
      return { x: centredLeft(font(1, fitting, 0), text, place.centre), size: fitting };
    }
    if ("from" in place) return { x: centredLeft(plain, text, place.from + plain.measure(place.english) / 2), size };
    const fitting = Number(text) >= 1000 || plain.measure(text) >= VALUE_BOX_WIDTH - 1 ? 8 : size;
    const width = font(1, fitting, 0).measure(text);
    return { x: centredBetween(width, place.box, place.box + VALUE_BOX_WIDTH - 1), size: fitting };
  }

  const drawFields = (ctx: CanvasRenderingContext2D, act: number, fields: readonly CharacterField[]) =>
    fields.flatMap((field) => {
      const { key, text, colour, y } = field;
      if (text === undefined) return [];
      const { x, size } = placeText(text, field);
      font(act, size, colour).drawAnchored(ctx, text, x, y);
      return { key, text, x: x - TEXT_ORIGIN.x, y: y - TEXT_ORIGIN.y, size, colour };
    });

  function drawStatPoints(
    ctx: CanvasRenderingContext2D,
    { act, statPoints, statPressed, string }: CharacterPanelState,
  ) {
    const buttons = STAT_BUTTONS.map(({ stat, slot, box: { x, y, width, height } }) => ({
      stat,
      slot,
      rect: { x, y, w: width, h: height },
      socket: chrome.cel(ctx, act, STAT_PLUS_SOCKET_ART, 0, x - 3, y + 33),
      plus: chrome.cel(ctx, act, STAT_PLUS_ART, Number(statPressed === stat), x, y + 29),
    }));
    for (const [key, y] of POINTS_LABELS) {
      const text = string(key);
      pointsLabelFont.drawAnchored(ctx, text, centredLeft(pointsLabelFont, text, POINTS.labelCentre), y);
    }
    const count = String(statPoints);
    pointsFont.drawAnchored(ctx, count, centredLeft(pointsFont, count, POINTS.countCentre), POINTS.countY);
    return buttons;
  }

  return {
    /** Without a hero's sheet, only the panel and its close button are drawn. */
    draw(ctx: CanvasRenderingContext2D, w: number, h: number, state: CharacterPanelState | PanelLook) {
      const { act } = state;
      const filled = "statPoints" in state ? state : null;
      const { statPoints = 0, skillPoints = 0 } = filled ?? {};
      const origin = hudOrigin(w, h);
      return drawInFrame(ctx, origin, () => {
        for (const piece of PANEL_QUARTERS) chrome.cel(ctx, act, PANEL_ART, ...piece);
        const fields = filled ? characterFields(filled) : [];
        const texts = drawFields(ctx, act, fields);
        drawCloseButton(chrome, ctx, act, state.closePressed, CLOSE_ANCHOR);
        const buttons = filled && statPoints > 0 ? drawStatPoints(ctx, filled) : [];
        chrome.border(ctx, act, BORDER_LEFT);
        return {
          ...{ ...origin, buttons, statPoints, skillPoints, texts },
          // Only scripts ask for them.
          get values() {
            return shownValues(fields);
          },
        };
      });
    },
  };
}
