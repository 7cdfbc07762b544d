/** The menus that pause a game, and the NPC Speech option. */
import { createNpcSpeechSetting } from "../../../npc/npc-speech-setting.ts";
import type { ConfigureControls } from "../../../panels/controls/configure-controls.ts";
import type { GameMenu } from "../../../panels/menu/game-menu.ts";
import { type Lazy, lazy } from "../lazy.ts";
import type { Page } from "../page.ts";
import { SCREEN } from "../screens.ts";
import type { Shell } from "../shell.ts";

export const createMenusState = ({ storage }: Page) => ({
  gameMenu: lazy<GameMenu>(),
  /** Lies over the game menu, which stays open beneath it. */
  configureControls: lazy<ConfigureControls>(),
  npcSpeechSetting: createNpcSpeechSetting({ storage }),
});

export type MenusState = ReturnType<typeof createMenusState>;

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
