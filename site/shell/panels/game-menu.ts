/** The game menu in the page: what its rows do, and its entries in the lists of the update, the frame and the input. */

import { errorMessage } from "../../lib/errors.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import type { ControlFunction } from "../../panels/controls/control-slots.ts";
import { createGameMenu, type GameMenu } from "../../panels/menu/game-menu.ts";
import type { AutomapSettingKey } from "../../panels/menu/menu-rows.ts";
import { fitView } from "../display/display.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { onlyFromCache } from "../files/fetchers.ts";
import { armButton, isPressed } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { ensure } from "../state/lazy.ts";
import {
  type BoundFunction,
  type ControlAt,
  isPrimary,
  type KeyPress,
  type KeyResult,
  type PointerInput,
  type Press,
} from "../state/owners.ts";
import { canvasSize, engineIsReady, readerOf, type Shell } from "../state/shell.ts";
import { shownControls, shownGameMenu } from "../state/slices/menus-state.ts";
import { ensureConfigureControls } from "./configure-controls.ts";

export function ensureGameMenu(shell: Shell): GameMenu | null {
  const { menus, audio, display } = shell;
  if (!engineIsReady(shell)) return null;
  const build = () =>
    createGameMenu({
      read: readerOf(shell),
      documentObject: shell.page.document,
      act: () => shell.game.snapshot.act,
      initialVolume: audio.volume.values,
      initialNpcSpeech: menus.npcSpeechSetting.mode,
      initialResolution: display.resolutionSettings.index,
      onVolume: (key, value) => audio.volume.set(key, value),
      onNpcSpeech(mode) {
        menus.npcSpeechSetting.set(mode);
        // A line that is being spoken starts over on the next frame.
        if (audio.unitSounds.object) shell.npc.voice.sync(audio.unitSounds.object, null);
      },
      onResolution(index) {
        display.resolutionSettings.set(index);
        fitView(shell);
      },
      onChoose: (label) => CHOICES[label]?.(shell),
    });
  return ensure(menus.gameMenu, () => onlyFromCache(shell, build));
}

const CHOICES: Readonly<Record<string, (shell: Shell) => unknown>> = {
  "RETURN TO GAME": ({ menus }) => menus.gameMenu.object?.close(),
  "CONFIGURE CONTROLS": (shell) => ensureConfigureControls(shell)?.openPanel(),
  "SAVE AND EXIT GAME": saveAndExit,
};

async function saveAndExit(shell: Shell): Promise<void> {
  try {
    await clientView(shell).commands.saveAndExit();
  } catch (error) {
    shell.menus.gameMenu.error = errorMessage(error);
  }
}

export function toggleGameMenu(shell: Shell): boolean {
  ensureGameMenu(shell)?.toggle();
  return true;
}

/** Works while the menu is closed too. */
export const automapSettingKey =
  (setting: AutomapSettingKey): BoundFunction =>
  (shell) =>
    void ensureGameMenu(shell)?.toggleAutomapSetting(setting);

/** Returns whether the game is paused; what the player commands meanwhile is dropped. */
export function stepMenus(shell: Shell): boolean {
  const menu = shownGameMenu(shell);
  if (!menu) return false;
  const controls = shownControls(shell);
  controls?.step();
  if (menu.step() || controls) shell.loop.hasMoved = true;
  shell.input.commands.drain();
  return true;
}

/** The key panel takes the menu's place. */
export function drawGameMenu(shell: Shell, { ctx, w, h }: GameFrame): void {
  const menu = shownControls(shell) ? null : shownGameMenu(shell);
  if (!menu) return;
  const began = perfT0();
  menu.draw(ctx, w, h);
  perfT("menu", began);
}

const MENU_KEYS: readonly string[] = ["ArrowUp", "ArrowDown", "Enter"];

/** The functions that still work: the menu's own settings, a picture of it, and the keys whose release must be seen. */
const WORKING_FUNCTIONS: ReadonlySet<ControlFunction> = new Set([
  ...(["Toggle MiniMap", "Center Automap", "Fade Automap", "Party on Automap", "Names on Automap"] as const),
  ...(["Screen Shot", "Run", "Stand Still", "Show Items"] as const),
]);

export function gameMenuKey(shell: Shell, { code, action, repeat }: KeyPress): KeyResult {
  // A chat line that was begun before the menu opened goes on.
  if (shell.messages.chat !== null) return "free";
  const isChoice = MENU_KEYS.includes(code) && !(repeat && action);
  if (isChoice && shownGameMenu(shell)?.key(code)) return "used";
  return action === null || WORKING_FUNCTIONS.has(action) ? "free" : "used";
}

export const backInGameMenu = (shell: Shell): void => shownGameMenu(shell)?.back();

export const gameMenuControlAt: ControlAt = (shell, x, y) =>
  shownGameMenu(shell)?.controlAt(x, y, ...canvasSize(shell)) ?? null;

/** A slider takes its value at the press. */
export function pressGameMenu(shell: Shell, press: Press): boolean {
  const menu = shownGameMenu(shell);
  if (!menu) return false;
  press.record.spent = "gameMenu";
  const control = isPrimary(press) && gameMenuControlAt(shell, press.x, press.y);
  if (!control) return true;
  const point = [press.x, press.y, ...canvasSize(shell)] as const;
  menu.hover(...point);
  if (menu.isSlider(...point)) {
    menu.click(...point);
  } else {
    armButton(shell, press, "momentary", {
      isOver: (x, y) => gameMenuControlAt(shell, x, y) === control,
      act: () => menu.click(...point),
    });
  }
  shell.links.redraw();
  return true;
}

export function hoverGameMenu(shell: Shell, { x, y }: PointerInput): boolean {
  const menu = shownGameMenu(shell);
  // The page beneath the key panel keeps its selection, and a pressed row stays selected.
  if (!shownControls(shell) && !isPressed(shell, "momentary")) menu?.hover(x, y, ...canvasSize(shell));
  return menu !== null;
}
