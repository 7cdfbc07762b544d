/** The engine reads of one frame, taken together before anything is drawn. A joined game's frame has none. */

import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import type { SkillChoice } from "../../engine/parsers/skill-choices.ts";
import type { HudOrbValues } from "../../engine/records/session-hero.ts";
import type { SessionSelectedSkills } from "../../engine/records/skills.ts";
import type { CharacterScreen } from "../../engine/session/read-character.ts";
import type { HirelingRosterEntry } from "../../engine/session/read-hireling.ts";
import type { QuestWords } from "../../engine/session/read-journey.ts";
import type { SkillHotkey } from "../../engine/session/read-skills.ts";
import type { HoverTarget } from "../../hud/hover-target.ts";
import type { Advancement, Attributes, WaypointTable } from "../../joined/hero-progress.ts";
import type { SessionLightmap } from "../../world/terrain/light-map.ts";
import type { ActiveNearFeed } from "../../world/terrain/session-active-near-feed.ts";
import type { LevelTiles } from "../../world/terrain/terrain-records.ts";
import type { ReadAhead } from "./frame-lookups.ts";

/** Every value that a frame can read ahead. `site/shell/loop/frame-reads.ts` says when each is taken. */
export interface FrameReads {
  /** The id of the item on the cursor; 0 for none. */
  cursorItemId: number;
  advancement: Advancement | null;
  attributeTotals: Attributes | null;
  characterScreen: CharacterScreen | null;
  classSkills: readonly TreeSkill[] | null;
  skillChoices: readonly SkillChoice[];
  selectedSkills: SessionSelectedSkills;
  hotkeys: readonly SkillHotkey[];
  hirelingRoster: readonly HirelingRosterEntry[];
  questWords: QuestWords | null;
  waypointTable: WaypointTable | null;
  playerGold: number;
  terrain: LevelTiles;
  lightmap: SessionLightmap | null;
  activeNearFeed: ActiveNearFeed | null;
  /** The level's rain value; -1 when dry. */
  rain: number;
  /** 0x04 hardcore, 0x20 expansion. */
  clientFlags: number;
  goldLost: number;
  hudOrbs: HudOrbValues | null;
  /** The hero runs. */
  runToggle: boolean;
  hoverTarget: HoverTarget | null;
  /** The level whose entry banner shows, and the name of its art. */
  entryFileLevel: number;
  entryFile: string;
}

/** A value that the frame did not need is absent; null is a value. */
export type FrameSnapshot = Readonly<Partial<FrameReads>> & ReadAhead;

/** Returns the snapshot's value, or reads it now when the snapshot lacks it. */
export function fromSnapshot<Key extends keyof FrameReads>(
  snapshot: Readonly<Partial<FrameReads>> | null,
  key: Key,
  live: () => FrameReads[Key],
): FrameReads[Key] {
  const value = snapshot?.[key] as FrameReads[Key] | undefined;
  return value === undefined ? live() : value;
}
