/**
 * Who has the pointer in a game: a modal dialog, an overlay, a side panel, or else the world. The panels' own modules
 * ask these questions too, so the entries here read the shell's state and import no panel's flows.
 */

import { queueHeldPointerRepeat } from "../../input/held-pointer-repeat.ts";
import { heldPointerWorldAllowed } from "../../input/held-pointer-world.ts";
import { type ModalPointerOwner, modalPointerOwner } from "../../input/modal-pointer-priority.ts";
import { INVENTORY_PANEL_RECT } from "../../items/inventory-layout.ts";
import { inRect, type Rect } from "../../panel-basics/grid-cell.ts";
import { CHARACTER_RECT } from "../../panels/character/character-panel.ts";
import { HIRELING_RECT } from "../../panels/hireling/hireling-panel.ts";
import { QUEST_RECT } from "../../panels/quests/quest-layout.ts";
import { SKILL_TREE_RECT } from "../../panels/skills/skill-tree-layout.ts";
import { openCube, openInventory, openStash, panelPoint } from "../items/layouts.ts";
import { clientView } from "../state/client-view.ts";
import { BUTTON } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { shownControls, shownGameMenu } from "../state/slices/menus-state.ts";

export type PanelName = "character" | "quest" | "skills" | "inventory" | "hireling" | "stash" | "cube";

/** Each panel's art in the 800 × 600 frame, in this order. A panel that is closed or not built has no rectangle. */
const PANEL_RECTS: readonly (readonly [PanelName, (shell: Shell) => Rect | false | null | undefined])[] = [
  ["character", ({ panels, chrome }) => panels.characterVisible && chrome.characterPanel && CHARACTER_RECT],
  ["quest", ({ panels }) => panels.questVisible && QUEST_RECT],
  ["skills", ({ panels, chrome }) => panels.skillsVisible && chrome.skillPanel && SKILL_TREE_RECT],
  ["inventory", (shell) => openInventory(shell) && INVENTORY_PANEL_RECT],
  ["hireling", ({ panels }) => panels.hirelingVisible && HIRELING_RECT],
  ["stash", (shell) => openStash(shell)?.panel],
  ["cube", (shell) => openCube(shell)?.panel],
];

/** While one of these is up, a held button doesn't steer. */
const OVERLAYS: readonly ((shell: Shell) => boolean)[] = [
  (shell) => shownControls(shell) !== null,
  ({ panels }) => panels.helpVisible,
  ({ panels }) => panels.messageVisible,
  ({ panels }) => panels.waypointMenu !== null,
  (shell) => clientView(shell).npcOpen(),
  ({ npc }) => npc.objectSpeech !== null,
];

export function modalOwner(shell: Shell): ModalPointerOwner | null {
  if (shell.screen !== SCREEN.GAME) return null;
  return modalPointerOwner({
    gameMenuOpen: shownGameMenu(shell) !== null,
    stashGoldDialogOpen: shell.items.stashGoldDialog !== null,
  });
}

/** Returns the open panel whose art covers the canvas point. The strips of world beside a panel stay walkable. */
export function openPanelAt(shell: Shell, x: number, y: number): PanelName | null {
  const point = panelPoint(shell, x, y);
  for (const [name, rectOf] of PANEL_RECTS) {
    const rect = rectOf(shell);
    if (rect && inRect(rect, ...point)) return name;
  }
  return null;
}

export const heldPointerCanRetargetWorld = (shell: Shell, x: number, y: number): boolean =>
  heldPointerWorldAllowed({
    screenIsGame: shell.screen === SCREEN.GAME,
    sessionAvailable: clientView(shell).commands.available(),
    modalOwner: modalOwner(shell),
    panelOwner: openPanelAt(shell, x, y),
    overlayOwnsPointer: OVERLAYS.some((isUp) => isUp(shell)),
  });

/** After the game has advanced, a held button aims again at whatever now lies under the pointer. */
export function queueHeldRepeats(shell: Shell, advanced: number): void {
  const { commands, pointer, worldPointerHeld, worldRightPointerHeld } = shell.input;
  const canAim = (x: number, y: number) => heldPointerCanRetargetWorld(shell, x, y);
  queueHeldPointerRepeat(commands, worldPointerHeld, advanced, pointer.x, pointer.y, canAim, BUTTON.primary);
  queueHeldPointerRepeat(commands, worldRightPointerHeld, advanced, pointer.x, pointer.y, canAim, BUTTON.secondary);
}
