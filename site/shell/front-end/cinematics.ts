import { createCinematicsScreen } from "../../front-end/cinematics-screen.ts";
import { whenFilmFetched } from "../files/fetchers.ts";
import { clear } from "../state/lazy.ts";
import type { Shell } from "../state/shell.ts";
import { sceneSource, slotScreen } from "./front-end-screen.ts";
import { exitToTitle } from "./title-flow.ts";

/** Leaves for the menu; the next visit builds the screen afresh, also after a failure. */
function leave(shell: Shell): void {
  clear(shell.frontEnd.cinematics);
  exitToTitle(shell);
}

export const cinematics = slotScreen({
  name: "cinematics",
  group: "cinematics",
  slotOf: ({ frontEnd }) => frontEnd.cinematics,
  build: (shell) =>
    createCinematicsScreen({
      ...sceneSource(shell),
      fetched: whenFilmFetched(shell),
      onExit: () => leave(shell),
    }),
  leave,
});
