/** The two ways in which character files reach character selection: a drop on the page, and the file picker. */
import { chooseFiles } from "../../lib/choose-files.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { importDroppedFiles } from "./saved-characters.ts";

const hasFiles = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes("Files") === true;

/** On other screens a dropped file does nothing: the browser would open it, Firefox in place of the game. */
export function listenToDroppedFiles(shell: Shell): void {
  window.addEventListener("dragover", (event) => {
    if (hasFiles(event)) event.preventDefault();
  });
  window.addEventListener("drop", (event) => {
    if (!hasFiles(event)) return;
    event.preventDefault();
    if (shell.screen === SCREEN.SELECT) void importDroppedFiles(shell, event.dataTransfer?.files ?? []);
  });
}

export async function pickCharacterFile(shell: Shell): Promise<void> {
  const files = await chooseFiles({ accept: ".q9s,.q9x,.sss" });
  if (files) await importDroppedFiles(shell, files);
}
