/** The buttons of the extra stash pages: what they show and where they lead. Points are in the 800 × 600 frame. */
import type { ActArt } from "../drawing/act-art.ts";
import type { Dc6Frame } from "../formats/dc6.ts";
import { clamp } from "../lib/numbers.ts";
import type { Point } from "../lib/scene.ts";
import { inRect, type Rect } from "../panel-basics/grid-cell.ts";
import { MAX_PAGES } from "../saves/coffrel-stash.ts";
import type { CoffrelSettings } from "./coffrel-settings.ts";
import type { StashPanelRenderer } from "./storage-panel.ts";

export const COFFREL_GRID = Object.freeze({ columns: 10, rows: 10, gridLeft: 96, gridTop: 143 });
const MAX_PAGE = MAX_PAGES - 1;
const TO_PERSONAL = { frame: 6, text: "Toggle to Personal Stash" } as const;
/** This button's text is not centred over it. */
const PREV_INDEX_TEXT_LEFT = 196;

const CONTROL_CEL = 32;

/** The top left corner of each button's cel in the 800 × 600 frame. */
export const BTN = Object.freeze({
  prev: { frame: 0, x: 208, y: 445 },
  next: { frame: 2, x: 240, y: 445 },
  shared: { frame: 4, x: 96, y: 445 },
  prevIndex: { frame: 8, x: 176, y: 445 },
  nextIndex: { frame: 10, x: 272, y: 445 },
  putGold: { frame: 0, x: 108, y: 85 },
  takeGold: { frame: 2, x: 341, y: 85 },
  /** The stash's own, which is part of the panel's art and only gets its text here. */
  close: { x: 352, y: 445 },
});

type ButtonName = keyof typeof BTN;
type ExtraButton = Exclude<ButtonName, "close">;
export type PageButton = "prev" | "next" | "prevIndex" | "nextIndex";

const HOVER_TEXTS: Readonly<Record<ButtonName, string>> = {
  prev: "Previous Page (+shift: First Page)",
  next: "Next Page (+shift: Last not empty Page)",
  shared: "Toggle to Shared Stash",
  prevIndex: "Previous Index : by 10 Pages (+Shift: 100)",
  nextIndex: "Next Index : by 10 Pages (+shift: 100)",
  putGold: "Put Gold",
  takeGold: "Take Gold",
  close: "Close",
};

export interface CoffrelArt {
  /** The frames of the two button sheets. */
  readonly stash: readonly Dc6Frame[];
  readonly gold: readonly Dc6Frame[];
  /** The cel file of the panel with the larger grid. */
  readonly panel: Uint8Array;
}

const isGoldButton = (name: ButtonName) => name === "putGold" || name === "takeGold";

/** Those that the settings leave on. */
export const extraButtons = (cfg: CoffrelSettings): ExtraButton[] =>
  (Object.keys(BTN) as ButtonName[]).filter(
    (name): name is ExtraButton =>
      name !== "close" && (name === "shared" ? cfg.sharedStash : cfg.sharedGold || !isGoldButton(name)),
  );

export const buttonRect = (name: ButtonName): Rect => ({
  left: BTN[name].x,
  top: BTN[name].y,
  width: CONTROL_CEL,
  height: CONTROL_CEL,
});

export const extraButtonAt = (cfg: CoffrelSettings, x: number, y: number): ExtraButton | undefined =>
  extraButtons(cfg).find((name) => inRect(buttonRect(name), x, y));

/** `lastUsed` is the last page of the set that holds an item. */
export function pageTarget(name: PageButton, page: number, shift: boolean, lastUsed: number): number {
  const step = shift ? 100 : 10;
  // Index pages are those whose number, counted from 1, is a multiple of the step.
  const targets = {
    prev: shift ? 0 : page - 1,
    next: shift ? Math.max(page, lastUsed) : page + 1,
    prevIndex: Math.floor(page / step) * step - 1,
    nextIndex: (Math.floor((page + 1) / step) + 1) * step - 1,
  };
  return clamp(targets[name], 0, MAX_PAGE);
}

export interface PageControl {
  readonly art: CoffrelArt;
  readonly cels: Pick<ActArt, "image">;
  readonly text: StashPanelRenderer["text"];
  readonly cfg: CoffrelSettings;
  readonly showShared: boolean;
  readonly act: number;
  readonly pointer: Point;
}

export type PageControlDraw = ReturnType<typeof drawPageControl>;

export function drawPageControl(ctx: CanvasRenderingContext2D, control: PageControl) {
  const { art, cels, cfg, showShared } = control;
  const buttons = extraButtons(cfg).map((name) => ({
    ...{ name, file: isGoldButton(name) ? "SharedGoldBtns" : "StashBtns", ...BTN[name] },
    ...(name === "shared" && showShared && { frame: TO_PERSONAL.frame }),
    ...{ w: CONTROL_CEL, h: CONTROL_CEL, live: true },
  }));
  for (const { name, frame, x, y } of buttons) {
    // The sheets are made for the first act's palette.
    ctx.drawImage(cels.image(1, (isGoldButton(name) ? art.gold : art.stash)[frame]!), x, y);
  }
  return { buttons, hover: drawHoverText(ctx, control), showShared };
}

function drawHoverText(ctx: CanvasRenderingContext2D, { text: font, cfg, showShared, act, pointer }: PageControl) {
  const name = extraButtonAt(cfg, ...pointer) ?? (inRect(buttonRect("close"), ...pointer) ? "close" : null);
  if (!name) return null;
  const text = name === "shared" && showShared ? TO_PERSONAL.text : HOVER_TEXTS[name];
  const width = font.measure(act, text);
  const x = name === "prevIndex" ? PREV_INDEX_TEXT_LEFT : BTN[name].x + CONTROL_CEL / 2 - Math.trunc(width / 2);
  const y = BTN[name].y + (name === "close" ? -2 : 1);
  const box = { left: x - 4, top: y - 16, width: width + 8, height: 16 };
  ctx.fillStyle = "rgba(0, 0, 0, 0.75)";
  ctx.fillRect(box.left, box.top, box.width, box.height);
  font.draw(ctx, act, text, x, y - 3);
  return { name, text, box, x, y };
}
