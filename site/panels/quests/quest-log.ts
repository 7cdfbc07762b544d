/** The quest log: a tab for each act, a board of that act's quests, and the text of the selected one. */

import { actArt } from "../../drawing/act-art.ts";
import { collectDraws } from "../../drawing/drawlist.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { packWords } from "../../drawing/wrap-text.ts";
import type { QuestWords } from "../../engine/session/read-journey.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { drawInFrame, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { BORDER_LEFT, CHROME_ART, createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { drawCloseButton, type GameStrings, PANEL_QUARTERS } from "../../panel-basics/side-panel.ts";
import { QL, questAnchor, tabX } from "./quest-layout.ts";
import {
  type QuestStatus,
  questAnimationFrame,
  questFiles,
  questIconCel,
  questKey,
  questStatus,
  questsOf,
  questTextKey,
} from "./quest-rules.ts";

export interface QuestLogState extends Pick<GameStrings, "string"> {
  /** The act that is shown; the palette is that of the hero's act. */
  readonly act: number;
  readonly paletteAct: number;
  readonly tabs: readonly number[];
  readonly words: QuestWords;
  /** Slots; 0 for none. */
  readonly selected: number;
  readonly pressedQuest: number;
  readonly descrOn: boolean;
  readonly closePressed: boolean;
  /** The quests that play their completion, by `questKey`, and the game ticks since the log was opened. */
  readonly anim: { readonly quests: ReadonlySet<string>; readonly tick: number };
}

export type QuestLogRenderer = ReturnType<typeof createQuestLogRenderer>;
export type QuestLogDraw = ReturnType<QuestLogRenderer["draw"]>;

const MENU = "data\\global\\ui\\MENU\\";
const QUEST_ART = Object.freeze({
  bg: `${MENU}questbackground.dc6`,
  tabs: `${MENU}expquesttabs.dc6`,
  sockets: `${MENU}questsockets.dc6`,
  desc: `${MENU}questlast.dc6`,
});
/** What the log is painted with while it shows this act. */
export const questLogFiles = (act: number): readonly string[] => [...Object.values(QUEST_ART), ...questFiles(act)];

const FONT = "fontformal11";

/** A quest in progress shows its own text first, a finished one the shared text; the toggle shows the other. */
function bodyText({ act, selected, descrOn, string }: QuestLogState, status: QuestStatus): string {
  if ((status === "done") !== descrOn) return string("qstsprevious");
  const key = `${questTextKey(act, selected)}1`;
  const text = string(key);
  return text === key ? "" : text;
}

/** Blanks within a line stay as they are. */
const wrapQuestText = (text: string, measure: (text: string) => number): string[] =>
  packWords(text.split(/\s/), (line) => measure(line) <= QL.wrap)
    .map((line) => line.trimEnd())
    .filter(Boolean);

export function createQuestLogRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  // Without its font the log can't be built.
  art.font(1, FONT);

  function drawQuest(ctx: CanvasRenderingContext2D, state: QuestLogState, q: number, status: QuestStatus): number {
    const { act, paletteAct, anim } = state;
    const [x, y] = questAnchor(act, q);
    const animFrame = anim.quests.has(questKey(act, q)) ? questAnimationFrame(anim.tick) : undefined;
    const { path, frame } = questIconCel(act, q, status, state.pressedQuest === q, animFrame);
    chrome.cel(ctx, paletteAct, path, frame, x, y);
    const isSelected = state.selected === q;
    chrome.cel(ctx, paletteAct, QUEST_ART.sockets, Number(isSelected), x - 4, y + (isSelected ? 4 : 5));
    return frame;
  }

  function drawText(ctx: CanvasRenderingContext2D, state: QuestLogState, status: QuestStatus) {
    const font = art.font(state.paletteAct, FONT);
    const name = state.string(questTextKey(state.act, state.selected));
    const lines = wrapQuestText(bodyText(state, status), (text) => font.measure(text));
    font.drawAnchored(ctx, name, QL.titleCentre - Math.floor(font.measure(name) / 2), QL.titleY);
    for (const [i, line] of lines.entries()) font.drawAnchored(ctx, line, QL.descX, QL.descY + i * QL.descPitch);
    return { name, lines };
  }

  function drawLog(ctx: CanvasRenderingContext2D, state: QuestLogState) {
    const { act, paletteAct, tabs, selected, descrOn } = state;
    const cel = (path: string, frame: number, x: number, y: number) => chrome.cel(ctx, paletteAct, path, frame, x, y);
    const statuses = questsOf(act).map((q) => questStatus(state.words, act, q));
    const selectedStatus = statuses[selected - 1] ?? "locked";
    for (const piece of PANEL_QUARTERS) cel(QUEST_ART.bg, ...piece);
    for (const tab of tabs) cel(QUEST_ART.tabs, 2 * (tab - 1) + Number(tab !== act), tabX(tab), QL.tabY);
    const iconFrames = statuses.map((status, i) => drawQuest(ctx, state, i + 1, status));
    const text = selectedStatus === "locked" ? null : drawText(ctx, state, selectedStatus);
    drawCloseButton(chrome, ctx, paletteAct, state.closePressed, [QL.closeX, QL.buttonY]);
    cel(QUEST_ART.desc, 0, QL.descBtnX, QL.buttonY);
    // This border is drawn under the widescreen frame too.
    for (const piece of BORDER_LEFT) cel(CHROME_ART.border, ...piece);
    return {
      act,
      tabs,
      statuses,
      iconFrames,
      selected,
      text,
      descrOn,
      descrBtn: { x: QL.descBtnX, y: QL.buttonY, frame: 0 },
    };
  }

  return {
    draw(ctx: CanvasRenderingContext2D, w: number, h: number, state: QuestLogState) {
      const { result, cels } = collectDraws(() => drawInFrame(ctx, hudOrigin(w, h), () => drawLog(ctx, state)));
      return { ...result, blits: cels };
    },
  };
}
