/** Draws the control panel and the orbs' numbers, and takes the presses on its buttons and orbs. */

import { hitLevelButton, hitMenuButton, hitMiniButton, hitRunButton } from "../../hud/control-hits.ts";
import { type ByMiniIcon, HUD_LAYOUT, MINI_ICONS } from "../../hud/control-layout.ts";
import type { HudDrawState } from "../../hud/control-panel.ts";
import { drawOrbReadouts, orbAt } from "../../hud/orb-readout.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { hoverFont } from "../display/label-fonts.ts";
import { sceneChrome } from "../display/scene-chrome.ts";
import { langIdx, snapOr } from "../display/snap-or.ts";
import { toggleRunLock } from "../game/held-functions.ts";
import { readRunToggle } from "../game/hero-reads.ts";
import { toggleGameMenu } from "../panels/game-menu.ts";
import { coveredSides } from "../panels/side-panels.ts";
import { toggleCharacter, toggleInventory, toggleMessage, toggleQuest, toggleSkills } from "../panels/toggles.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { armButton, pressedToken } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { type ControlAt, isByFinger, isPrimary, type PointerInput, type Press } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { toggleAutomap } from "./automap.ts";
import { isOnBelt } from "./hud-cover.ts";
import { heroAdvancement, heroStamina, readHudOrbs } from "./hud-reads.ts";
import { barStrips } from "./wide-frame.ts";

/** The side of the panel that pushes the icon row away; null while the row is hidden. */
export function iconRowSide(shell: Shell): "left" | "right" | "none" | null {
  const { panels, hud, input } = shell;
  // The Help screen points at the row.
  if (panels.helpVisible) return "none";
  if (!hud.hudIconRow) return null;
  // The row doesn't move for fingers: a thumb that taps the same spot again means the same icon.
  if (input.byFinger) return "none";
  const [left, right] = coveredSides(shell);
  if (left) return right ? null : "left";
  return right ? "right" : "none";
}

const HELD_BUTTONS: Readonly<Record<string, "run" | "menu">> = { "hud:run": "run", "hud:menu": "menu" };

/** Which of the panel's buttons is held. An add-point button counts only while the pointer is on it. */
function hudHeld(shell: Shell): HudDrawState {
  const { pointer } = shell.input;
  const token = pressedToken(shell);
  const level = hitLevelButton(shell.hud.controlPanelEvidence, pointer.x, pointer.y);
  return {
    miniPressed: Number(pressedToken(shell, "mini-panel") ?? -1),
    levelPressed: token === `level:${level}` ? level : -1,
    hudPressed: HELD_BUTTONS[token ?? ""] ?? null,
    hudPointer: pointer,
  };
}

/** Null when the frame has no control panel. */
export function planControlPanel(shell: Shell, { w, h, snapshot }: Pick<GameFrame, "w" | "h" | "snapshot">) {
  const { hud, chrome } = shell;
  if (!chrome.controlPanel || !sceneChrome(shell).hud) return null;
  const side = iconRowSide(shell);
  return chrome.controlPanel.plan(w, h, snapshot, heroAdvancement(shell), {
    ...hudHeld(shell),
    iconRow: side !== null,
    offsetX: HUD_LAYOUT.miniPanelShift[side ?? "none"],
    arrowOpen: hud.hudIconRow,
    runToggle: snapOr(shell, "runToggle", () => readRunToggle(shell)),
    stamina: heroStamina(shell),
    orbs: snapOr(shell, "hudOrbs", () => readHudOrbs(shell)),
  });
}

export function drawControlPanel(shell: Shell, frame: GameFrame): void {
  const { hud, chrome, display } = shell;
  if (frame.ownsWorld) {
    hud.controlPanelEvidence = display.renderWire?.evidence?.controlPanel ?? null;
    return;
  }
  const plan = planControlPanel(shell, frame);
  const drawn = plan && chrome.controlPanel?.draw(frame.ctx, plan, barStrips(shell, frame.w, frame.h));
  hud.controlPanelEvidence = drawn ?? null;
}

export function drawOrbLayer(shell: Shell, frame: GameFrame): void {
  const { hud } = shell;
  const font = frame.live && hoverFont(shell);
  const line = (index: number) => langIdx(shell, index);
  const options = font && { font, pointer: hoverPoint(shell), pins: hud.orbPins, line };
  hud.orbReadoutEvidence = options ? drawOrbReadouts(frame, frame.snapshot, options) : [];
}

interface MomentaryButton {
  readonly token: string;
  isOver(shell: Shell, x: number, y: number): boolean;
  act(shell: Shell, release: PointerInput): unknown;
}

const levelButton = (index: number, act: (shell: Shell) => unknown): MomentaryButton => ({
  token: `level:${index}`,
  isOver: ({ hud }, x, y) => hitLevelButton(hud.controlPanelEvidence, x, y) === index,
  act,
});

function toggleIconRow({ hud }: Shell): void {
  hud.hudIconRow = !hud.hudIconRow;
}

function releaseRunButton(shell: Shell, { x, y }: PointerInput): void {
  const before = readRunToggle(shell);
  toggleRunLock(shell);
  shell.game.lastRunToggle = { x, y, before, after: readRunToggle(shell) };
}

const MOMENTARY_BUTTONS: readonly MomentaryButton[] = [
  { token: "hud:menu", isOver: ({ hud }, x, y) => hitMenuButton(hud.controlPanelEvidence, x, y), act: toggleIconRow },
  levelButton(0, toggleCharacter),
  levelButton(1, toggleSkills),
  { token: "hud:run", isOver: ({ hud }, x, y) => hitRunButton(hud.controlPanelEvidence, x, y), act: releaseRunButton },
];

const buttonAt = (shell: Shell, x: number, y: number) => MOMENTARY_BUTTONS.find(({ isOver }) => isOver(shell, x, y));

export const hudButtonAt: ControlAt = (shell, x, y) => buttonAt(shell, x, y)?.token ?? null;

export function pressHudButton(shell: Shell, press: Press): boolean {
  const button = isPrimary(press) && buttonAt(shell, press.x, press.y);
  if (!button) return false;
  return armButton(shell, press, "momentary", {
    token: button.token,
    isOver: (x, y) => button.isOver(shell, x, y),
    act: (release) => button.act(shell, release),
  });
}

const ICON_ACTIONS: ByMiniIcon<(shell: Shell) => unknown> = {
  character: toggleCharacter,
  inventory: toggleInventory,
  skills: toggleSkills,
  automap: toggleAutomap,
  messageLog: toggleMessage,
  quest: toggleQuest,
  gameMenu: toggleGameMenu,
};

/** Returns -1 where there is no icon, or the open belt lies over it. */
const iconAt = (shell: Shell, x: number, y: number): number =>
  isOnBelt(shell, x, y) ? -1 : hitMiniButton(shell.hud.controlPanelEvidence, x, y);

export const miniPanelIconAt: ControlAt = (shell, x, y) => {
  const icon = iconAt(shell, x, y);
  return icon < 0 ? null : icon;
};

/**
 * A mouse uses the icon under its release, a finger the one that it pressed, as it may have slipped. With an item on
 * the cursor, only a finger can use the row: it has no other way to open the inventory.
 */
export function pressMiniPanel(shell: Shell, press: Press): boolean {
  const byFinger = isByFinger(press);
  const usableAt = (x: number, y: number) =>
    byFinger || clientView(shell).cursorItem() === 0 ? iconAt(shell, x, y) : -1;
  const icon = usableAt(press.x, press.y);
  if (!isPrimary(press) || icon < 0) return false;
  return armButton(shell, press, "mini-panel", {
    token: `${icon}`,
    isOver: (x, y) => usableAt(x, y) >= 0,
    act({ x, y }) {
      const name = MINI_ICONS[byFinger ? icon : usableAt(x, y)];
      if (name) ICON_ACTIONS[name](shell);
    },
  });
}

export const orbUnder = ({ page: { canvas } }: Shell, x: number, y: number) => orbAt(canvas.width, canvas.height, x, y);

export function pressOrb(shell: Shell, press: Press): boolean {
  const orb = isPrimary(press) && orbUnder(shell, press.x, press.y);
  if (!orb) return false;
  shell.hud.orbPins[orb] = !shell.hud.orbPins[orb];
  shell.links.redraw();
  return true;
}
