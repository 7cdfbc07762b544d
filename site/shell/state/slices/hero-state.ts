/** What the hero's panels keep between frames: character screen, skills, quest log, waypoints and hireling. */
import type { TreeSkill } from "../../../engine/parsers/class-skills.ts";
import type { Advancement } from "../../../joined/hero-progress.ts";
import type { HirelingSource } from "../../../joined/view/game-reads.ts";
import type { CharacterPanelDraw } from "../../../panels/character/character-panel.ts";
import type { HirelingPanelDraw } from "../../../panels/hireling/hireling-panel.ts";
import type { QuestLogDraw } from "../../../panels/quests/quest-log.ts";
import type { SkillPanelDraw } from "../../../panels/skills/skill-panel.ts";
import type { DrawnPlate } from "../../../panels/skills/skill-plate.ts";
import type { SkillSelectDraw } from "../../../panels/skills/skill-select.ts";
import type { WaypointPanelDraw } from "../../../panels/waypoints/waypoint-panel.ts";
import { none } from "../lazy.ts";

/** The quest log since it was last opened. */
interface QuestLogVisit {
  /** The act that is shown; 0 until the first frame. */
  act: number;
  /** A quest's slot; 0 for none. */
  selected: number;
  descrOn: boolean;
  /** The game tick of the opening. */
  readonly openedAt: number;
  /** The quests that play their completion, by `questKey`. */
  readonly animating: ReadonlySet<string>;
}

/** Ends with the game. */
export const newHeroPanels = () => ({
  /** The session's records, kept until the next update or the next spent point. */
  advancement: none<Advancement>(),
  classSkills: none<readonly TreeSkill[]>(),
  sessionHireling: none<HirelingSource>(),

  questLog: { act: 0, selected: 0, descrOn: false, openedAt: 0, animating: new Set() } as QuestLogVisit,
  lastTravel: none<{ readonly waypointId: number; readonly levelId: number; readonly result: number }>(),

  /** What the last frame drew; null for a closed panel. */
  characterPanelEvidence: none<CharacterPanelDraw>(),
  skillPanelEvidence: none<SkillPanelDraw>(),
  skillPlateEvidence: none<DrawnPlate>(),
  skillSelectEvidence: none<SkillSelectDraw>(),
  questEvidence: none<QuestLogDraw>(),
  waypointEvidence: none<WaypointPanelDraw>(),
  hirelingPanelEvidence: none<HirelingPanelDraw>(),
});

export const createHeroState = () => ({
  ...newHeroPanels(),
  /** Each hero's completions play once in the life of the page. */
  questsPlayed: new Set<string>(),
  /** Why these two could not be built or drawn; the frame goes on without them. */
  skillSelectError: "",
  waypointPanelError: "",
});

export type HeroState = ReturnType<typeof createHeroState>;

export function forgetHeroRecords(hero: HeroState): void {
  hero.advancement = null;
  hero.classSkills = null;
}
