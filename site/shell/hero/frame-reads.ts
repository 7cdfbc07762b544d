/** What the hero's panels read ahead from the engine's session. */
import { readSessionHotkeys, readSkillStrings } from "../../engine/session/read-skills.ts";
import { isOpen } from "../panels/side-panels.ts";
import { clientView } from "../state/client-view.ts";
import { type LookupKey, readAhead, type SeenKeys } from "../state/frame-lookups.ts";
import type { FrameSnapshot } from "../state/frame-snapshot.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { readHirelingRoster } from "./hireling-screen.ts";
import { readClassSkills, readQuestWords, readSelectedSkills, readSkillChoices, readSkillDesc } from "./readers.ts";
import { readWaypointTable } from "./waypoint-menu.ts";

export function readOpenHeroPanels(shell: Shell): FrameSnapshot {
  return {
    ...(isOpen(shell, "skills") && { classSkills: readClassSkills(shell) }),
    ...(isOpen(shell, "hireling") && { hirelingRoster: readHirelingRoster(shell) }),
    ...(isOpen(shell, "waypoint") && { waypointTable: readWaypointTable(shell) }),
    ...(isOpen(shell, "quest") && { questWords: readQuestWords(shell) }),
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
