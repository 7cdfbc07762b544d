/** Builds the renderers of the hero's panels. */

import { errorStack } from "../../lib/errors.ts";
import { createCharacterPanelRenderer } from "../../panels/character/character-panel.ts";
import { createHirelingPanelRenderer } from "../../panels/hireling/hireling-panel.ts";
import { createQuestLogRenderer } from "../../panels/quests/quest-log.ts";
import { createSkillPanelRenderer } from "../../panels/skills/skill-panel.ts";
import { createSkillSelectRenderer } from "../../panels/skills/skill-select.ts";
import { createWaypointPanelRenderer } from "../../panels/waypoints/waypoint-panel.ts";
import { readerOf, type Shell } from "../state/shell.ts";
import { slotFiller } from "../state/slices/chrome-state.ts";

export function buildHeroPanels(shell: Shell, fresh: boolean): void {
  const fill = slotFiller(shell.chrome, fresh);
  const [read, document] = [readerOf(shell), shell.page.document];
  fill("characterPanel", () => createCharacterPanelRenderer(read, document));
  fill("hirelingPanel", () => createHirelingPanelRenderer(read, document));
  fill("skillPanel", () => createSkillPanelRenderer(read, document));
}

export function buildQuestLog(shell: Shell, fresh: boolean): void {
  slotFiller(shell.chrome, fresh)("questLog", () => createQuestLogRenderer(readerOf(shell), shell.page.document));
}

export function buildWaypointPanel(shell: Shell, fresh: boolean): void {
  try {
    slotFiller(shell.chrome, fresh)("waypointPanel", () =>
      createWaypointPanelRenderer(readerOf(shell), shell.page.document),
    );
  } catch (error) {
    shell.hero.waypointPanelError = errorStack(error);
  }
}

export function buildChromeSkillSelect(shell: Shell, fresh: boolean): void {
  try {
    slotFiller(shell.chrome, fresh)("skillSelect", () =>
      createSkillSelectRenderer(readerOf(shell), shell.page.document),
    );
  } catch (error) {
    shell.hero.skillSelectError = errorStack(error);
  }
}
