/** The title menu's two popups on the way to the online service: while it connects, and when that has failed. */
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { wrapSpaces } from "../../drawing/wrap-text.ts";
import { type Box, inBox, SCENE } from "../../lib/scene.ts";
import { buttonArt, centredPen, drawButton, drawCel, type SceneArt, type SceneKit, sceneKit } from "../scene-kit.ts";
import type { TitleOverlay } from "../title-screen.ts";
import { failureMessage } from "./login/logon-failure-texts.ts";
import { cancelLabel, okLabel } from "./message-box.ts";
import { ONLINE_ART, onlineFont } from "./online-art.ts";
import type { StringTable } from "./online-screen.ts";
import { DIAL_FAILED } from "./skar-dial.ts";
import { LINE_HEIGHT } from "./widgets.ts";

export const SKAR_CONNECTING_LAYOUT = Object.freeze({
  popup: { x: 222, anchorY: 426 },
  cancel: { x: 330, anchorY: 416, w: 128, h: 35 },
  title: { x: 222, bottom: 280, w: 340, h: 60, inset: 0, insetY: 0, step: 23 },
  status: { x: 222, bottom: 360, w: 340, h: 70, inset: 10, insetY: 8, step: 19 },
  dots: { x: 222, bottom: 370, w: 340, h: 20, inset: 10, insetY: 4, colour: 4 },
} as const);

const { popup: POPUP, cancel: CANCEL, title: TITLE, status: STATUS, dots: DOTS } = SKAR_CONNECTING_LAYOUT;
const BUTTON_BOX: Box = { x: CANCEL.x, y: CANCEL.anchorY - CANCEL.h + 1, width: CANCEL.w, height: CANCEL.h };
const FAILURE_TEXT = { ...STATUS, bottom: 380, h: 102, inset: 24 } as const;
const LABEL_TOP = 391;
/** A held button's label moves left and down by this much. */
const HELD_SHIFT = 2;
/** The title, and the status of stage 0. */
const CONNECTING_STRING = 5171;
const DOT_MS = 400;
const MAX_DOTS = 12;

type TextArea = Readonly<Record<"x" | "bottom" | "w" | "h" | "inset" | "insetY", number>> & { readonly step?: number };
type PopupText = readonly [area: TextArea, font: BitmapFont, text: string];

interface PopupOptions extends SceneArt {
  readonly string: StringTable;
}

interface PopupButton {
  readonly token: "ok" | "cancel";
  readonly label: string;
  /** The key codes that press it. */
  readonly keys: readonly string[];
  act(): void;
}

function drawTextArea(context: CanvasRenderingContext2D, [area, font, text]: PopupText): void {
  const width = area.w - 2 * area.inset;
  const top = area.bottom - area.h + area.insetY;
  wrapSpaces(text, width, font.measure).forEach((line, i) => {
    font.draw(
      context,
      line,
      centredPen(font, line, area.x + area.inset, width),
      top + i * (area.step ?? font.cellHeight),
    );
  });
}

function createPopup(art: SceneArt, button: PopupButton, texts: () => readonly PopupText[]): TitleOverlay {
  const kit = sceneKit(art);
  const frame = kit.cels(ONLINE_ART.popup).slice(0, 2);
  const face = buttonArt(kit.cels(ONLINE_ART.button), 1);
  const labelFont = kit.labelFont(FRONTEND.font, "sky");
  let held = false;

  return {
    draw(context) {
      context.fillStyle = "rgba(0, 0, 0, 0.5)";
      context.fillRect(0, 0, SCENE.width, SCENE.height);
      let left: number = POPUP.x;
      for (const cel of frame) {
        drawCel(context, cel, left, POPUP.anchorY);
        left += cel.frame.width;
      }
      for (const text of texts()) drawTextArea(context, text);
      drawButton(context, face, held, BUTTON_BOX.x, BUTTON_BOX.y);
      const shift = held ? HELD_SHIFT : 0;
      const pen = centredPen(labelFont, button.label, BUTTON_BOX.x, BUTTON_BOX.width) - shift;
      labelFont.drawAnchored(context, button.label, pen, LABEL_TOP + labelFont.cellHeight - 1 + shift);
    },
    controlAt: (x, y) => (inBox(BUTTON_BOX, x, y) ? button.token : null),
    press(x, y) {
      held = inBox(BUTTON_BOX, x, y);
      return held ? button.token : null;
    },
    release(token, x, y) {
      held = false;
      const isClick = token === button.token && inBox(BUTTON_BOX, x, y);
      if (isClick) button.act();
      return isClick;
    },
    cancel() {
      held = false;
    },
    key(code) {
      if (!button.keys.includes(code)) return false;
      button.act();
      return true;
    },
    targets: () => ({
      [button.token.toUpperCase()]: [BUTTON_BOX.x + BUTTON_BOX.width / 2, BUTTON_BOX.y + BUTTON_BOX.height / 2],
    }),
  };
}

export interface SkarConnectingPopup extends TitleOverlay {
  /** Shows the text of a stage of the connection, 0 to 6. */
  setStatus(code: number): void;
  /** Holds the clock at so many milliseconds after the opening; null lets it run again. */
  clock(ms: number | null): void;
  readonly evidence: { readonly code: number; readonly title: string; readonly status: string; readonly dots: number };
}

/** Throws when its art can't be read. */
export function createSkarConnectingPopup(
  options: PopupOptions & { readonly now?: () => number; onCancel(): void },
): SkarConnectingPopup {
  const { string, now = () => performance.now() } = options;
  const kit = sceneKit(options);
  const [titleFont, statusFont] = [onlineFont(kit, "title"), onlineFont(kit, "heading")];
  const dotsFont = kit.font(FRONTEND.trademarkFont, DOTS.colour);
  const openedAt = now();
  let pinnedMs: number | null = null;
  let code = 0;

  const shown = () => ({
    code,
    title: string(CONNECTING_STRING),
    status: string(CONNECTING_STRING + code),
    dots: 1 + (Math.floor((pinnedMs ?? now() - openedAt) / DOT_MS) % MAX_DOTS),
  });

  function texts(): PopupText[] {
    const { title, status, dots } = shown();
    return [
      [TITLE, titleFont, title],
      [STATUS, statusFont, status],
      [DOTS, dotsFont, ".".repeat(dots)],
    ];
  }

  return {
    ...createPopup(
      options,
      { token: "cancel", label: cancelLabel(string), keys: ["Escape"], act: options.onCancel },
      texts,
    ),
    setStatus(next) {
      code = next;
    },
    clock(ms) {
      pinnedMs = ms;
    },
    get evidence() {
      return shown();
    },
  };
}

/** A text that would run into the button is set in the small font. */
function failureText(kit: SceneKit, text: string): PopupText {
  const { w, h, inset, step } = FAILURE_TEXT;
  const body = onlineFont(kit, "body");
  if (wrapSpaces(text, w - 2 * inset, body.measure).length * step <= h) return [FAILURE_TEXT, body, text];
  return [{ ...FAILURE_TEXT, step: LINE_HEIGHT.small }, onlineFont(kit, "small"), text];
}

export function createSkarConnectFailureNotice(options: PopupOptions & { onOk(): void }): TitleOverlay {
  const kit = sceneKit(options);
  const { title, body, detail } = failureMessage(DIAL_FAILED, options.string);
  const texts: PopupText[] = [[TITLE, onlineFont(kit, "title"), title], failureText(kit, `${body}\n${detail}`)];
  const keys = ["Enter", "Escape"];
  return createPopup(options, { token: "ok", label: okLabel(options.string), keys, act: options.onOk }, () => texts);
}
