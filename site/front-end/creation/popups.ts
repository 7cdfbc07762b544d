/** The two popups of the creation screen: the Hardcore confirmation and the notice of a refused name. */
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { recordPrim } from "../../drawing/drawlist.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { wrapSpaces } from "../../drawing/wrap-text.ts";
import { inBox, type Point, SCENE } from "../../lib/scene.ts";
import { q9winHeldFrame } from "../q9win-button-frame.ts";
import { buttonBox, centredPen, drawCel, type SceneKit } from "../scene-kit.ts";
import { CREATE_ASSETS } from "./classes.ts";

export type Popup = { readonly kind: "confirm" } | { readonly kind: "notice"; readonly text: string };
export type PopupToken = "popup-back" | "popup-go" | "popup-ok";

const OK = { stringIndex: 5102, label: "OK" } as const;
const CANCEL = { stringIndex: 5103, label: "CANCEL" } as const;
const STR_HARDCORE_WARNING = 5303;
const DIM_ALPHA = 0x7f;

const POPUP = {
  frame: { x: 268, bottom: 350 },
  button: { art: CREATE_ASSETS.popupButton, width: 96, height: 32, bottom: 337, labelBottom: 328 },
  confirm: {
    art: CREATE_ASSETS.confirmation,
    buttons: [
      { token: "popup-back", x: 281, ...CANCEL },
      { token: "popup-go", x: 421, ...OK },
    ],
    text: { x: 284, width: 232, step: 14, firstBottom: 218 },
  },
  notice: {
    art: CREATE_ASSETS.notice,
    buttons: [{ token: "popup-ok", x: 351, ...OK }],
    text: { x: 278, width: 244, step: 19, top: 208 },
  },
} as const;

export const popupButtonAt = ({ kind }: Popup, point: Point): PopupToken | null =>
  POPUP[kind].buttons.find(({ x }) => inBox(buttonBox(POPUP.button, x, POPUP.button.bottom), ...point))?.token ?? null;

/** The scene point in the middle of each button. */
export function popupTargets({ kind }: Popup): readonly (readonly [PopupToken, Point])[] {
  const { width, height, bottom } = POPUP.button;
  return POPUP[kind].buttons.map(({ token, x }) => [token, [x + width / 2, bottom + 1 - height / 2]]);
}

/** `held` is the token of the control that is pressed down. */
export function drawPopup(kit: SceneKit, popup: Popup, held: string | null, string: (index: number) => string): void {
  const { context } = kit;
  context.fillStyle = `rgba(0, 0, 0, ${DIM_ALPHA / 255})`;
  context.fillRect(0, 0, SCENE.width, SCENE.height);
  recordPrim("boxalpha", 0, 0, SCENE.width, SCENE.height, 0, DIM_ALPHA);

  let left: number = POPUP.frame.x;
  for (const half of kit.cels(POPUP[popup.kind].art, "fechar").slice(0, 2)) {
    drawCel(context, half, left, POPUP.frame.bottom);
    left += half.frame.width;
  }

  const { art, width, bottom, labelBottom } = POPUP.button;
  const cels = kit.cels(art, "fechar");
  const labelFont = kit.labelFont(FRONTEND.smallFont, "fechar");
  for (const { token, x, stringIndex, label } of POPUP[popup.kind].buttons) {
    const cel = cels[q9winHeldFrame(cels, 0, held === token)];
    if (cel) drawCel(context, cel, x, bottom);
    const text = string(stringIndex) || label;
    labelFont.drawAnchored(context, text, centredPen(labelFont, text, x, width), labelBottom);
  }

  if (popup.kind === "confirm") {
    const font = kit.font(FRONTEND.versionFont, 0, "units");
    drawCentredLines(context, font, string(STR_HARDCORE_WARNING), POPUP.confirm.text);
  } else {
    const font = kit.font(FRONTEND.gatewayHeadingFont, 0, "units");
    const box = POPUP.notice.text;
    drawCentredLines(context, font, popup.text, { ...box, firstBottom: box.top + font.lineHeight });
  }
}

function drawCentredLines(
  context: CanvasRenderingContext2D,
  font: BitmapFont,
  text: string,
  { x, width, step, firstBottom }: Readonly<Record<"x" | "width" | "step" | "firstBottom", number>>,
): void {
  wrapSpaces(text, width, (line) => font.measure(line)).forEach((line, i) => {
    font.drawAnchored(context, line, centredPen(font, line, x, width), firstBottom + step * i);
  });
}
