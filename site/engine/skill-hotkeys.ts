/** The keys that select a skill, and how packets and character files hold what such a key is bound to. */

export const SKILL_HOTKEYS = 16;
/** Those that the HUD shows. */
export const HUD_HOTKEYS = 8;

/** The skill of a key that is bound to none. */
export const NO_SKILL = 0x7fff;
const LEFT_HAND = 0x8000;
/** The bits that tell skills apart; those between them and the hand's are ignored. */
const SKILL_BITS = 0xfff;

export const hotkeyBinding = (skill: number, left: boolean): number => (skill & NO_SKILL) | (left ? LEFT_HAND : 0);

/** `skill` is −1 for a free key. */
export function readHotkey(binding: number): { readonly skill: number; readonly left: boolean } {
  const skill = binding & SKILL_BITS;
  return { skill: skill === SKILL_BITS ? -1 : skill, left: (binding & LEFT_HAND) !== 0 };
}
