/**
 * The hero's records, from the joined game or else from the engine's own session. These are the live reads: a draw
 * wraps them in `snapOr`.
 */
import type { Engine } from "../../engine/engine.ts";
import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import { parseSkillChoices, type SkillChoice } from "../../engine/parsers/skill-choices.ts";
import type { SessionSelectedSkills, SkillDescLine } from "../../engine/records/skills.ts";
import {
  type CharacterScreen,
  readSessionAdvancement,
  readSessionCharacterScreen,
} from "../../engine/session/read-character.ts";
import { NO_QUESTS, type QuestWords, readSessionQuestWords } from "../../engine/session/read-journey.ts";
import {
  NO_SKILLS,
  readSessionClassSkills,
  readSessionSelectedSkills,
  readSessionSkillChoices,
  readSessionSkillDesc,
} from "../../engine/session/read-skills.ts";
import type { Advancement } from "../../joined/hero-progress.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";

/** Returns null without a session, as in a game on a remote server. */
export const fromSession = <T>(shell: Shell, read: (engine: Engine) => T): T | null =>
  shell.game.session ? read(engineOf(shell)) : null;

export function readAdvancement(shell: Shell): Advancement | null {
  if (sceneIsShown(shell)) return shell.joined.realmReads?.advancement ?? null;
  shell.hero.advancement ??= fromSession(shell, readSessionAdvancement);
  return shell.hero.advancement;
}

export function readClassSkills(shell: Shell): readonly TreeSkill[] | null {
  if (sceneIsShown(shell)) return shell.joined.realmReads?.classSkills ?? null;
  shell.hero.classSkills ??= fromSession(shell, readSessionClassSkills);
  return shell.hero.classSkills;
}

export const readCharacterScreen = (shell: Shell): CharacterScreen | null =>
  fromSession(shell, (engine) => readSessionCharacterScreen(engine, readSelectedSkills(shell)));

/** The skills that the hero can put in a hand. */
export function readSkillChoices(shell: Shell): readonly SkillChoice[] {
  if (!sceneIsShown(shell)) return fromSession(shell, readSessionSkillChoices) ?? [];
  const hero = shell.joined.realmPlayerView;
  const protocol = protocolOf(shell);
  return hero?.active && protocol ? parseSkillChoices(protocol.q9gsSkillChoices(hero.guid)) : [];
}

export const readSelectedSkills = (shell: Shell): SessionSelectedSkills =>
  (sceneIsShown(shell) ? protocolOf(shell)?.q9gsSelectedSkills() : fromSession(shell, readSessionSelectedSkills)) ??
  NO_SKILLS;

export const readSkillDesc = (shell: Shell, id: number, level: number): readonly SkillDescLine[] =>
  fromSession(shell, (engine) => readSessionSkillDesc(engine, id, level)) ?? [];

export const readQuestWords = (shell: Shell): QuestWords =>
  (sceneIsShown(shell) ? shell.joined.realmReads?.questWords : fromSession(shell, readSessionQuestWords)) ?? NO_QUESTS;
