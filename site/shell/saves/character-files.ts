/** The two ways in which character files reach character selection: a drop on the page, and the file picker. */
import { chooseFiles } from "../../lib/choose-files.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { importDroppedFiles } from "./saved-characters.ts";

export function listenToDroppedFiles(shell: Shell): void {
  window.addEventListener("dragover", (event) => {
    if (shell.screen === SCREEN.SELECT && event.dataTransfer?.types.includes("Files")) event.preventDefault();
  });
  window.addEventListener("drop", (event) => {
    if (shell.screen !== SCREEN.SELECT) return;
    event.preventDefault();
    void importDroppedFiles(shell, event.dataTransfer?.files ?? []);
  });
}

export async function pickCharacterFile(shell: Shell): Promise<void> {
  const files = await chooseFiles({ accept: ".q9s,.q9x,.sss" });
  if (files) await importDroppedFiles(shell, files);
}
