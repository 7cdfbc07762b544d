/**
 * The skills and the weapons that the hero is to have in his hands. A choice takes effect when the server answers it.
 * Until then the engine's client would plan a click with the old ones, and might walk where the new ones shoot.
 */
import { CLIENT_PACKETS } from "../../engine/packets/client-packets.ts";
import { LEFT_HAND } from "../../engine/packets/server-packets.ts";
import { HAND, type Hand } from "./hero-actions.ts";
import type { Subject, Turns } from "./turns.ts";

export type SelectedSkills = Readonly<Record<"left" | "right", number>>;

export interface SkillChoiceOptions {
  /** What the hero has in his hands, as the server confirmed it. Without it no click waits for a choice of skill. */
  readonly selectedSkills?: (() => SelectedSkills) | undefined;
  /** A key can ask for a skill that went with its last scroll. The server doesn't give that. */
  readonly holdsSkill?: (skill: number) => boolean;
  /** The set of weapons that he has on. Without it no click waits for the other one. */
  readonly weaponSet?: (() => number) | undefined;
}

const { swapWeapons, selectSkill } = CLIENT_PACKETS;

export function createSkillChoices(
  turns: Turns,
  { selectedSkills, holdsSkill = () => true, weaponSet }: SkillChoiceOptions,
) {
  /** The set that he has on once the server has answered all his changes. */
  let lastSet = 0;

  function askWeapons(current: () => number): void {
    const set = 1 - (turns.isOpen("weapons") ? lastSet : current());
    lastSet = set;
    turns.ask("weapons", () => current() === set);
    // The server answers in order, and the other weapons may bring skills of their own.
    turns.forget("left skill");
    turns.forget("right skill");
  }

  return {
    /** What a packet chooses, if anything. */
    subjectOf(packet: Uint8Array): Subject | undefined {
      if (packet[0] === swapWeapons.opcode) return "weapons";
      if (packet[0] !== selectSkill.opcode) return undefined;
      return selectSkill.read(packet).skill >= LEFT_HAND ? "left skill" : "right skill";
    },
    /** To be called with every packet that has gone out. */
    noteSent(packet: Uint8Array): void {
      if (weaponSet && packet[0] === swapWeapons.opcode) askWeapons(weaponSet);
      if (!selectedSkills || packet[0] !== selectSkill.opcode) return;
      const { skill: choice } = selectSkill.read(packet);
      const side = choice >= LEFT_HAND ? "left" : "right";
      const skill = side === "left" ? choice - LEFT_HAND : choice;
      turns.ask(`${side} skill`, () => selectedSkills()[side] === skill || !holdsSkill(skill));
    },
    /** Whether the hand still waits for what was last asked for. */
    isOpen: (hand: Hand): boolean => turns.isDue("weapons", hand === HAND.left ? "left skill" : "right skill"),
  };
}
