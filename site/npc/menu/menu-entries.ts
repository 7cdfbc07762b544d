/** Which rows a townsperson's menu and Talk box have. */
import { LINE_MENU } from "../../engine/packets/server-packets.ts";
import {
  HIRE_QUESTS,
  isOpenRoad,
  ROADS,
  raisesHirelings,
  type Service,
  servicesOf,
} from "../../engine/townsperson-services.ts";
import { NPC_HANDLER } from "../../engine/values.ts";
import { questOfMessage } from "../npc-topics.ts";
import type { NpcMessage } from "../realm-npc-packets.ts";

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

const SERVICE_ROWS: Readonly<Record<Service, NpcMenuEntry>> = {
  talk: TALK,
  trade: TRADE,
  tradeAndRepair: TRADE_REPAIR,
  gamble: GAMBLE,
  hire: HIRE,
  identify: IDENTIFY,
};

/** The string of the travel row, by class. */
const TRAVEL_STRINGS: Readonly<Record<number, number>> = { 155: 3382, 175: 3383, 210: 3384, 264: 3385, 367: 22738 };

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
  const road = ROADS[classId];
  const stringId = TRAVEL_STRINGS[classId];
  if (!road || stringId === undefined || !isOpenRoad(road, questBit, expansion())) return rows;
  return rows.toSpliced(-1, 0, row(stringId, "other"));
};

const withHireRow: Insert = (rows, classId, { questDone }) => {
  const quest = HIRE_QUESTS[classId];
  return quest && questDone(...quest) ? rows.toSpliced(1, 0, HIRE) : rows;
};

const withResurrectRow: Insert = (rows, classId, conditions) => {
  const label = raisesHirelings(classId) ? conditions.resurrectLabel() : null;
  if (label === null) return rows;
  const handlers: Partial<Record<NpcAction, number>> = NPC_HANDLER;
  const index = conditions.resurrectIndex(rows.map(({ action }) => handlers[action] ?? 0));
  return index < 0 ? rows : rows.toSpliced(index, 0, { ...RESURRECT, label });
};

/** Returns null for a class without a menu. */
export function npcMenuEntries(classId: number, conditions: MenuConditions): Rows | null {
  const own = servicesOf(classId).map((service) => SERVICE_ROWS[service]);
  if (own.length === 0) return null;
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

/** The rows without the topic that was just spoken. */
export const entriesAfterSpeech = (rows: Rows, spoken: number): Rows =>
  rows.filter(({ action, stringId }) => action !== "topic" || stringId !== spoken);

/** Whether the menu that was open comes back once this person has spoken. */
export const menuReturnsAfterSpeech = (
  pending: { readonly npcId: number; readonly entries: Rows | null } | null,
  npcId: number,
  alive = true,
): boolean => alive && pending?.npcId === npcId && (pending.entries?.length ?? 0) > 0;

const INPUT_COOL_DOWN_MS = 80;

/** Whether a menu is too new to take input. Times are whole milliseconds and wrap at 32 bits. */
export const npcMenuInputCoolingDown = ({ nowTick, creationTick }: { nowTick: number; creationTick: number }) =>
  nowTick >>> 0 < (creationTick + INPUT_COOL_DOWN_MS) >>> 0;
