/** What the hero's panels read ahead from the engine's session. A joined scene has most of these from its packets. */
import { readSessionHotkeys, readSkillStrings } from "../../engine/session/read-skills.ts";
import { clientView } from "../state/client-view.ts";
import { type LookupKey, readAhead, type SeenKeys } from "../state/frame-lookups.ts";
import type { FrameSnapshot } from "../state/frame-snapshot.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { readHirelingRoster } from "./hireling-screen.ts";
import { readClassSkills, readQuestWords, readSelectedSkills, readSkillChoices, readSkillDesc } from "./readers.ts";
import { readWaypointTable } from "./waypoint-menu.ts";

export function readOpenHeroPanels(shell: Shell): FrameSnapshot {
  const { panels } = shell;
  return {
    ...(panels.skillsVisible && { classSkills: readClassSkills(shell) }),
    ...(panels.hirelingVisible && { hirelingRoster: readHirelingRoster(shell) }),
    ...(panels.waypointMenu && { waypointTable: readWaypointTable(shell) }),
    ...(panels.questVisible && { questWords: readQuestWords(shell) }),
  };
}

export function readSkillButtons(shell: Shell): FrameSnapshot | undefined {
  if (!shell.chrome.skillSelect) return;
  return {
    skillChoices: readSkillChoices(shell),
    selectedSkills: readSelectedSkills(shell),
    hotkeys: readSessionHotkeys(engineOf(shell)),
  };
}

/** Splits a key of the form "id:level". */
const idAndLevel = (key: LookupKey) => String(key).split(":").map(Number) as [id: number, level: number];

export const readSkillPlatesAhead = (shell: Shell, seen: SeenKeys): FrameSnapshot => ({
  skillDesc: readAhead(seen.skillDesc, (key) => readSkillDesc(shell, ...idAndLevel(key))),
  skillMana: readAhead(seen.skillMana, (key) => clientView(shell).skillMana(...idAndLevel(key))),
  skillStrings: readAhead(seen.skillStrings, (id) => readSkillStrings(engineOf(shell), Number(id))),
});
