/** The two skill buttons in a game: their popups, choosing a skill, and the skill hotkeys. */
import { readSessionHotkeys } from "../../engine/session/read-skills.ts";
import type { RealmInput } from "../../joined/actions/realm-input.ts";
import { errorStack } from "../../lib/errors.ts";
import type { Xy } from "../../lib/scene.ts";
import { type Side, skillSelectAt, skillSelectTargets } from "../../panels/skills/skill-select-layout.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { sceneChrome } from "../display/scene-chrome.ts";
import { snapOr } from "../display/snap-or.ts";
import { topDialog } from "../panels/dialogs.ts";
import { isTouchOver } from "../picking/last-touch.ts";
import { clientView } from "../state/client-view.ts";
import { type ControlAt, isPrimary, type Press } from "../state/owners.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";
import { plateLookups } from "./panel-kit.ts";
import { fromSession, readClassSkills, readSelectedSkills, readSkillChoices } from "./readers.ts";

const liveButtons = (shell: Shell) => (clientView(shell).live ? shell.chrome.skillSelect : null);

/** Returns 1 when the request went out. The hand changes when the game confirms it. */
export const selectSkill = (shell: Shell, id: number, side: Side): number =>
  clientView(shell).commands.selectSkill(id, side === "left");

/** As the last frame showed them. */
const shownChoices = (shell: Shell) => snapOr(shell, "skillChoices", () => readSkillChoices(shell));

function hitAt(shell: Shell, { x, y }: Xy) {
  const buttons = liveButtons(shell);
  return buttons && skillSelectAt([x, y], ...canvasSize(shell), buttons.open, buttons.open ? shownChoices(shell) : []);
}

/** What the pointer is on. */
const hovered = (shell: Shell) => (topDialog(shell) || isTouchOver(shell) ? null : hitAt(shell, shell.input.pointer));

/** The icons of the open popup lie over the panels and the world. */
export const isOnSkillIcon = (shell: Shell, at: Xy): boolean => hitAt(shell, at)?.skill !== undefined;

export function toggleSkillPopup(shell: Shell, side: Side): void {
  const buttons = liveButtons(shell);
  if (buttons) buttons.open = buttons.open === side ? null : side;
}

/** Returns whether it was open. */
export function closeSkillPopup(shell: Shell): boolean {
  const buttons = liveButtons(shell);
  if (!buttons?.open) return false;
  buttons.open = null;
  return true;
}

export function drawSkillButtons(shell: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  const { chrome, hero } = shell;
  hero.skillSelectEvidence = null;
  if (!chrome.skillSelect || !sceneChrome(shell).skillSelect) return;
  try {
    hero.skillSelectEvidence = chrome.skillSelect.draw(ctx, w, h, {
      ...plateLookups(shell),
      act: snapshot.act,
      choices: shownChoices(shell),
      selected: snapOr(shell, "selectedSkills", () => readSelectedSkills(shell)),
      hotkeys: snapOr(shell, "hotkeys", () => fromSession(shell, readSessionHotkeys) ?? []),
      hovered: hovered(shell),
      record: (id) => readClassSkills(shell)?.find((skill) => skill.id === id) ?? null,
    });
  } catch (error) {
    hero.skillSelectError = errorStack(error);
  }
}

export const skillButtonAt: ControlAt = (shell, x, y) => {
  const hit = hitAt(shell, { x, y });
  return hit && (hit.button ?? `${hit.side} skill ${hit.skill.id}`);
};

/** An icon has every press. One beside the icons and buttons leaves the popup open. */
export function pressSkillButtons(shell: Shell, press: Press): boolean {
  const hit = hitAt(shell, press);
  if (!hit || !isPrimary(press)) return hit?.skill !== undefined;
  if (hit.skill) selectSkill(shell, hit.skill.id, hit.side);
  toggleSkillPopup(shell, hit.skill ? hit.side : hit.button);
  return true;
}

/** Over an icon of the open popup the key is bound to that skill; anywhere else it selects the skill that it has. */
export function useSkillKey(shell: Shell, sender: RealmInput, slot: number): void {
  const protocol = protocolOf(shell);
  if (!protocol) return;
  const icon = hovered(shell);
  if (!icon?.skill) {
    sender.hotkey(protocol.q9gsHotkeySelect(slot));
    return;
  }
  const left = icon.side === "left";
  if (sender.assignHotkey(slot, icon.skill.id, left, undefined, protocol.q9gsHotkeys())) {
    protocol.q9gsSetHotkey(slot, icon.skill.id, left);
  }
}

export function skillButtonTargets(shell: Shell, w: number, h: number) {
  const buttons = liveButtons(shell);
  return buttons ? { skillSelect: skillSelectTargets(w, h, buttons.open, shownChoices(shell)) } : {};
}
