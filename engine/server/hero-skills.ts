/** A hero's known skills, his selected left and right skills, and his hotkeys. */

import { LEFT_HAND, NOBODY, SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { hotkeyBinding, NO_SKILL, readHotkey } from "../../site/engine/skill-hotkeys.ts";
import { ITEM_MODE, ITEM_PAGE } from "../../site/engine/values.ts";
import { ATTACK, SCROLL_SKILLS } from "../rules/skill-values.ts";
import type { Game, Hero, Hotkey, Item } from "./game.ts";
import { spendSkillPoint } from "./heroes.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import { refuse } from "./social/refusals.ts";
import { send } from "./visibility.ts";

/** A scroll at hand, or a book with something left in it. */
export const scrollAtHand = (hero: Hero, code: string): Item | undefined =>
  [...hero.items.values()].find(
    ({ bits }) =>
      bits.code === code &&
      (bits.mode === ITEM_MODE.belt || (bits.mode === ITEM_MODE.stored && bits.page === ITEM_PAGE.inventory)) &&
      (code.endsWith("s") || bits.quantity > 0),
  );

export function skillLevel(hero: Hero, skill: number): number {
  const code = SCROLL_SKILLS.get(skill);
  return code === undefined ? (hero.skills.get(skill) ?? 0) : Number(scrollAtHand(hero, code) !== undefined);
}

/** All of the hero's skills, including those granted by scrolls and books. */
export const heldSkills = (hero: Hero) =>
  [...hero.skills.keys(), ...SCROLL_SKILLS.keys()]
    .map((skill) => ({ skill, level: skillLevel(hero, skill), bonus: 0 }))
    .filter(({ level }) => level > 0);

/** A hand can't keep a skill that went with its last scroll. */
function letLostSkillsGo(hero: Hero): void {
  const { left, right } = hero.selected;
  if (skillLevel(hero, left) > 0 && skillLevel(hero, right) > 0) return;
  const stillHeld = (skill: number) => (skillLevel(hero, skill) > 0 ? skill : ATTACK);
  hero.selected = { left: stillHeld(left), right: stillHeld(right) };
  sendSelectedSkills(hero);
}

/** Sends the hero's skills if they have changed since they were last sent. */
export function sendSkills(hero: Hero): void {
  const { client } = hero;
  if (client === null) return;
  const packet = SERVER_PACKETS.skills.compose({ guid: hero.guid, entries: heldSkills(hero) });
  const said = packet.join();
  if (said === client.sentSkills) return;
  client.sentSkills = said;
  send(client, packet);
  letLostSkillsGo(hero);
}

const inHand = (skill: number, left: boolean) =>
  SERVER_PACKETS.selectSkill.compose({ skill: skill + (left ? LEFT_HAND : 0), owner: NOBODY });

export const sendSelectedSkills = (hero: Hero): void =>
  send(hero.client, inHand(hero.selected.left, true), inHand(hero.selected.right, false));

const UNBOUND: Hotkey = { binding: NO_SKILL, owner: NOBODY };

const tellHotkey = (hero: Hero, slot: number) =>
  send(hero.client, SERVER_PACKETS.hotkey.compose({ slot, ...(hero.hotkeys[slot] ?? UNBOUND) }));

export function sendHotkeys(hero: Hero): void {
  hero.hotkeys.forEach((key, slot) => {
    if (key) tellHotkey(hero, slot);
  });
  if (hero.weaponSet === 1) send(hero.client, SERVER_PACKETS.swapWeapons.compose({}));
}

function mayHold(game: Game, hero: Hero, id: number, left: boolean): boolean {
  const skill = game.tables.skills[id];
  return skill !== undefined && !skill.passive && (!left || skill.leftHand) && skillLevel(hero, id) > 0;
}

export const SKILL_CHOICE_HANDLERS = {
  selectSkill(game, hero, { skill }) {
    const left = skill >= LEFT_HAND;
    const id = left ? skill - LEFT_HAND : skill;
    // A key keeps the skill that went with its last scroll.
    if (!mayHold(game, hero, id, left))
      return SCROLL_SKILLS.has(id) ? refuse(hero, "You have no scroll for that.") : "invalid";
    hero.selected = left ? { ...hero.selected, left: id } : { ...hero.selected, right: id };
    send(hero.client, inHand(id, left));
    return "done";
  },

  bindHotkey(game, hero, { binding }) {
    const slot = binding >>> 16;
    const { skill, left } = readHotkey(binding);
    if (slot >= hero.hotkeys.length) return "invalid";
    if (skill >= 0 && !mayHold(game, hero, skill, left)) return "invalid";
    hero.hotkeys[slot] = skill < 0 ? null : { binding: hotkeyBinding(skill, left), owner: NOBODY };
    tellHotkey(hero, slot);
    return "done";
  },

  addSkill: (game, hero, { skill }) => spendSkillPoint(game, hero, skill),
} satisfies PacketHandlers;
