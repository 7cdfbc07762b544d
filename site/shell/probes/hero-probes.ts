/** The hero's records, and what his panels drew. */

import { readSkillStrings } from "../../engine/session/read-skills.ts";
import { SKILL_HOTKEYS } from "../../engine/skill-hotkeys.ts";
import { isTownLevel } from "../../engine/towns.ts";
import { objectsTableRow } from "../../hud/object-hover-label.ts";
import { CHARACTER_RECT } from "../../panels/character/character-panel.ts";
import { SKILL_TREE_RECT } from "../../panels/skills/skill-tree-layout.ts";
import { WAYGATE_ART } from "../../panels/waypoints/waypoint-panel.ts";
import { statButtonUnder } from "../hero/character-screen.ts";
import { hirelingRoster } from "../hero/hireling-screen.ts";
import { readAdvancement, readClassSkills, readSelectedSkills, readSkillChoices } from "../hero/readers.ts";
import { skillTreeUnder } from "../hero/skill-tree.ts";
import { takeWaypoint, waypointTargets } from "../hero/waypoint-menu.ts";
import { isOpen } from "../panels/side-panels.ts";
import { clientView } from "../state/client-view.ts";
import { canvasSize, engineOf, gameText, type Shell } from "../state/shell.ts";
import type { ObjectDraw } from "../state/slices/frame-state.ts";
import { waypointGroups } from "./touch-probes.ts";

const WAYPOINT_SUBCLASS = 0x40;

/** Returns nothing for an object that is no waypoint. */
function waypointPadAnchor(shell: Shell, { object: { id, classId }, body, x, y }: ObjectDraw) {
  const row = objectsTableRow(engineOf(shell), classId);
  if (!row || (row.subclass & WAYPOINT_SUBCLASS) === 0) return [];
  return { id, classId, x, y, drawOffsetX: row.drawOffsetX, drawOffsetY: row.drawOffsetY, layers: body.layers };
}

/** What a controller's skill buttons choose from. */
function padSkills(shell: Shell) {
  const view = clientView(shell);
  return {
    name: shell.game.hero.name,
    choices: readSkillChoices(shell),
    hotkeys: Array.from({ length: SKILL_HOTKEYS }, (_, slot) => ({
      skill: view.hotkeySkill(slot),
      left: Boolean(view.hotkeyHand(slot)),
    })),
    inTown: isTownLevel(shell.game.snapshot.level),
    skillName(id: number): string {
      try {
        const index = readSkillStrings(engineOf(shell), id)?.name;
        return index ? gameText(shell, index) : "";
      } catch {
        return "";
      }
    },
  };
}

export function heroProbes(shell: Shell) {
  const { chrome, hero, panels } = shell;
  return {
    read: {
      advancement: () => readAdvancement(shell),
      classSkills: () => readClassSkills(shell),
      selectedSkills: () => ({ ...readSelectedSkills(shell) }),
      padSkills: () => padSkills(shell),
      selectedSkill: () => Math.max(0, readSelectedSkills(shell).right),
      hirelingRoster: () => structuredClone(hirelingRoster(shell)),
      hirelingPanelEvidence: () => structuredClone(hero.hirelingPanelEvidence),
      characterPanelRect: () => chrome.characterPanel && { ...CHARACTER_RECT },
      characterPanelEvidence: () => structuredClone(hero.characterPanelEvidence),
      skillPanelRect: () => chrome.skillPanel && { ...SKILL_TREE_RECT },
      skillPanelEvidence: () =>
        hero.skillPanelEvidence && { ...hero.skillPanelEvidence, plate: hero.skillPlateEvidence },
      skillSelectOpen: () => chrome.skillSelect?.open ?? null,
      skillSelectEvidence: () => ({ ...structuredClone(hero.skillSelectEvidence), error: hero.skillSelectError }),
      questEvidence: () => structuredClone(hero.questEvidence),
      waypointEvidence: () => ({
        open: isOpen(shell, "waypoint"),
        waypointId: isOpen(shell, "waypoint") ? panels.waypoint.id : 0,
        shownAct: isOpen(shell, "waypoint") ? panels.waypoint.act : 0,
        error: hero.waypointPanelError,
        drawn: structuredClone(hero.waypointEvidence),
        art: chrome.waypointPanel && WAYGATE_ART,
        lastTravel: hero.lastTravel,
      }),
      waypointPadEvidence: () => shell.frame.objectDrawEvidence.flatMap((drawn) => waypointPadAnchor(shell, drawn)),
      questDescrOn: () => hero.questLog.descrOn,
    },
    write: {
      questDescrOn(on: boolean) {
        hero.questLog.descrOn = on;
      },
    },
    characterPanelHitTest: (x: number, y: number) => statButtonUnder(shell, x, y),
    skillPanelHitTest: (x: number, y: number) => skillTreeUnder(shell, x, y),
    waypointTargets() {
      const { waypoint } = waypointTargets(shell, ...canvasSize(shell));
      if (!waypoint) return null;
      const { tabs, close } = waypointGroups(waypoint);
      return { tabs, close };
    },
    takeWaypoint: (levelId: number) => takeWaypoint(shell, levelId),
  };
}
