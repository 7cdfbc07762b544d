/** Which rows a townsperson's menu and Talk box have. */
import { NPC_HANDLER } from "../../engine/values.ts";
import { questOfMessage } from "../npc-topics.ts";
import { LINE_MENU, type NpcMessage } from "../realm-npc-packets.ts";

type ServiceAction = "talk" | "trade" | "gamble" | "hire" | "identify" | "resurrect";
/** "other" is a travel row. */
export type NpcAction = ServiceAction | "other" | "cancel" | "topic" | "intro" | "gossip" | "yes" | "no" | "continue";

export interface NpcMenuEntry {
  readonly stringId: number;
  readonly action: NpcAction;
  /** Shown in place of the string's text. */
  readonly label?: string;
}

type Rows = readonly NpcMenuEntry[];

export const row = (stringId: number, action: NpcAction): NpcMenuEntry => Object.freeze({ stringId, action });

const TALK = row(3381, "talk");
const TRADE = row(3396, "trade");
const TRADE_REPAIR = row(3334, "trade");
const GAMBLE = row(3398, "gamble");
const HIRE = row(3397, "hire");
const IDENTIFY = row(4020, "identify");
const RESURRECT = row(5383, "resurrect");
const INTRO = row(3399, "intro");
const GOSSIP = row(3395, "gossip");
export const CANCEL = row(3400, "cancel");
export const S_RESURRECT_FORMAT = 22696;

/** The rows before Cancel, and the classes that have them. */
const NPC_MENU_TABLE: readonly (readonly [rows: Rows, classes: readonly number[]])[] = [
  [[TALK], [146, 150, 155, 176, 200, 201, 210, 251, 266, 297, 331, 367, 377, 378, 406, 408]],
  [[TALK], [515, 521, 527, 537, 538, 539]],
  [
    [TALK, TRADE],
    [148, 177, 202, 255, 513],
  ],
  [
    [TALK, TRADE_REPAIR],
    [154, 178, 253, 511],
  ],
  [
    [TALK, TRADE, GAMBLE],
    [147, 199, 254, 512],
  ],
  [[TALK, GAMBLE], [514]],
  [[TALK, HIRE], [198]],
  [[TALK, HIRE, TRADE], [252]],
  [
    [TALK, IDENTIFY],
    [244, 245, 246, 265, 520],
  ],
  [[TALK, row(3383, "other")], [175]],
  [[TALK, row(3385, "other")], [264]],
  [[TRADE_REPAIR], [257]],
  [[TRADE, GAMBLE], [405]],
];

export const SMITH_CLASSES: ReadonlySet<number> = new Set(
  NPC_MENU_TABLE.flatMap(([rows, classes]) => (rows.includes(TRADE_REPAIR) ? classes : [])),
);

/** By class: the travel row that bit 0 of a quest word unlocks. */
const TRAVEL_ROWS: Readonly<Record<number, { stringId: number; word: number; expansionOnly?: true }>> = {
  155: { stringId: 3382, word: 6 },
  210: { stringId: 3384, word: 14 },
  367: { stringId: 22738, word: 28, expansionOnly: true },
};

/** The destination level, by the travel row's string. */
export const TRAVEL_LEVEL: Readonly<Record<number, number>> = { 3382: 40, 3383: 1, 3384: 75, 3385: 40, 22738: 109 };

/** By class: the quest that unlocks Hire. */
const HIRE_ROWS: Readonly<Record<number, readonly [act: number, quest: number]>> = { 150: [1, 2], 515: [5, 1] };

const RESURRECT_CLASSES: readonly number[] = [252, 198, 515, 367, 150];

/** What a menu depends on besides the person's class. */
export interface MenuConditions {
  questDone(act: number, quest: number): boolean;
  /** Whether bit 0 of the hero's quest word is set. */
  questBit(word: number): boolean;
  expansion(): boolean;
  /** The Resurrect row's text while the server offers to raise the hero's mercenary, else null. */
  resurrectLabel(): string | null;
  /** The engine's rule: given each row's `NPC_HANDLER`, the index of the Resurrect row, or a negative number. */
  resurrectIndex(handlers: readonly number[]): number;
}

type Insert = (rows: Rows, classId: number, conditions: MenuConditions) => Rows;

const withTravelRow: Insert = (rows, classId, { questBit, expansion }) => {
  const travel = TRAVEL_ROWS[classId];
  if (!travel || !questBit(travel.word) || (travel.expansionOnly && !expansion())) return rows;
  return rows.toSpliced(-1, 0, row(travel.stringId, "other"));
};

const withHireRow: Insert = (rows, classId, { questDone }) => {
  const quest = HIRE_ROWS[classId];
  return quest && questDone(...quest) ? rows.toSpliced(1, 0, HIRE) : rows;
};

const withResurrectRow: Insert = (rows, classId, conditions) => {
  const label = RESURRECT_CLASSES.includes(classId) ? conditions.resurrectLabel() : null;
  if (label === null) return rows;
  const handlers: Partial<Record<NpcAction, number>> = NPC_HANDLER;
  const index = conditions.resurrectIndex(rows.map(({ action }) => handlers[action] ?? 0));
  return index < 0 ? rows : rows.toSpliced(index, 0, { ...RESURRECT, label });
};

/** Returns null for a class without a menu. */
export function npcMenuEntries(classId: number, conditions: MenuConditions): Rows | null {
  const [own] = NPC_MENU_TABLE.find(([, classes]) => classes.includes(classId)) ?? [];
  if (!own) return null;
  const inserts = [withTravelRow, withHireRow, withResurrectRow];
  return inserts.reduce<Rows>((rows, insert) => insert(rows, classId, conditions), [...own, CANCEL]);
}

export const resurrectLabel = (format: string, name: string, cost: number): string =>
  format.replace("%s", () => name).replace("%d", String(cost));

/** Introduction, Gossip, one topic for each quest that has a name, and Cancel. */
export function talkEntries(messages: readonly NpcMessage[], questName: (act: number, quest: number) => string): Rows {
  const topics = new Map<string, NpcMenuEntry>();
  for (const { menu, stringId } of messages) {
    const about = menu === LINE_MENU.topic ? questOfMessage(stringId) : null;
    const label = about && questName(about.act, about.quest);
    if (label && !topics.has(label)) topics.set(label, { stringId, action: "topic", label });
  }
  return [INTRO, GOSSIP, ...topics.values(), CANCEL];
}

// The page has no use for the rules below: its Talk box keeps every topic, and its menu stays as it is while a line is
// spoken and takes input at once.

/** The rows without the topic that was just spoken. The page doesn't call it. */
export const entriesAfterSpeech = (rows: Rows, spoken: number): Rows =>
  rows.filter(({ action, stringId }) => action !== "topic" || stringId !== spoken);

/** Whether the menu that was open comes back once this person has spoken. The page doesn't call it. */
export const menuReturnsAfterSpeech = (
  pending: { readonly npcId: number; readonly entries: Rows | null } | null,
  npcId: number,
  alive = true,
): boolean => alive && pending?.npcId === npcId && (pending.entries?.length ?? 0) > 0;

const INPUT_COOL_DOWN_MS = 80;

/**
 * Whether a menu is too new to take input. Times are whole milliseconds and wrap at 32 bits. The page doesn't call it.
 */
export const npcMenuInputCoolingDown = ({ nowTick, creationTick }: { nowTick: number; creationTick: number }) =>
  nowTick >>> 0 < (creationTick + INPUT_COOL_DOWN_MS) >>> 0;
