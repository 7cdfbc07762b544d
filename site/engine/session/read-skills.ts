/** Reads the skills of the session's hero: the class's tree, the two hands, the hotkeys and the descriptions. */

import type { Engine } from "../engine.ts";
import { recordAt, recordsAt } from "../engine-records.ts";
import { parseClassSkills, type TreeSkill } from "../parsers/class-skills.ts";
import { parseSkillChoices, type SkillChoice } from "../parsers/skill-choices.ts";
import { MOST_RECORDS } from "../records/limits.ts";
import {
  Q9_SESSION_SKILL,
  Q9_SESSION_SKILL_CHOICE,
  SESSION_SELECTED_SKILLS,
  type SessionSelectedSkills,
  SKILL_DESC_LINE,
  type SkillDescLine,
} from "../records/skills.ts";
import { HUD_HOTKEYS } from "../skill-hotkeys.ts";

export interface SkillHotkey {
  /** −1 for an unbound key. */
  readonly skill: number;
  readonly left: boolean;
}

/** Indices of the string tables. */
export interface SkillStrings {
  readonly name: number;
  readonly short: number;
}

export const NO_SKILLS: Readonly<SessionSelectedSkills> = Object.freeze({ left: -1, right: -1 });
const DESC_LINES = 17;

export function readSessionClassSkills(engine: Engine): TreeSkill[] | null {
  const most = MOST_RECORDS.q9_session_class_skills;
  const size = most * Q9_SESSION_SKILL.size;
  return engine.tryScratch(size, (out) => {
    const count = engine.call("q9_session_class_skills", BigInt(out), most);
    return parseClassSkills(engine.view(out, size), count);
  });
}

export function readSessionSkillChoices(engine: Engine): SkillChoice[] {
  if (!engine.has("q9_session_skill_choices")) return [];
  const most = MOST_RECORDS.q9_session_skill_choices;
  const size = most * Q9_SESSION_SKILL_CHOICE.size;
  const choices = engine.tryScratch(size, (out) => {
    const count = engine.call("q9_session_skill_choices", BigInt(out), most);
    return parseSkillChoices(engine.view(out, size), count);
  });
  return choices ?? [];
}

export function readSessionSelectedSkills(engine: Engine): SessionSelectedSkills {
  const address = engine.has("q9_session_selected_skills") ? engine.address("q9_session_selected_skills") : 0;
  return recordAt(engine, SESSION_SELECTED_SKILLS, address) ?? NO_SKILLS;
}

export const readSessionHotkeys = (engine: Engine): SkillHotkey[] =>
  Array.from({ length: HUD_HOTKEYS }, (_, slot) => ({
    skill: engine.call("q9_session_hotkey_skill", slot),
    left: engine.call("q9_session_hotkey_hand", slot) !== 0,
  }));

/** Returns all 17 lines, or none when the engine has no description. */
export function readSessionSkillDesc(engine: Engine, id: number, level: number): SkillDescLine[] {
  if (!engine.has("q9_session_skill_desc")) return [];
  return engine.withScratch(DESC_LINES * SKILL_DESC_LINE.size, (out) => {
    const isKnown = engine.call("q9_session_skill_desc", id, level, BigInt(out)) !== 0;
    return recordsAt(engine, SKILL_DESC_LINE, out, isKnown ? DESC_LINES : 0);
  });
}

export function readSkillStrings(engine: Engine, id: number): SkillStrings | null {
  if (!engine.has("q9_session_skill_strings")) return null;
  const both = engine.call("q9_session_skill_strings", id);
  return { name: both & 0xffff, short: both >>> 16 };
}
