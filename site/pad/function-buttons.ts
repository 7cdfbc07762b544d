/** The buttons that press the game's functions: the belt, the skill keys, and the banks under a held Back or LT. */
import { tapKey } from "../input/input-common.ts";
import { BUTTON } from "./buttons.ts";
import { fnKey, type GameFunction, keyHold } from "./game-functions.ts";
import type { PadInput } from "./pad-input.ts";
import { leavePanel } from "./panels/panel-navigation.ts";
import type { Situation } from "./situation.ts";
import type { Layer } from "./state-and-cursor.ts";

const { A, B, X, Y, LB, RB, LT, RT, BACK, START, L3, R3, DPAD_UP, DPAD_DOWN, DPAD_LEFT, DPAD_RIGHT } = BUTTON;

/** Buttons that are pressed in the same poll act in the order of their numbers. */
type Bank = Readonly<Record<number, GameFunction>>;

const DPAD_BELT: Bank = { [DPAD_UP]: "belt1", [DPAD_RIGHT]: "belt2", [DPAD_DOWN]: "belt3", [DPAD_LEFT]: "belt4" };
const SKILL_NORMAL: Bank = { [X]: "skill2", [Y]: "skill4", [RB]: "skill5", [RT]: "skill6" };
const SKILL_LT: Bank = { [X]: "skill1", [Y]: "skill3", [RB]: "skill7", [RT]: "skill8" };
const LT_BANK: Bank = {
  [DPAD_UP]: "inventory",
  [DPAD_LEFT]: "character",
  [DPAD_RIGHT]: "skillTree",
  [DPAD_DOWN]: "quest",
};
const MENU_BANK: Bank = {
  ...LT_BANK,
  [A]: "swap",
  [B]: "rightSkill",
  [X]: "hireling",
  [Y]: "message",
  [LB]: "clear",
  [RT]: "chat",
  [L3]: "showBelt",
  [R3]: "help",
};

/** Presses the functions of the bank's buttons that went down, and returns whether there was one. */
function playBank(bank: Bank, wentDown: (button: number) => boolean): boolean {
  const pressed = Object.entries(bank).filter(([button]) => wentDown(Number(button)));
  for (const [, name] of pressed) fnKey(name);
  return pressed.length > 0;
}

/** Plays the bank and takes its buttons from everything else in this poll. */
function holdBank(bank: Bank, input: PadInput): boolean {
  const used = playBank(bank, input.edge);
  for (const button of Object.keys(bank)) input.masked.add(Number(button));
  return used;
}

/** Runs before the pad's owner, which doesn't see the buttons that a bank takes. */
export function stepBanks({ memory }: Layer, input: PadInput, { inGame, modal, skillsOwn }: Situation): void {
  if (skillsOwn) return;
  const ltBank = input.down(LT) && inGame && !modal;
  if (ltBank && input.edge(BACK)) {
    fnKey("rightSkill");
    memory.back = "ltChord";
  }
  if (input.down(BACK) && memory.back !== "ltChord") {
    if (holdBank(MENU_BANK, input)) memory.back = "used";
  } else if (ltBank) {
    holdBank(LT_BANK, input);
  }
}

function pressSkillKeys(input: PadInput, { panel }: Situation): void {
  const back = input.down(BACK);
  // Everywhere else RB is Shift.
  const rbIsSkill = panel?.group === "skillsel" && !back;
  playBank(
    input.down(LT) && !back ? SKILL_LT : SKILL_NORMAL,
    (button) => input.edge(button) && (button !== RB || rbIsSkill),
  );
}

export function holdShowItems(layer: Layer, wanted: boolean): void {
  // The game lets go of all keys when its window loses the keyboard, and takes none in its first moment.
  const isLost = wanted && layer.showItems && !window.__q9Shell?.heldControlEvidence.showItems;
  if (wanted !== layer.showItems || isLost) keyHold("showItems", wanted);
  layer.showItems = wanted;
}

function stepShowItems(layer: Layer, input: PadInput, { inGame, skillsOwn }: Situation): void {
  const { latchItems } = layer.settings.get();
  const held = input.down(LB) && !skillsOwn && !input.down(BACK);
  if (!latchItems) layer.itemsLatched = false;
  else if (held && input.edge(LB)) layer.itemsLatched = !layer.itemsLatched;
  holdShowItems(layer, inGame && (latchItems ? layer.itemsLatched : held));
}

export function stepFunctionButtons(layer: Layer, input: PadInput, situation: Situation): void {
  const { panel, skillsOwn } = situation;
  if (!panel && layer.skillPlay.uiMode === "none") playBank(DPAD_BELT, input.edge);
  if (!skillsOwn) pressSkillKeys(input, situation);
  if (input.edge(L3)) fnKey("run");
  stepShowItems(layer, input, situation);
  if (!panel && !skillsOwn && input.edge(R3)) fnKey("swap");
}

/** These two work whoever has the pad. */
export function stepStartAndBack(layer: Layer, input: PadInput, { skillsOwn, panel }: Situation): void {
  const { memory, settingsPanel } = layer;
  if (!input.down(BACK)) {
    if (memory.back === "tap") fnKey("automap");
    memory.back = null;
    if (!input.edge(START) || skillsOwn) return;
    if (panel) leavePanel(layer, panel);
    else tapKey("Escape");
    return;
  }
  if (input.edge(BACK)) memory.back ??= "tap";
  if (skillsOwn || input.edge(START)) memory.back = "used";
  if (input.edge(START)) settingsPanel.toggle(true);
}
