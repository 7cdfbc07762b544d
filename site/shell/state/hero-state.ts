/** What the hero's panels keep between frames: character screen, skills, quest log, waypoints and hireling. */
import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import type { Advancement } from "../../joined/realm-hud-state.ts";

export interface HeroState {
  /** The session's records, kept until the next update or the next spent point. */
  advancement: Advancement | null;
  classSkills: readonly TreeSkill[] | null;
}

export const createHeroState = (): HeroState => ({
  advancement: null,
  classSkills: null,
});

export function forgetHeroRecords(hero: HeroState): void {
  hero.advancement = null;
  hero.classSkills = null;
}
