/** The credits screen in the page. */
import { CREDITS_FILES, createCreditsScreen } from "../../front-end/credits-screen.ts";
import type { Shell } from "../state/shell.ts";
import { drawScreen, ensureScreen, type FrontEndScreen, onEscape, sceneSource } from "./front-end-screen.ts";
import { exitToTitle } from "./title-flow.ts";

const screenOf = (shell: Shell) => shell.frontEnd.credits.object;

function ensureCreditsScreen(shell: Shell): void {
  ensureScreen(shell, shell.frontEnd.credits, CREDITS_FILES, () =>
    createCreditsScreen({ ...sceneSource(shell), onExit: () => exitToTitle(shell) }),
  );
}

export const credits: FrontEndScreen = {
  drawsHand: false,
  build: ensureCreditsScreen,
  step: ensureCreditsScreen,
  update(shell) {
    if (screenOf(shell)) shell.frontEnd.creditsTick++;
  },
  draw: (shell, width, height) =>
    drawScreen(shell, shell.frontEnd.credits, "credits", (screen) =>
      screen.draw(shell.page.context, width, height, shell.frontEnd.creditsTick),
    ),
  control: screenOf,
  key: onEscape(exitToTitle),
  targets: (shell, width, height) => ({ credits: screenOf(shell)?.targets(width, height) }),
};
