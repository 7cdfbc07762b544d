/** Reads and writes a hero's quest record: one word per quest, 0 when not begun, bit 0 set when done. */
import { QUEST } from "../rules/house-rules.ts";
import type { Game, Hero, Monster } from "./game.ts";

const DONE = 0x0001;
const JUST_DONE = 0x4000;
/** Any other value means a quest in progress; the stand-in uses these two. */
const ACCEPTED = 0x0004;
const SLAIN = 0x0008;

export type QuestStage = "new" | "accepted" | "slain" | "done";

const words = (game: Game, hero: Hero) => hero.quests[game.difficulty] as Uint16Array;

export const questBit = (game: Game, hero: Hero, word: number): boolean =>
  ((words(game, hero)[word] ?? 0) & DONE) !== 0;

export const questStage = (game: Game, hero: Hero): QuestStage => stageOf(words(game, hero));

export function stageOf(record: ArrayLike<number>): QuestStage {
  const word = record[QUEST.word] ?? 0;
  if (word & DONE) return "done";
  if (word & SLAIN) return "slain";
  return word & ACCEPTED ? "accepted" : "new";
}

export function setQuestStage(game: Game, hero: Hero, stage: Exclude<QuestStage, "new">): void {
  const record = words(game, hero);
  record[QUEST.word] = { accepted: ACCEPTED, slain: SLAIN, done: DONE | JUST_DONE }[stage];
  if (stage === "done") for (const word of QUEST.actDone) record[word] = (record[word] as number) | DONE;
}

/** A completion is news until the quest log has asked for the record. */
export function endQuestNews(game: Game, hero: Hero): void {
  const record = words(game, hero);
  record[QUEST.word] = (record[QUEST.word] as number) & ~JUST_DONE;
}

/** Whether the person has something new to say to this hero. */
export const hasNews = (game: Game, hero: Hero, person: Monster): boolean =>
  person.row.name === QUEST.giver && ["new", "slain"].includes(questStage(game, hero));
