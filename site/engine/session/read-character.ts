/** Reads the progress and the fighting strength of the session's hero. */

import type { Engine } from "../engine.ts";
import { recordAt } from "../engine-records.ts";
import { STAT } from "../packets/server-packets.ts";
import {
  ADVANCEMENT_BLOCK,
  type AdvancementBlock,
  CHARACTER_SCREEN_VALUES,
  SKILL_DAMAGE_CELL,
  SKILL_DESCRIPTION,
} from "../records/session-hero.ts";
import type { SessionSelectedSkills } from "../records/skills.ts";

/**
 * The character screen's values. The session gives all 37; a joined game only the first 15 or 17. Entries 0 to 16 are
 * always numbers.
 */
export type CharacterScreen = readonly (number | string | null)[];

/** Where each value stands in a `CharacterScreen`. A row, a cell and a text come twice: left hand, then right. */
export const SCREEN_SLOT = Object.freeze({
  defence: 0,
  attackRating: 1,
  damageMin: 2,
  damageMax: 3,
  stamina: 4,
  staminaMax: 5,
  /** Fire, cold, lightning, poison. */
  resistances: 6,
  nextExperience: 10,
  life: 11,
  lifeMax: 12,
  mana: 13,
  manaMax: 14,
  staminaBase: 16,
  /** Skill id, title string, descdam, descatt. */
  skillRows: 17,
  /** Drawn, colour, minimum, maximum. */
  damageCells: 25,
  damageTexts: 33,
  /** What items add to the maximum; null when the engine can't tell. */
  lifeBonus: 35,
  manaBonus: 36,
});

/** Returns a numeric entry, or undefined when the list lacks it. */
export function screenValue(screen: CharacterScreen | null | undefined, slot: number): number | undefined {
  const value = screen?.[slot];
  return typeof value === "number" ? value : undefined;
}

export function readSessionAdvancement(engine: Engine): (AdvancementBlock & { prevExperience: number }) | null {
  const block = recordAt(engine, ADVANCEMENT_BLOCK, engine.address("q9_session_advancement"));
  return block && { ...block, prevExperience: engine.call("q9_session_level_threshold") };
}

export function readSessionCharacterScreen(engine: Engine, selected: SessionSelectedSkills): CharacterScreen | null {
  if (!engine.has("q9_session_character_screen")) return null;
  const { size } = CHARACTER_SCREEN_VALUES;
  const values = engine.withScratch(size, (out) =>
    engine.call("q9_session_character_screen", BigInt(out)) ? new Int32Array(engine.copy(out, size).buffer) : null,
  );
  if (!values) return null;
  const bonus = (stat: number) =>
    engine.has("q9_session_player_base_stat")
      ? engine.call("q9_session_player_stat", stat, 0) - engine.call("q9_session_player_base_stat", stat)
      : null;
  return [
    ...values,
    engine.call("q9_session_character_stamina_base"),
    ...readCharacterSkillRows(engine, selected),
    bonus(STAT.lifeMax),
    bonus(STAT.manaMax),
  ];
}

/** Returns the two skill rows, the two damage cells and the cells' texts. */
function readCharacterSkillRows(engine: Engine, { left, right }: SessionSelectedSkills): (number | string)[] {
  const rows = [left, right].flatMap((id) => skillRow(engine, id));
  const cells = [0, 1].map((hand) => damageCell(engine, hand));
  return [...rows, ...cells.flatMap(({ values }) => values), ...cells.map(({ text }) => text)];
}

function skillRow(engine: Engine, id: number): number[] {
  const known = id >= 0 && engine.has("q9_client_skilldesc_for_skill");
  const row = recordAt(engine, SKILL_DESCRIPTION, known ? engine.address("q9_client_skilldesc_for_skill", id) : 0);
  return row ? [id, row.titleStr, row.descdam, row.descatt] : [id, -1, -1, -1];
}

function damageCell(engine: Engine, hand: number): { values: number[]; text: string } {
  if (!engine.has("q9_client_char_skill_damage")) return { values: [0, 0, 0, 0], text: "" };
  return engine.withScratch(SKILL_DAMAGE_CELL.size, (out) => {
    const hasText = engine.call("q9_client_char_skill_damage", hand, BigInt(out)) !== 0;
    const { drawn, colour, min, max } = SKILL_DAMAGE_CELL.read(engine.view(out, SKILL_DAMAGE_CELL.size));
    const text = hasText ? engine.text("q9_client_char_skill_damage_text", hand) : "";
    return { values: [drawn, colour, min, max], text };
  });
}
