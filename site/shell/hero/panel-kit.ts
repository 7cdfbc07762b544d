/** What the flows of the hero's panels share: their texts, the press on a button, and what a spent point puts out of date. */

import { readSkillStrings } from "../../engine/session/read-skills.ts";
import type { GameStrings } from "../../panel-basics/side-panel.ts";
import type { PlateLookups } from "../../panels/skills/skill-plate.ts";
import { langIdx, langStr, lookUp } from "../display/snap-or.ts";
import { armButton, type Button, type ButtonSlot } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { isPrimary, type Press } from "../state/owners.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { forgetHeroRecords } from "../state/slices/hero-state.ts";
import { readSkillDesc } from "./readers.ts";

export const gameStrings = (shell: Shell): GameStrings => ({
  string: (key) => langStr(shell, key),
  line: (index) => langIdx(shell, index),
});

export const plateLookups = (shell: Shell): PlateLookups => ({
  ...gameStrings(shell),
  skillDesc: (id, level) => lookUp(shell, "skillDesc", `${id}:${level}`, () => readSkillDesc(shell, id, level)),
  skillMana: (id, level) => lookUp(shell, "skillMana", `${id}:${level}`, () => clientView(shell).skillMana(id, level)),
  skillStrings: (id) => lookUp(shell, "skillStrings", id, () => readSkillStrings(engineOf(shell), id)),
});

/** Takes a primary press that lands on the button, and arms it. */
export function pressButton(shell: Shell, press: Press, slot: ButtonSlot, button: Button): boolean {
  if (!isPrimary(press) || !button.isOver(press.x, press.y)) return false;
  armButton(shell, press, slot, button);
  return true;
}

/** After a stat or skill point: the next frame shows the game's answer, never a guess of the page. */
export function notePointSpent(shell: Shell): void {
  forgetHeroRecords(shell.hero);
  shell.items.propertyCache.clear();
}
