/** The skills that a hero can select, as the buttons beside the orbs list them. */
import { SKILL_CHOICE_FLAG as FLAG, type Q9SessionSkillChoice } from "../../site/engine/records/skills.ts";
import type { Table } from "../../site/lib/tables.ts";
import { manaCost } from "./skill-values.ts";
import type { GameTables } from "./tables.ts";

export interface HeldSkill {
  readonly skill: number;
  readonly level: number;
  readonly bonus: number;
}

export interface SkillTables {
  readonly tables: GameTables;
  table(name: string): Table;
}

/** The skill's row of the descriptions, which say where it stands and how it looks. */
export const descriptionRow = ({ table }: Pick<SkillTables, "table">, skill: number): number =>
  table("skilldesc").find("skilldesc", table("skills").text(skill, "skilldesc"));

/** `mana` is what the hero has, in 1/256. */
export function skillChoices(held: readonly HeldSkill[], mana: number, data: SkillTables): Q9SessionSkillChoice[] {
  const descriptions = data.table("skilldesc");
  return held.flatMap(({ skill: id, level, bonus }) => {
    const skill = data.tables.skills[id];
    if (!skill) return [];
    const row = descriptionRow(data, id);
    const flags =
      (skill.passive ? FLAG.passive : 0) |
      (skill.leftHand ? FLAG.left : 0) |
      (manaCost(skill, level) > mana ? FLAG.unusable : 0) |
      (skill.aura ? FLAG.aura : 0) |
      (bonus > 0 ? FLAG.raised : bonus < 0 ? FLAG.lowered : 0);
    return [
      {
        id,
        charClass: skill.playerClass,
        flags,
        level,
        listRow: descriptions.number(row, "skillpage"),
        iconCel: descriptions.number(row, "iconcel"),
      },
    ];
  });
}
