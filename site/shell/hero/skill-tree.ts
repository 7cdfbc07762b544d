/** The skill tree in a game: its tabs, its hover plate, its close button, and spending skill points. */

import { panelCloseAt, panelCloseLayout } from "../../panel-basics/close-buttons.ts";
import { canvasCentre } from "../../panel-basics/hud-origin.ts";
import { SKILL_TABS, type SkillTreeHit, skillAt, skillCell } from "../../panels/skills/skill-tree-layout.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { snapOr } from "../display/snap-or.ts";
import { dismissPanel, isPainted, isShown } from "../panels/side-panels.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { isPressed, pressedToken } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { type ControlAt, isPrimary, type Press } from "../state/owners.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { gameStrings, notePointSpent, plateLookups, pressButton } from "./panel-kit.ts";
import { readAdvancement, readClassSkills } from "./readers.ts";
import { selectSkill } from "./skill-buttons.ts";

const CLOSE_TOKEN = "panel-close:skills";
const skillToken = (id: number) => `skill-tree:${id}`;

const openTree = (shell: Shell) =>
  isShown(shell, "skills") && clientView(shell).live ? shell.chrome.skillPanel : null;
const frameSkills = (shell: Shell) => snapOr(shell, "classSkills", () => readClassSkills(shell)) ?? [];

export function skillTreeUnder(shell: Shell, x: number, y: number): SkillTreeHit | null {
  const tree = openTree(shell);
  return tree && skillAt(x, y, ...canvasSize(shell), tree.shownSkills(readClassSkills(shell) ?? []));
}

export function drawSkillTree(shell: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  const tree = openTree(shell);
  shell.hero.skillPanelEvidence = null;
  if (!tree || !isPainted(shell, "skills")) return;
  const skills = frameSkills(shell);
  const token = pressedToken(shell);
  shell.hero.skillPanelEvidence = tree.draw(ctx, w, h, {
    ...gameStrings(shell),
    playerClass: snapshot.playerClass,
    act: snapshot.act,
    skillPoints: snapOr(shell, "advancement", () => readAdvancement(shell))?.skillPoints ?? 0,
    skills,
    closePressed: token === CLOSE_TOKEN,
    pressedSkill: skills.find(({ id }) => skillToken(id) === token)?.id ?? null,
  });
}

export function drawSkillTreePlate(shell: Shell, frame: GameFrame): void {
  const tree = shell.hero.skillPanelEvidence && shell.chrome.skillPanel;
  const { x, y } = hoverPoint(shell);
  const skill = tree && skillAt(x, y, ...canvasSize(shell), tree.shownSkills(frameSkills(shell)))?.skill;
  shell.hero.skillPlateEvidence =
    tree && skill ? tree.drawPlate(frame, frame.snapshot.act, skill, plateLookups(shell)) : null;
}

/** What the place of the close button depends on. */
const shownPage = ({ game }: Shell, { tab }: { readonly tab: number }) => ({
  playerClass: game.snapshot.playerClass,
  tab,
});

function isOverClose(shell: Shell, x: number, y: number): boolean {
  const tree = openTree(shell);
  return tree !== null && panelCloseAt(x, y, ...canvasSize(shell), { skills: shownPage(shell, tree) }) !== null;
}

export const skillTreeCloseAt: ControlAt = (shell, x, y) => (isOverClose(shell, x, y) ? "close" : null);

export const skillTreeControlAt: ControlAt = (shell, x, y) => {
  const hit = skillTreeUnder(shell, x, y);
  return skillTreeCloseAt(shell, x, y) ?? (hit && (hit.skill ? hit.skill.id : `tab ${hit.tab}`));
};

export const pressSkillTreeClose = (shell: Shell, press: Press): boolean =>
  !isPressed(shell, "momentary") &&
  pressButton(shell, press, "momentary", {
    token: CLOSE_TOKEN,
    isOver: (x, y) => isOverClose(shell, x, y),
    act: () => void dismissPanel(shell, "skills"),
  });

/** A press on a skill puts it in the right hand at once; the release spends the point. */
export function pressSkillTree(shell: Shell, press: Press): boolean {
  const tree = openTree(shell);
  const hit = skillTreeUnder(shell, press.x, press.y);
  if (!tree || !hit) return false;
  press.record.spent = hit.skill ? "skillPanel" : "skillPanelTab";
  if (!hit.skill) {
    tree.tab = hit.tab;
  } else if (isPrimary(press)) {
    const { id } = hit.skill;
    selectSkill(shell, id, "right");
    pressButton(shell, press, "momentary", {
      token: skillToken(id),
      isOver: (x, y) => skillTreeUnder(shell, x, y)?.skill?.id === id,
      act: () => spendSkillPoint(shell, id),
    });
  }
  return true;
}

function spendSkillPoint(shell: Shell, id: number): void {
  const points = readAdvancement(shell)?.skillPoints ?? 0;
  const skill = readClassSkills(shell)?.find((skill) => skill.id === id);
  if (points <= 0 || !skill?.canLearn) return;
  clientView(shell).commands.addSkill(id);
  // The server refused to select the skill at the press, as the hero didn't know it yet.
  if (skill.level === 0) selectSkill(shell, id, "right");
  notePointSpent(shell);
}

export function skillTreeTargets(shell: Shell, w: number, h: number) {
  const tree = openTree(shell);
  if (!tree) return {};
  const skills = tree.shownSkills(readClassSkills(shell) ?? []);
  const tabs = SKILL_TABS.map(({ tab, box }) => [`tab${tab}`, canvasCentre(box, w, h)] as const);
  const close = canvasCentre(panelCloseLayout("skills", shownPage(shell, tree)), w, h);
  return {
    skills: Object.fromEntries(skills.map((skill) => [skill.id, canvasCentre(skillCell(skill), w, h)])),
    skillTreeButtons: { ...Object.fromEntries(tabs), close },
  };
}
