/** Where the quest log has its tabs, icons and buttons in the 800 × 600 frame. */

import { type Box, type CanvasPoint, inBox, type Point } from "../../lib/scene.ts";
import { framePoint } from "../../panel-basics/hud-origin.ts";
import { questsOf } from "./quest-rules.ts";

/** Every x is a left column and every y a bottom row. */
export const QL = Object.freeze({
  tabX: 85,
  tabPitch: 62,
  tabY: 93,
  iconX: 106,
  iconY: 181,
  iconPitch: 97,
  titleCentre: 240,
  titleY: 308,
  descX: 96,
  descY: 330,
  descPitch: 20,
  wrap: 250,
  closeX: 358,
  descBtnX: 306,
  buttonY: 482,
});

const BOARD_COLUMNS = 3;
/** The place of each quest on the board, counted row by row, in the acts whose quests are not shown in slot order. */
const BOARD_ORDER: Readonly<Record<number, readonly number[]>> = { 1: [0, 1, 4, 2, 3, 5], 3: [3, 2, 1, 0, 4, 5] };

export interface QuestControl {
  readonly kind: "tab" | "quest" | "descr" | "close";
  /** The act of a tab, the slot of a quest; else 0. */
  readonly number: number;
  readonly box: Box;
}

export const tabX = (act: number): number => QL.tabX + QL.tabPitch * (act - 1);

export function questAnchor(act: number, q: number): Point {
  const place = BOARD_ORDER[act]?.[q - 1] ?? q - 1;
  return [
    QL.iconX + QL.iconPitch * (place % BOARD_COLUMNS),
    QL.iconY + QL.iconPitch * Math.floor(place / BOARD_COLUMNS),
  ];
}

/** Such as "tab2", "quest1" or "close". */
export const controlName = ({ kind, number }: Omit<QuestControl, "box">): string => kind + (number || "");

export function questControls(tabs: readonly number[], act: number): QuestControl[] {
  const button = (kind: "descr" | "close", x: number) => ({
    kind,
    number: 0,
    box: { x, y: 452, width: 30, height: 31 },
  });
  return [
    ...tabs.map(
      (number): QuestControl => ({
        kind: "tab",
        number,
        box: { x: tabX(number), y: 62, width: QL.tabPitch, height: 31 },
      }),
    ),
    ...questsOf(act).map((number): QuestControl => {
      const [x, bottom] = questAnchor(act, number);
      return { kind: "quest", number, box: { x: x - 4, y: bottom - 90, width: 80, height: 95 } };
    }),
    button("descr", QL.descBtnX),
    button("close", QL.closeX),
  ];
}

export const questControlAt = (at: CanvasPoint, tabs: readonly number[], act: number): QuestControl | null =>
  questControls(tabs, act).find(({ box }) => inBox(box, ...framePoint(...at))) ?? null;
