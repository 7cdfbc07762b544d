/** The box in which the player enters an amount of gold, and the hit test of the two coins that open it. */
import { actArt } from "../drawing/act-art.ts";
import { recordDc6 } from "../drawing/drawlist.ts";
import type { CanvasSource, DrawTarget } from "../drawing/frame-canvas.ts";
import { packWords } from "../drawing/wrap-text.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { inRect, type Rect } from "../panel-basics/grid-cell.ts";
import { drawInFrame, hudOrigin } from "../panel-basics/hud-origin.ts";
import { CHROME_ART } from "../panel-basics/panel-chrome.ts";
import { INVENTORY_GOLD_ANCHOR } from "./inventory-layout.ts";
import { STASH_GOLD_COIN_ANCHOR } from "./storage-layout.ts";

export type GoldMode = keyof typeof PROMPT_KEYS;
export type GoldControl = keyof typeof CONTROLS | "amount";

export interface StashGoldDialogState {
  readonly mode: GoldMode;
  /** The gold there was to take when the dialog opened. */
  readonly available: number;
  /** From 0 to `available`. */
  amount: number;
  /** It is what the dialog opened with. A typed figure takes its place. */
  isSuggested?: boolean;
}

const SPINNER = "data\\global\\ui\\menu\\spinner.dc6";

const PROMPT_KEYS = {
  deposit: "strBankGoldDeposit",
  withdraw: "strBankGoldWithdraw",
  drop: "strDropGoldHowMuch",
  trade: "strTradeGoldHowMuch",
} as const;

/** A cel with its left column and bottom row in the 800 × 600 frame. */
interface PlacedCel {
  readonly path: string;
  readonly frame: number;
  readonly x: number;
  readonly bottom: number;
}

const BACKGROUND: PlacedCel = { path: "data\\global\\ui\\MENU\\dialogbackground.dc6", frame: 0, x: 215, bottom: 298 };
export const GOLD_DIALOG_FILES: readonly string[] = [BACKGROUND.path, SPINNER];
const CONTROLS = {
  submit: { path: CHROME_ART.close, frame: 16, pressedFrame: 17, x: 250, bottom: 287 },
  close: { path: CHROME_ART.close, frame: 10, pressedFrame: 11, x: 355, bottom: 287 },
  increase: { path: SPINNER, frame: 0, pressedFrame: 2, x: 224, bottom: 219 },
  decrease: { path: SPINNER, frame: 1, pressedFrame: 3, x: 224, bottom: 232 },
} as const;
const CONTROL_NAMES = Object.keys(CONTROLS) as readonly (keyof typeof CONTROLS)[];
const AMOUNT = { left: 259, top: 213 } as const;
const AMOUNT_BOX: Rect = { left: 250, top: 208, width: 145, height: 27 };
const PROMPT = { centreX: 321.5, tops: [149, 173], width: 190 } as const;
const CARET_BLINK_MS = 250;

/** Every line but the last keeps its trailing space, which counts when it is centred. */
function wrapPrompt(text: string, measure: (text: string) => number): string[] {
  const lines = packWords(text.split(" "), (line) => measure(line) <= PROMPT.width);
  return lines.map((line, i) => (i < lines.length - 1 ? `${line} ` : line));
}

export type StashGoldRenderer = ReturnType<typeof createStashGoldRenderer>;

/** `string` returns a text of the string tables. */
export function createStashGoldRenderer(
  read: ReadAsset,
  documentObject: CanvasSource,
  string: (key: string) => string,
) {
  const art = actArt(read, documentObject);
  const font = art.font("sky", "font16");

  function load({ path, frame: index, x, bottom }: PlacedCel) {
    const frame = art.frames(path)[index];
    if (!frame) throw new Error(`${path} has no frame ${index}`);
    const rect: Rect = { left: x, top: bottom - frame.height + 1, width: frame.width, height: frame.height };
    const draw = (ctx: CanvasRenderingContext2D) => {
      ctx.drawImage(art.image("sky", frame), rect.left, rect.top);
      recordDc6(path, index, frame, rect.left, rect.top);
    };
    return { rect, draw };
  }

  const background = load(BACKGROUND);
  const controls = CONTROL_NAMES.map((name) => {
    const cel = CONTROLS[name];
    return { name, up: load(cel), down: load({ ...cel, frame: cel.pressedFrame }) };
  });
  const coinRect = (anchor: Pick<PlacedCel, "x" | "bottom">) =>
    load({ path: CHROME_ART.gold, frame: 0, ...anchor }).rect;

  return {
    /** The panels draw the coins; these are their rectangles. */
    coins: { deposit: coinRect(INVENTORY_GOLD_ANCHOR), withdraw: coinRect(STASH_GOLD_COIN_ANCHOR) },
    controls: Object.fromEntries(controls.map(({ name, up }) => [name, up.rect])),
    /** Returns the dialog's control at a point of the 800 × 600 frame. */
    controlAt: (x: number, y: number): GoldControl | null =>
      controls.find(({ up }) => inRect(up.rect, x, y))?.name ?? (inRect(AMOUNT_BOX, x, y) ? "amount" : null),

    draw({ ctx, w, h }: DrawTarget, dialog: StashGoldDialogState, pressedControl: string | null, now: number) {
      const promptKey = PROMPT_KEYS[dialog.mode];
      const prompt = string(promptKey) || promptKey;
      const caret = Math.floor(now / CARET_BLINK_MS) % 2 === 0 ? "_" : "";
      drawInFrame(ctx, hudOrigin(w, h), () => {
        background.draw(ctx);
        for (const { name, up, down } of controls) (name === pressedControl ? down : up).draw(ctx);
        font.draw(ctx, `${dialog.amount || ""}${caret}`, AMOUNT.left, AMOUNT.top);
        const lines = wrapPrompt(prompt, font.measure);
        for (const [i, top] of PROMPT.tops.entries()) {
          const line = lines[i] ?? "";
          font.draw(ctx, line, Math.trunc(PROMPT.centreX - font.measure(line) / 2), top);
        }
      });
      const drawn = controls.map(({ name, up: { rect } }) => {
        const { frame, pressedFrame } = CONTROLS[name];
        return [name, { ...rect, frame: name === pressedControl ? pressedFrame : frame }] as const;
      });
      return { ...dialog, promptKey, prompt, pressedControl, controls: Object.fromEntries(drawn) };
    },
  };
}
