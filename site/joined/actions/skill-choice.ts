/**
 * The skills and the weapons that the hero is to have in his hands. A choice takes effect when the server answers it.
 * Until then the engine's client would plan a click with the old ones, and might walk where the new ones shoot.
 */
import { CLIENT_PACKETS } from "../../engine/packets/client-packets.ts";
import { LEFT_HAND } from "../../engine/packets/server-packets.ts";
import { HAND, type Hand } from "./hero-actions.ts";

/** A server may refuse a request without a word. So long may an answer be on its way. */
export const ANSWER_MS = 5000;

export type SelectedSkills = Readonly<Record<"left" | "right", number>>;

/** `isHeld`: a key can ask for a skill that went with its last scroll. The server doesn't give that. */
export function createSkillChoices(
  now: () => number,
  selectedSkills: (() => SelectedSkills) | undefined,
  isHeld: (skill: number) => boolean = () => true,
  weaponSet?: () => number,
) {
  const open = new Map<Hand, { readonly skill: number; readonly until: number }>();
  /** The set that he has on once the server has answered all his changes. */
  let swap = { to: 0, until: 0 };
  const isSwapping = () => weaponSet !== undefined && now() < swap.until && weaponSet() !== swap.to;
  return {
    /** To be called with every packet that has gone out. */
    noteSent(packet: Uint8Array): void {
      if (weaponSet && packet[0] === CLIENT_PACKETS.swapWeapons.opcode) {
        swap = { to: 1 - (isSwapping() ? swap.to : weaponSet()), until: now() + ANSWER_MS };
      }
      if (!selectedSkills || packet[0] !== CLIENT_PACKETS.selectSkill.opcode) return;
      const { skill: choice } = CLIENT_PACKETS.selectSkill.read(packet);
      const isLeft = choice >= LEFT_HAND;
      const skill = isLeft ? choice - LEFT_HAND : choice;
      if (isHeld(skill)) open.set(isLeft ? HAND.left : HAND.right, { skill, until: now() + ANSWER_MS });
    },
    /** Whether the hand still waits for what was last asked for. */
    isOpen(hand: Hand): boolean {
      if (isSwapping()) return true;
      const choice = open.get(hand);
      if (!choice || !selectedSkills) return false;
      const { left, right } = selectedSkills();
      const isAnswered = choice.skill === (hand === HAND.left ? left : right);
      if (isAnswered || now() >= choice.until) open.delete(hand);
      return open.has(hand);
    },
  };
}
