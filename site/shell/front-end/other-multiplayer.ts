/** The OTHER MULTIPLAYER screen in the page. */
import { createOtherMultiplayerScreen } from "../../front-end/other-multiplayer.ts";
import { clear } from "../state/lazy.ts";
import type { Shell } from "../state/shell.ts";
import { enterCharacterSelect } from "./character-entry.ts";
import { movingScreen, sceneSource } from "./front-end-screen.ts";
import { exitToTitle } from "./title-flow.ts";

function leave(shell: Shell): void {
  clear(shell.frontEnd.otherMultiplayer);
  exitToTitle(shell);
}

/** The screen stays until the saved characters have been read. */
async function hostGame(shell: Shell): Promise<void> {
  if (await enterCharacterSelect(shell)) clear(shell.frontEnd.otherMultiplayer);
}

/** Only scripts see it, which wait for no files. */
export const otherMultiplayer = movingScreen(
  {
    name: "other multiplayer",
    group: "otherMultiplayer",
    slotOf: ({ frontEnd }) => frontEnd.otherMultiplayer,
    build: (shell) =>
      createOtherMultiplayerScreen({
        ...sceneSource(shell),
        ip: window.location.hostname,
        onHost: () => void hostGame(shell),
        onExit: () => leave(shell),
      }),
  },
  leave,
);
