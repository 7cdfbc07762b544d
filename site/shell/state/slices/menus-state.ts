/** The menus that pause a game, and the NPC Speech option. */
import { createNpcSpeechSetting, type NpcSpeechSetting } from "../../../npc/npc-speech-setting.ts";
import type { ConfigureControls } from "../../../panels/controls/configure-controls.ts";
import type { GameMenu } from "../../../panels/menu/game-menu.ts";
import { type Lazy, lazy } from "../lazy.ts";
import type { Page } from "../page.ts";
import { SCREEN } from "../screens.ts";
import type { Shell } from "../shell.ts";

export interface MenusState {
  readonly gameMenu: Lazy<GameMenu>;
  /** Lies over the game menu, which stays open beneath it. */
  readonly configureControls: Lazy<ConfigureControls>;
  readonly npcSpeechSetting: NpcSpeechSetting;
}

export const createMenusState = ({ storage }: Page): MenusState => ({
  gameMenu: lazy(),
  configureControls: lazy(),
  npcSpeechSetting: createNpcSpeechSetting({ storage }),
});

const whileShown = <T extends { readonly open: boolean }>({ screen }: Shell, { object }: Lazy<T>): T | null =>
  screen === SCREEN.GAME && object?.open ? object : null;

/** The game menu while it is open over a game, else null. */
export const shownGameMenu = (shell: Shell): GameMenu | null => whileShown(shell, shell.menus.gameMenu);

export const shownControls = (shell: Shell): ConfigureControls | null =>
  whileShown(shell, shell.menus.configureControls);

export function closeMenus({ menus }: Shell): void {
  menus.gameMenu.object?.close();
  menus.configureControls.object?.close();
}
