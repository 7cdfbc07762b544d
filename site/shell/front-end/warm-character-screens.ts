/** Fetches the files of the two character screens while the title is up, so that they open without a wait. */
import { MAX_CHARACTERS } from "../../engine/values.ts";
import { barePortraitFiles } from "../../front-end/characters/portrait.ts";
import { SELECT_ASSETS } from "../../front-end/characters/select-assets.ts";
import { CREATE_FILES } from "../../front-end/creation/classes.ts";
import { whenFetched } from "../files/fetchers.ts";
import type { Shell } from "../state/shell.ts";

export async function warmCharacterScreens(shell: Shell): Promise<void> {
  const fetched = whenFetched(shell);
  const warm = (paths: readonly string[]) => {
    for (const path of paths) void fetched([path]);
  };
  warm(Object.values(SELECT_ASSETS));
  warm(CREATE_FILES);
  // A read of the store restores the unload journal, which a script may want to see first.
  if (shell.page.automated) return;
  const characters = await shell.saves.saveStore.list().catch(() => []);
  warm(characters.slice(0, MAX_CHARACTERS).flatMap(barePortraitFiles));
}
