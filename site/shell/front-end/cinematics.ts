import { createCinematicsScreen } from "../../front-end/cinematics-screen.ts";
import { whenFilmFetched } from "../files.ts";
import { clear, ensure } from "../lazy.ts";
import { engineIsReady, gameText, readerOf, type Shell } from "../shell.ts";
import { exitToTitle } from "../title/title-flow.ts";
import { drawSlot, type FrontEndScreen } from "./front-end-screen.ts";

const screenOf = (shell: Shell) => shell.frontEnd.cinematics.object;

/** Leaves for the menu; the next visit builds the screen afresh, also after a failure. */
function leave(shell: Shell): void {
  clear(shell.frontEnd.cinematics);
  exitToTitle(shell);
}

export const cinematics: FrontEndScreen = {
  drawsHand: true,
  step(shell) {
    if (!engineIsReady(shell)) return;
    const screen = ensure(shell.frontEnd.cinematics, () =>
      createCinematicsScreen({
        read: readerOf(shell),
        fetched: whenFilmFetched(shell),
        onExit: () => leave(shell),
        string: (key) => gameText(shell, key),
        documentObject: shell.page.document,
      }),
    );
    screen?.step();
  },
  draw: (shell, width, height) =>
    drawSlot(shell, shell.frontEnd.cinematics, "cinematics", (screen) =>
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
  targets: (shell, width, height) => ({ cinematics: screenOf(shell)?.targets(width, height) }),
};
