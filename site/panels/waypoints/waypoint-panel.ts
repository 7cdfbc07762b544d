/** The waypoint menu: a tab for each act with a known waypoint, and the waypoints of the act that is shown. */
import { actArt } from "../../drawing/act-art.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { WaypointRow } from "../../joined/hero-progress.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { drawInFrame, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { BORDER_LEFT, CHROME_ART, createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { centredLeft, drawCloseButton, type GameStrings } from "../../panel-basics/side-panel.ts";
import { tintedFont } from "../../panel-basics/tinted-font.ts";
import { isDestination, ROW_BOXES, type WaypointMenuView } from "./waypoint-menu-input.ts";

export interface WaypointPanelState extends WaypointMenuView, Pick<GameStrings, "line"> {
  readonly shownAct: number;
  /** The act that the hero is in. */
  readonly paletteAct: number;
  readonly tabActs: readonly number[];
  readonly closePressed: boolean;
  readonly pressedLevelId: number | null;
}

export type WaypointPanelRenderer = ReturnType<typeof createWaypointPanelRenderer>;
export type WaypointPanelDraw = ReturnType<WaypointPanelRenderer["draw"]>;

type Context = CanvasRenderingContext2D;

const MENU = "data\\global\\ui\\MENU\\";
export const WAYGATE_ART = Object.freeze({
  background: `${MENU}waygatebackground.dc6`,
  tabs: `${MENU}expwaygatetabs.dc6`,
  icons: `${MENU}waygateicons.dc6`,
  close: CHROME_ART.close,
  border: CHROME_ART.border,
});

/** In the 800 × 600 frame. Apart from `top`, every y is a bottom row. */
const WAYPOINT_LAYOUT = Object.freeze({
  left: 80,
  top: 61,
  tabs: { x: 85, y: 94, pitch: 62 },
  icons: { x: 97, y: 149, pitch: 36 },
  names: { x: 160, y: 144, pitch: 35 },
  title: { x: 145, y: 108 },
  close: [353, 477] as const,
});
const TITLE_STRING = Object.freeze({ choose: 3990, noOthers: 3991 });
const FONT = "font16";

const rowIconFrame = (here: boolean, held: boolean) => (here ? 0 : 3) + Number(held);

export function createWaypointPanelRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  // Missing art fails the build, not each frame.
  for (const path of Object.values(WAYGATE_ART)) art.frames(path);
  const { left, top, tabs, icons, names, title, close } = WAYPOINT_LAYOUT;
  const fontOf = tintedFont(art, read, documentObject, FONT);

  function drawBackground(ctx: Context, act: number): void {
    const frames = art.frames(WAYGATE_ART.background);
    const [upper, , lower] = frames;
    if (frames.length !== 4 || !upper || !lower) return;
    for (const index of frames.keys()) {
      const bottom = top + upper.height - 1 + (index < 2 ? 0 : lower.height);
      chrome.cel(ctx, act, WAYGATE_ART.background, index, left + (index % 2) * upper.width, bottom);
    }
  }

  function drawTab(ctx: Context, { shownAct, paletteAct }: WaypointPanelState, act: number) {
    const frame = 2 * (act - 1) + Number(act !== shownAct);
    const cel = chrome.cel(ctx, paletteAct, WAYGATE_ART.tabs, frame, tabs.x + tabs.pitch * (act - 1), tabs.y);
    return { act, shown: act === shownAct, frame, drawn: cel !== undefined };
  }

  function drawRow(ctx: Context, state: WaypointPanelState, { active, levelId, name }: WaypointRow, i: number): void {
    const act = state.paletteAct;
    const here = levelId === state.hereLevelId;
    const held = active && levelId === state.pressedLevelId;
    if (active) chrome.cel(ctx, act, WAYGATE_ART.icons, rowIconFrame(here, held), icons.x, icons.y + icons.pitch * i);
    const plain = active ? TEXT_COLOUR.white : TEXT_COLOUR.grey;
    fontOf(act, here || held ? TEXT_COLOUR.blue : plain).drawAnchored(ctx, name, names.x, names.y + names.pitch * i);
  }

  function drawTitle(ctx: Context, { rows, hereLevelId, paletteAct, line }: WaypointPanelState): string {
    const font = fontOf(paletteAct, TEXT_COLOUR.white);
    const usual = line(TITLE_STRING.choose);
    const text = rows.some((row) => isDestination(row, hereLevelId)) ? usual : line(TITLE_STRING.noOthers);
    font.drawAnchored(ctx, text, centredLeft(font, text, title.x + font.measure(usual) / 2), title.y);
    return text;
  }

  return {
    draw: (ctx: Context, w: number, h: number, state: WaypointPanelState) =>
      drawInFrame(ctx, hudOrigin(w, h), () => {
        const { rows, paletteAct } = state;
        drawBackground(ctx, paletteAct);
        const acts = [...new Set([...state.tabActs, state.shownAct])].sort((a, b) => a - b);
        const drawnTabs = acts.map((act) => drawTab(ctx, state, act));
        drawCloseButton(chrome, ctx, paletteAct, state.closePressed, close);
        for (const [i, row] of rows.entries()) drawRow(ctx, state, row, i);
        const heading = drawTitle(ctx, state);
        // This border is drawn under the widescreen frame too.
        for (const piece of BORDER_LEFT) chrome.cel(ctx, paletteAct, CHROME_ART.border, ...piece);
        const placedRows = rows.map((row, i) => ({ ...row, band: ROW_BOXES[i] ?? null }));
        return { tabs: drawnTabs, rows: placedRows, title: heading };
      }),
  };
}
