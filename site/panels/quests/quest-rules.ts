/** What the hero's quest record says: each quest's word, text, status and icon, and which acts have a tab. */

import { questIcon, questRecordMode, questTabActs, rulesBound } from "../../engine/client-rules.ts";
import type { QuestWords } from "../../engine/session/read-journey.ts";

export type QuestStatus = "done" | "progress" | "locked";

const ACTS: readonly number[] = [1, 2, 3, 4, 5];
const QUESTS_IN_ACT: readonly number[] = [6, 6, 6, 3, 6];
/** The word at which each act's words begin, and the offset of its "completed" word; the last act has none. */
const ACT_BASE = [0, 8, 16, 24, 34];
const ACT_DONE = [7, 7, 7, 4, 0];
/** The words that unlock the tabs of Acts II to V. */
const TAB_WORDS = [7, 15, 23, 26];
const ICON_START = [0, 6, 12, 18, 21];

const DONE_BITS = 0x8001;
const COMPLETING = 0x4000;

/** The engine's names for a quest's state. */
const MODE = Object.freeze({ completing: 0, done: 1, locked: 2, progress: 3 });
const STATUS_OF_MODE: readonly QuestStatus[] = ["done", "done", "locked", "progress"];

const ICON_FRAME = Object.freeze({ progress: 0, done: 24, held: 25, locked: 26 });
const QUEST_DONE_ART = "data\\global\\ui\\MENU\\questdone.dc6";

const wordAt = (words: QuestWords, index: number) => words[index] ?? 0;
const baseOf = (act: number) => ACT_BASE[act - 1] ?? 0;

/** The slot numbers of an act's quests, from 1. */
export const questsOf = (act: number): number[] => Array.from({ length: QUESTS_IN_ACT[act - 1] ?? 0 }, (_, i) => i + 1);

/** The second and third quest of Act IV are stored in each other's word. */
const questWord = (act: number, q: number): number => baseOf(act) + (act === 4 && q > 1 ? 5 - q : q);

/** The string key of a quest's title; with a "1" appended, that of its description. */
export const questTextKey = (act: number, q: number): string => questTitleKey(act, questWord(act, q) - baseOf(act));

/** The same for a quest that is named by the place of its word, as the townspeople's lines are. */
export const questTitleKey = (act: number, word: number): string => `qstsa${act}q${word}`;

export function questStatus(words: QuestWords, act: number, q: number): QuestStatus {
  const mode = questRecordMode(words, questWord(act, q));
  if (mode !== null) return STATUS_OF_MODE[mode] ?? "locked";
  const doneOffset = ACT_DONE[act - 1];
  const word = wordAt(words, questWord(act, q));
  if ((doneOffset && wordAt(words, baseOf(act) + doneOffset) & 1) || word & DONE_BITS) return "done";
  return word === 0 ? "locked" : "progress";
}

/** Returns 0 when all quests of the act are locked. */
export const firstQuest = (words: QuestWords, act: number): number =>
  questsOf(act).find((q) => questStatus(words, act, q) !== "locked") ?? 0;

export const questKey = (act: number, q: number): string => `${act}q${q}`;

/** The keys of the quests that were completed just now. */
export const completingQuests = (words: QuestWords): string[] =>
  ACTS.flatMap((act) =>
    questsOf(act)
      .filter((q) => wordAt(words, questWord(act, q)) & COMPLETING)
      .map((q) => questKey(act, q)),
  );

/** The frame of the completion animation after this many game ticks: four for the first frame, three for the others. */
export const questAnimationFrame = (tick: number): number =>
  tick < 4 ? 0 : Math.min(ICON_FRAME.done, Math.floor((tick - 4) / 3) + 1);

const questArt = (act: number, q: number): string => `data\\global\\ui\\MENU\\a${act}q${q}.dc6`;

/** The pictures of an act's quests. */
export const questFiles = (act: number): readonly string[] => [
  QUEST_DONE_ART,
  ...questsOf(act).map((q) => questArt(act, q)),
];

export function questIconCel(act: number, q: number, status: QuestStatus, pressed: boolean, animFrame?: number) {
  const index = (ICON_START[act - 1] ?? 0) + q - 1;
  const mode = animFrame === undefined ? MODE[status] : MODE.completing;
  const { done, frame } = (rulesBound() ? questIcon : ownQuestIcon)(mode, pressed, animFrame ?? 0, index);
  return { path: done ? QUEST_DONE_ART : questArt(act, q), frame };
}

function ownQuestIcon(mode: number, pressed: boolean, animFrame: number, index: number) {
  if (mode === MODE.completing) return { done: false, frame: animFrame };
  if (mode === MODE.done) return { done: pressed, frame: pressed ? index : ICON_FRAME.done };
  if (mode === MODE.locked) return { done: false, frame: ICON_FRAME.locked };
  return { done: false, frame: pressed ? ICON_FRAME.held : ICON_FRAME.progress };
}

/** The acts whose tab is drawn, in rising order. */
export function questTabs(words: QuestWords, heroAct: number, shownAct: number): readonly number[] {
  const done = TAB_WORDS.map((word) => wordAt(words, word) & 1);
  if (rulesBound()) return questTabActs(shownAct, true, done);
  const isBegun = (act: number) => {
    const first = baseOf(act) + 1;
    return words.slice(first, first + (ACT_DONE[act - 1] || questsOf(act).length)).some(Boolean);
  };
  return ACTS.slice(0, Math.max(heroAct, ...ACTS.filter(isBegun)));
}
