/** Fetches what the screens after the title are built from while it is up, so that they open without a wait. */
import { MAX_CHARACTERS } from "../../engine/values.ts";
import { barePortraitFiles } from "../../front-end/characters/portrait.ts";
import { SELECT_ASSETS } from "../../front-end/characters/select-assets.ts";
import { CREATE_FILES, HERO_FILES } from "../../front-end/creation/classes.ts";
import { LOADING_FILES } from "../../front-end/loading-screen.ts";
import { MENU_FILES } from "../../panels/menu/menu-rows.ts";
import { bringInTurn, tableFiles } from "../files/fetchers.ts";
import type { Shell } from "../state/shell.ts";

/** Whoever has heroes chooses among them; the others make one. */
export async function warmCharacterScreens(shell: Shell): Promise<void> {
  // A read of the store restores the unload journal, which a script may want to see first.
  const characters = shell.page.automated ? [] : await shell.saves.saveStore.list().catch(() => []);
  const select = [...Object.values(SELECT_ASSETS), ...characters.slice(0, MAX_CHARACTERS).flatMap(barePortraitFiles)];
  const create = [...CREATE_FILES, ...HERO_FILES];
  const screens = characters.length > 0 ? [...select, ...create] : [...create, ...select];
  await bringInTurn(shell, [...screens, ...Object.values(LOADING_FILES)]);
  await bringInTurn(shell, [...(await tableFiles(shell)), ...MENU_FILES]);
}
