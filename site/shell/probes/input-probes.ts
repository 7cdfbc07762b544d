/** Where the controls of the current screen are, which keys are held, and who took the latest presses. */

import { RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { controlCodeForAction } from "../../panels/controls/control-bindings.ts";
import type { ControlFunction } from "../../panels/controls/control-slots.ts";
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import { releaseConfiguredHold } from "../game/held-functions.ts";
import { characterTargets } from "../hero/character-screen.ts";
import { hirelingTargets } from "../hero/hireling-screen.ts";
import { questTargets } from "../hero/quest-log.ts";
import { skillButtonTargets } from "../hero/skill-buttons.ts";
import { skillTreeTargets } from "../hero/skill-tree.ts";
import { waypointTargets } from "../hero/waypoint-menu.ts";
import { beltTargets } from "../hud/belt.ts";
import { helpTargets } from "../hud/help-screen.ts";
import { messageLogTargets } from "../hud/messages.ts";
import { pressFunction } from "../input/keyboard.ts";
import { isSeen } from "../input/seen.ts";
import { type DialogName, topDialog } from "../panels/dialogs.ts";
import { isShown, type SidePanelName } from "../panels/side-panels.ts";
import type { ClickRecord } from "../state/click-record.ts";
import { SCREEN } from "../state/screens.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { isHeld } from "../state/slices/input-state.ts";
import { shownControls, shownGameMenu } from "../state/slices/menus-state.ts";
import { itemTargets } from "./item-probes.ts";
import { npcTargets } from "./npc-probes.ts";
import { socialTargets } from "./social-probes.ts";
import type { UiTargets } from "./ui-targets.ts";

/** Returns the canvas points of controls, by group. */
type TargetSource = (shell: Shell, width: number, height: number) => object;

/** The key panel lies over the menu. */
function menuTargets(shell: Shell, width: number, height: number): object {
  const controls = shownControls(shell);
  if (controls) return { gameMenu: controls.targets(width, height) };
  const menu = shownGameMenu(shell);
  return menu ? { gameMenu: menu.targets(width, height), sliders: menu.sliders(width, height) } : {};
}

const beltWithInventory: TargetSource = (shell) => (isShown(shell, "inventory") ? { belt: beltTargets(shell) } : {});

/** Some sources report the controls of several panels. */
const CONTROL_TARGETS: Readonly<Record<SidePanelName | DialogName | "skillButtons" | "belt", TargetSource>> = {
  controls: menuTargets,
  gameMenu: menuTargets,
  help: helpTargets,
  objectSpeech: npcTargets,
  goldDialog: itemTargets,
  tradeRequest: socialTargets,
  conversation: npcTargets,

  messageLog: messageLogTargets,
  hire: npcTargets,
  character: characterTargets,
  hireling: hirelingTargets,
  quest: questTargets,
  party: socialTargets,
  waypoint: waypointTargets,
  shop: npcTargets,
  cube: itemTargets,
  stash: itemTargets,
  trade: socialTargets,
  skills: skillTreeTargets,
  inventory: itemTargets,

  skillButtons: skillButtonTargets,
  belt: beltWithInventory,
};
const GAME_SOURCES: ReadonlySet<TargetSource> = new Set(Object.values(CONTROL_TARGETS));

const frontEndTargets: TargetSource = (shell, width, height) =>
  currentFrontEnd(shell)?.targets?.(shell, width, height) ?? {};

const LATEST = 40;

export const inputProbes = (shell: Shell) => ({
  read: {
    screen: () => shell.screen,
    /** In canvas pixels. */
    pointer: () => shell.input.pointer,
    frontendPointerEvidence: () => ({ armed: shell.input.gestures.armed }),
    heldControlEvidence: () => ({
      run: isHeld(shell, "Run"),
      standStill: isHeld(shell, "Stand Still"),
      showItems: isHeld(shell, "Show Items"),
      runLock: shell.input.runWalkLock,
      standStillSuppressedMoves: shell.input.standStillSuppressedMoves,
      shownItems: structuredClone(shell.input.shownItems),
    }),
  },
  input: shell.input.commands,
  isSeen: () => isSeen(shell),
  uiTargets(): UiTargets {
    const dialog = topDialog(shell);
    const shown = { screen: shell.screen, ...(dialog && { dialog }) };
    const sources = shell.screen === SCREEN.GAME ? [...GAME_SOURCES] : [frontEndTargets];
    return Object.assign(shown, ...sources.map((from) => from(shell, ...canvasSize(shell))));
  },
  /** For scripts. */
  controlCodeFor: (action: string) => controlCodeForAction(shell.input.controlBindings, action),
  pressFunction: (name: ControlFunction) => pressFunction(shell, name),
  releaseFunction: (name: ControlFunction) => void releaseConfiguredHold(shell, name),
  setWalkPlannerContext(context?: object | null) {
    shell.input.walkPlannerContext = structuredClone(context ?? null);
  },
  clickDispatchEvidence() {
    const { clicks } = shell.input;
    return {
      clicks: clicks.length,
      by: tally(clicks, ({ spent }) => spent ?? "unanswered"),
      world: tally(clicks, worldOutcome),
      refusedBy: tally(clicks, ({ reason }) => reason),
      heroModes: tally(clicks, ({ hero }) => String(hero.mode)),
      last: structuredClone(clicks.slice(-LATEST)),
    };
  },
});

/** Counts the records by a key; one without a key isn't counted. */
function tally(clicks: readonly ClickRecord[], keyOf: (record: ClickRecord) => string | null): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const key of clicks.map(keyOf)) {
    if (key !== null) counts[key] = (counts[key] ?? 0) + 1;
  }
  return counts;
}

/** The button and the result of a press on the world, without the coordinates in that result. */
function worldOutcome({ spent, button, result }: ClickRecord): string | null {
  if (spent !== "world") return null;
  return `${button === RIGHT_BUTTON ? "R" : "L"} ${(result ?? "unanswered").replace(/ ?\([\d,-]+\)/g, "")}`;
}
