/**
 * The skills and the weapons that the hero is to have in his hands. A choice takes effect when the server answers it.
 * Until then the engine's client would plan a click with the old ones, and might walk where the new ones shoot.
 */
import { CLIENT_PACKETS } from "../../engine/packets/client-packets.ts";
import { LEFT_HAND } from "../../engine/packets/server-packets.ts";
import { HAND, type Hand } from "./hero-actions.ts";

export type SelectedSkills = Readonly<Record<"left" | "right", number>>;

export interface SkillChoiceOptions {
  readonly now: () => number;
  /** What the hero has in his hands, as the server confirmed it. Without it no click waits for a choice of skill. */
  readonly selectedSkills?: (() => SelectedSkills | null) | undefined;
  /**
   * Whether the hero can use this skill. A key can ask for one that went with its last scroll, the skill tree for a
   * passive one, and the server ignores both.
   */
  readonly holdsSkill?: (skill: number) => boolean;
  /** The set of weapons that the hero has on. Without this function, no click waits for the other set. */
  readonly weaponSet?: (() => number) | undefined;
}

/** Without an answer by then, the server has refused the choice. */
const PATIENCE_MS = 5000;

const { swapWeapons, selectSkill } = CLIENT_PACKETS;

export function createSkillChoices({ now, selectedSkills, holdsSkill = () => true, weaponSet }: SkillChoiceOptions) {
  const choices = new Map<Hand | "weapons", { readonly until: number; isAnswered(): boolean }>();
  /** The set that the hero will have on once the server has answered all his swaps. */
  let lastSet = 0;

  const ask = (choice: Hand | "weapons", isAnswered: () => boolean) =>
    choices.set(choice, { until: now() + PATIENCE_MS, isAnswered });

  function isAsked(name: Hand | "weapons"): boolean {
    const choice = choices.get(name);
    if (choice && (now() >= choice.until || choice.isAnswered())) choices.delete(name);
    return choices.has(name);
  }

  function askWeapons(current: () => number): void {
    const set = 1 - (isAsked("weapons") ? lastSet : current());
    lastSet = set;
    // Older choices are answered before this one, and the other weapons may bring skills of their own.
    choices.clear();
    ask("weapons", () => current() === set);
  }

  return {
    /** Whether a click that follows on this packet waits for its answer. */
    isChoice: ([opcode]: Uint8Array): boolean =>
      (weaponSet !== undefined && opcode === swapWeapons.opcode) ||
      (selectedSkills !== undefined && opcode === selectSkill.opcode),
    /** To be called with every packet that has gone out. */
    noteSent(packet: Uint8Array): void {
      if (weaponSet && packet[0] === swapWeapons.opcode) askWeapons(weaponSet);
      if (!selectedSkills || packet[0] !== selectSkill.opcode) return;
      const { skill: choice } = selectSkill.read(packet);
      const side = choice >= LEFT_HAND ? "left" : "right";
      const skill = side === "left" ? choice - LEFT_HAND : choice;
      ask(HAND[side], () => selectedSkills()?.[side] === skill || !holdsSkill(skill));
    },
    /** Whether the hand still waits for what was last asked for. */
    isOpen: (hand: Hand): boolean => isAsked("weapons") || isAsked(hand),
  };
}
