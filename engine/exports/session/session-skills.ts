/** Exports for skill descriptions, and for the skills of the local game's hero. */
import { STAT } from "../../../site/engine/packets/server-packets.ts";
import {
  Q9_SESSION_SKILL,
  Q9_SESSION_SKILL_CHOICE,
  SESSION_SELECTED_SKILLS,
  SKILL_DESC_LINE,
  type SkillDescLine,
} from "../../../site/engine/records/skills.ts";
import { NO_SKILL, readHotkey } from "../../../site/engine/skill-hotkeys.ts";
import { keptRecords, writeRecords } from "../../memory.ts";
import { descriptionRow, skillChoices } from "../../rules/skill-choices.ts";
import { bonusOfState, manaCost, SYNERGY_PERCENT, skillDamage, stateTicks } from "../../rules/skill-values.ts";
import type { SkillRow } from "../../rules/tables.ts";
import { type Hero, stat } from "../../server/game.ts";
import { heldSkills } from "../../server/hero-skills.ts";
import { mayLearn } from "../../server/heroes.ts";
import type { EngineContext, Exports } from "../exports.ts";

const UNBOUND = -1;

/** Columns of a description, in the order of its lines. */
const LINE_COLUMNS = [
  ...[1, 2, 3, 4, 5, 6].map((n) => `descline${n}`),
  ...[1, 2, 3, 4].map((n) => `dsc2line${n}`),
  ...[1, 2, 3, 4, 5, 6, 7].map((n) => `dsc3line${n}`),
];
const LINE = { limit: 3, time: 12, bonus: 32, synergyHeader: 40, ownDamage: 47, addedDamage: 52, synergy: 63 };
const NO_LINE: SkillDescLine = { type: 0, a: 0, b: 0, calcA: 0, calcB: 0 };

export const sessionSkillExports = ({ memory, data, local }: EngineContext): Exports => {
  const selectedSkills = keptRecords(memory, SESSION_SELECTED_SKILLS);
  const hero = () => local.session?.hero;
  const hotkey = (slot: number) => readHotkey(hero()?.hotkeys[slot]?.binding ?? NO_SKILL);
  const described = (skill: number, column: string) =>
    data.strings.indexOf(data.table("skilldesc").text(descriptionRow(data, skill), column));

  function describe(type: number, skill: SkillRow, level: number): SkillDescLine {
    const [least, most] = skillDamage(skill, level, hero()?.skills ?? new Map());
    switch (type) {
      case LINE.ownDamage:
      case LINE.addedDamage:
        return { ...NO_LINE, type, a: data.strings.indexOf("skdamage"), calcA: least, calcB: most };
      case LINE.time:
        return { ...NO_LINE, type, a: data.strings.indexOf("sktime"), calcA: stateTicks(level) };
      case LINE.bonus: {
        const { damage = 0, defence = 0 } = bonusOfState(skill, level);
        const a = data.strings.indexOf(damage > 0 ? "skweapon" : "skdefence");
        return { ...NO_LINE, type, a, calcA: damage || defence };
      }
      case LINE.limit:
        return { ...NO_LINE, type, a: data.strings.indexOf("sklimit"), calcA: skill.maxLevel };
      case LINE.synergyHeader:
        return { ...NO_LINE, type, a: data.strings.indexOf("sksynergies"), b: described(skill.id, "str name") };
      case LINE.synergy: {
        const a = described(skill.needs[0] ?? 0, "str name");
        return { ...NO_LINE, type, a, b: data.strings.indexOf("sksynergy"), calcA: SYNERGY_PERCENT };
      }
      default:
        return { ...NO_LINE, type };
    }
  }

  function classSkill(owner: Hero, skill: SkillRow) {
    const descriptions = data.table("skilldesc");
    const row = descriptionRow(data, skill.id);
    const level = owner.skills.get(skill.id) ?? 0;
    return {
      id: skill.id,
      level,
      baseLevel: level,
      bonus: 0,
      requiredLevel: skill.levelNeeded,
      page: descriptions.number(row, "skillpage"),
      row: descriptions.number(row, "skillrow"),
      column: descriptions.number(row, "skillcolumn"),
      iconCel: descriptions.number(row, "iconcel"),
      nameStr: described(skill.id, "str name"),
      descStr: described(skill.id, "str long"),
      manaStr: described(skill.id, "str mana"),
      canLearn: mayLearn(owner, skill),
      manaLine: !skill.passive,
      manaCost: manaCost(skill, Math.max(1, level)),
    };
  }

  return {
    q9_session_skill_desc(id, level, out) {
      const skill = data.rows.skills[id];
      if (!skill) return 0;
      const descriptions = data.table("skilldesc");
      const row = descriptionRow(data, id);
      // Past the highest level, the page still heads what comes next.
      const types =
        level > skill.maxLevel
          ? LINE_COLUMNS.map((_, i) => (i === 0 ? LINE.limit : 0))
          : LINE_COLUMNS.map((column) => descriptions.number(row, column));
      const lines = types.map((type) => describe(type, skill, level));
      return writeRecords(memory, out, SKILL_DESC_LINE, lines);
    },
    /** The name's string index, and above it the short text's. */
    q9_session_skill_strings: (skill) => (described(skill, "str short") << 16) | described(skill, "str name"),
    q9_session_skill_mana(id, level) {
      const skill = data.rows.skills[id];
      return skill ? manaCost(skill, level) : 0;
    },

    q9_session_hotkey_skill: (slot) => hotkey(slot).skill,
    q9_session_hotkey_hand: (slot) => Number(hotkey(slot).left),

    q9_session_class_skills(out, capacity) {
      const owner = hero();
      if (!owner) return 0;
      const own = data.rows.skills.filter(({ playerClass }) => playerClass === owner.playerClass);
      return writeRecords(
        memory,
        out,
        Q9_SESSION_SKILL,
        own.slice(0, capacity).map((skill) => classSkill(owner, skill)),
      );
    },
    q9_session_skill_choices(out, capacity) {
      const owner = hero();
      if (!owner) return 0;
      const choices = skillChoices(heldSkills(owner), stat(owner, STAT.mana), { table: data.table, tables: data.rows });
      return writeRecords(memory, out, Q9_SESSION_SKILL_CHOICE, choices.slice(0, capacity));
    },
    q9_session_selected_skills: () => selectedSkills(hero()?.selected ?? { left: UNBOUND, right: UNBOUND }),
  };
};
