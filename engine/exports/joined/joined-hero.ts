/** Exports for the hero of a joined game: his stats, skills and quests. */
import { NOBODY, STAT } from "../../../site/engine/packets/server-packets.ts";
import { QUEST_PART, QUEST_RECORD, REALM_QUEST_STATE } from "../../../site/engine/records/items-people-quests.ts";
import { REALM_RESOURCES } from "../../../site/engine/records/joined-game.ts";
import { CHARACTER_SCREEN_VALUES, type CharacterScreenValues } from "../../../site/engine/records/session-hero.ts";
import { JOINED_SELECTED_SKILLS, Q9_SESSION_SKILL_CHOICE } from "../../../site/engine/records/skills.ts";
import { heroStat, weaponHands } from "../../client/gear-and-stats.ts";
import { keptRecords, writeRecords } from "../../memory.ts";
import { skillChoices } from "../../rules/skill-choices.ts";
import type { EngineContext, Exports } from "../exports.ts";

const NO_OWNER = -1;

/** The values of the character panel; stats kept in 1/256 become whole points. */
export function characterScreen(stat: (id: number) => number, experience: readonly number[]): CharacterScreenValues {
  const points = (id: number) => stat(id) >> 8;
  return {
    defence: stat(STAT.defence),
    attackRating: stat(STAT.attackRating),
    damageMin: stat(STAT.damageMin),
    damageMax: stat(STAT.damageMax),
    fire: stat(STAT.fireResistance),
    cold: stat(STAT.coldResistance),
    lightning: stat(STAT.lightningResistance),
    poison: stat(STAT.poisonResistance),
    life: points(STAT.life),
    lifeMax: points(STAT.lifeMax),
    mana: points(STAT.mana),
    manaMax: points(STAT.manaMax),
    stamina: points(STAT.stamina),
    staminaMax: points(STAT.staminaMax),
    nextExperience: experience[stat(STAT.level)] ?? 0,
  };
}

export const joinedHeroExports = ({ memory, joined }: EngineContext): Exports => {
  const resources = keptRecords(memory, REALM_RESOURCES);
  const selectedSkills = keptRecords(memory, JOINED_SELECTED_SKILLS);
  const statOf = (stat: number) => joined.client.stats.get(stat) ?? 0;

  return {
    q9_realm_client_hero_stat: (stat, _layer, base) => heroStat(joined.client, stat, base === 1),
    q9_realm_client_resources() {
      if (!joined.client.hero) return 0n;
      return resources({
        hp: statOf(STAT.life),
        hpMax: statOf(STAT.lifeMax),
        mana: statOf(STAT.mana),
        manaMax: statOf(STAT.manaMax),
        stamina: statOf(STAT.stamina),
        staminaMax: statOf(STAT.staminaMax),
      });
    },
    q9_realm_client_character_screen(_expansion, out) {
      const { hero, staticData } = joined.client;
      if (!hero) return 0;
      return writeRecords(memory, out, CHARACTER_SCREEN_VALUES, [
        characterScreen(statOf, staticData.tables.experience),
      ]);
    },
    q9_realm_client_weapon_hands: () => weaponHands(joined.client),

    q9_realm_client_selected_skills: () =>
      selectedSkills({ ...joined.client.selected, leftOwner: NO_OWNER, rightOwner: NO_OWNER }),
    q9_realm_client_skill_choices(guid, out, capacity) {
      const { hero, skills, staticData } = joined.client;
      if (!hero || (guid !== hero.guid && guid >>> 0 !== NOBODY)) return 0;
      const choices = skillChoices(skills, statOf(STAT.mana), staticData);
      return writeRecords(memory, out, Q9_SESSION_SKILL_CHOICE, choices.slice(0, capacity));
    },

    q9_realm_client_quests(out, capacity) {
      const { player, game, states } = joined.client.quests;
      if (capacity < REALM_QUEST_STATE.size) return 0;
      const parts = (player ? QUEST_PART.player : 0) | (game ? QUEST_PART.game : 0) | (states ? QUEST_PART.states : 0);
      writeRecords(memory, out, REALM_QUEST_STATE, [
        { parts, ...(player && { player }), ...(game && { game }), ...(states && { states }) },
      ]);
      return REALM_QUEST_STATE.size;
    },
    q9_realm_client_set_quest_flags(words, length) {
      if (length !== QUEST_RECORD.size) return 0;
      joined.client.quests.player = QUEST_RECORD.read(memory.view, words).words;
      return 1;
    },
  };
};
