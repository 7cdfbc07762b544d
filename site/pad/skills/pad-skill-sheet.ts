/** Which skill or action a character has on each of the pad's buttons, and how that is stored. */
import type { GameFunction } from "../game-functions.ts";
import { type PadStorage, readStored, writeStored } from "../storage.ts";

// An entry of the sheet is a skill's id, or one of these.
export const EMPTY = -1;
/** A trigger that was never assigned. */
export const UNSET = -2;
export const INTERACT = -3;
export const SHOW_ITEMS = -4;
const INVENTORY = -5;
const CHARACTER = -6;
const SKILL_TREE = -7;
const AUTOMAP = -8;
const QUESTS = -9;

interface PadAction {
  readonly label: string;
  /** Where it is shorter than the label. */
  readonly short?: string;
  readonly opens?: GameFunction;
}

const ACTION_TABLE = new Map<number, PadAction>([
  [EMPTY, { label: "Clear" }],
  [INTERACT, { label: "Interact", short: "Use" }],
  [SHOW_ITEMS, { label: "Show Items", short: "Items" }],
  [INVENTORY, { label: "Inventory", short: "Inv", opens: "inventory" }],
  [CHARACTER, { label: "Character", short: "Char", opens: "character" }],
  [SKILL_TREE, { label: "Skill Tree", short: "Skills", opens: "skillTree" }],
  [AUTOMAP, { label: "Map", opens: "automap" }],
  [QUESTS, { label: "Quests", opens: "quest" }],
]);

/** The wheel's Actions tab. */
export const ACTIONS: readonly number[] = [...ACTION_TABLE.keys()];
/** Only scripts ask for the short label. */
export function actionLabel(id: number, full = true): string {
  const { label = "", short = label } = ACTION_TABLE.get(id) ?? {};
  return full ? label : short;
}
export const panelFn = (id: number): GameFunction | null => ACTION_TABLE.get(id)?.opens ?? null;

/** Whether the entry is an action that a button performs. The page doesn't call it. */
export const bindsAction = (id: number): boolean => id !== EMPTY && ACTION_TABLE.has(id);

/** The list that Start opens. */
export const PANELS: readonly { readonly label: string; readonly fn: GameFunction | "escape" }[] = [
  { label: "Character", fn: "character" },
  { label: "Inventory", fn: "inventory" },
  { label: "Skill Tree", fn: "skillTree" },
  { label: "Automap", fn: "automap" },
  { label: "Quests", fn: "quest" },
  { label: "Party", fn: "party" },
  { label: "Hireling", fn: "hireling" },
  { label: "Help", fn: "help" },
  { label: "Menu", fn: "escape" },
];

export const SLOT_LABEL: readonly string[] = ["A", "B", "X", "Y", "LB", "RB"];
export const SLOTS = SLOT_LABEL.length;
const RB_SLOT = SLOT_LABEL.indexOf("RB");

export interface SkillSheet {
  /** The entry of RT. */
  main: number;
  /** The entry of RT with LT held; `UNSET` means the same as `main`. */
  altMain: number;
  /** The entries of the six slots, then those of the same slots with LT held. */
  readonly slots: number[];
}

const blankSheet = (): SkillSheet => ({ main: UNSET, altMain: UNSET, slots: Array(2 * SLOTS).fill(EMPTY) });

export const slotOf = (sheet: SkillSheet, alternate: boolean, index: number): number =>
  sheet.slots[alternate ? index + SLOTS : index] ?? EMPTY;

export function setSlot(sheet: SkillSheet, alternate: boolean, index: number, id: number): void {
  sheet.slots[alternate ? index + SLOTS : index] = id;
}

export const triggerOf = ({ main, altMain }: SkillSheet, alternate: boolean): number =>
  alternate && altMain !== UNSET ? altMain : main;

const PORTAL_NAMES: readonly string[] = ["Book of Townportal", "Town Portal", "Scroll of Townportal"];
const UNASSIGNABLE_NAMES: readonly string[] = ["kick", "identify", "scroll of identify", "book of identify"];

// The page doesn't call these two: it knows the skills by their ids.
export const portalName = (name: string): boolean => PORTAL_NAMES.includes(name);
/** Whether a skill of this name may go on a button. */
export const assignableName = (name = ""): boolean => !UNASSIGNABLE_NAMES.includes(name.toLowerCase());

/**
 * What a press of an aura's button puts into the right hand. A second press of the running aura brings back the skill
 * that it replaced, which is remembered from press to press.
 */
export function auraChoice(
  active: number,
  pressed: number,
  current: number,
  currentIsAura: boolean,
  remembered: number,
): { readonly next: number; readonly remembered: number } {
  const replaced = currentIsAura ? remembered : current;
  return { next: active === pressed ? replaced : pressed, remembered: replaced };
}

/**
 * Returns a function that says which set RT plays: 1 for that of LT, 0 for the other, −1 while RT is up. It stays with
 * the set that it went down in. The page doesn't call it: it looks an entry up at the press and keeps that.
 */
export function makeTriggerHold() {
  let set = -1;
  return (press: boolean, held: boolean, alternate: boolean): number => {
    if (press) set = Number(alternate);
    else if (!held) set = -1;
    return set;
  };
}

/** The same for the six slots, by their index. */
export function makeHoldSet() {
  const slots = SLOT_LABEL.map(makeTriggerHold);
  return (index: number, press: boolean, held: boolean, alternate: boolean): number =>
    slots[index]?.(press, held, alternate) ?? -1;
}

/** A character's first sheet: the left hand on RT, the right hand on RB, and the hotkeys on the other slots. */
export function initialSheet(left: number, right: number, hotkeys: readonly number[]): SkillSheet {
  const others = [...new Set(hotkeys)].filter((id) => id >= 0 && id !== left && id !== right);
  const slots = blankSheet().slots.map((_, slot) => (slot === RB_SLOT ? right : (others.shift() ?? EMPTY)));
  return { main: left, altMain: UNSET, slots };
}

export function writeSheet(sheet: SkillSheet): string {
  const lines = ["initialized 1"];
  if (sheet.main !== UNSET) lines.push(`main ${sheet.main}`);
  if (sheet.altMain !== UNSET) lines.push(`amain ${sheet.altMain}`);
  for (let i = 0; i < SLOTS; i++) lines.push(`s${i} ${slotOf(sheet, false, i)}`, `a${i} ${slotOf(sheet, true, i)}`);
  return `${lines.join("\n")}\n`;
}

/** Skips every line that it doesn't understand. */
export function readSheet(text: string): SkillSheet {
  const sheet = blankSheet();
  for (const line of text.split("\n")) {
    const [, name, id] = /^(main|amain|[sa][0-5]) (-?\d+)$/.exec(line) ?? [];
    if (name === "main") sheet.main = Number(id);
    else if (name === "amain") sheet.altMain = Number(id);
    else if (name) setSlot(sheet, name[0] === "a", Number(name[1]), Number(id));
  }
  return sheet;
}

/** Keeps a sheet for each character name. */
export function makeSheetStore(storage: PadStorage | null, prefix: string) {
  const cache = new Map<string, SkillSheet>();

  function get(name: string): SkillSheet | null {
    const text = name && !cache.has(name) ? readStored(storage, `${prefix}.${name}`) : null;
    if (text) cache.set(name, readSheet(text));
    return cache.get(name) ?? null;
  }

  function save(name: string, sheet: SkillSheet): void {
    cache.set(name, sheet);
    writeStored(storage, `${prefix}.${name}`, writeSheet(sheet));
  }

  /** Returns the character's sheet. One who has none gets what `seed` returns, unless that is null. */
  function ensure(name: string, seed: () => SkillSheet | null): SkillSheet | null {
    const seeded = name && !get(name) ? seed() : null;
    if (seeded) save(name, seeded);
    return get(name);
  }

  return { has: (name: string) => get(name) !== null, get, ensure, save };
}
