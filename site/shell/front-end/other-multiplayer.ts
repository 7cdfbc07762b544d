import { createOtherMultiplayerScreen } from "../../front-end/other-multiplayer.ts";
import { clear, ensure } from "../lazy.ts";
import { engineIsReady, gameText, readerOf, type Shell } from "../shell.ts";
import { exitToTitle } from "../title/title-flow.ts";
import { drawSlot, type FrontEndScreen } from "./front-end-screen.ts";

const screenOf = (shell: Shell) => shell.frontEnd.otherMultiplayer.object;

function leave(shell: Shell): void {
  clear(shell.frontEnd.otherMultiplayer);
  exitToTitle(shell);
}

export const otherMultiplayer: FrontEndScreen = {
  drawsHand: true,
  step(shell) {
    if (!engineIsReady(shell)) return;
    const screen = ensure(shell.frontEnd.otherMultiplayer, () =>
      createOtherMultiplayerScreen({
        read: readerOf(shell),
        onExit: () => leave(shell),
        ip: window.location.hostname,
        string: (key) => gameText(shell, key),
        documentObject: shell.page.document,
      }),
    );
    screen?.step();
  },
  draw: (shell, width, height) =>
    drawSlot(shell, shell.frontEnd.otherMultiplayer, "other multiplayer", (screen) =>
      screen.draw(shell.page.context, width, height),
    ),
  control: screenOf,
  hoverControl: screenOf,
  key(shell, { code, repeat }) {
    if (code !== "Escape" || repeat) return false;
    const screen = screenOf(shell);
    if (screen) screen.escape();
    else leave(shell);
    return true;
  },
  targets: (shell, width, height) => ({ otherMultiplayer: screenOf(shell)?.targets(width, height) }),
};
