import { createCinematicsScreen } from "../../front-end/cinematics-screen.ts";
import { whenFilmFetched } from "../files.ts";
import { clear } from "../lazy.ts";
import type { Shell } from "../shell.ts";
import { exitToTitle } from "../title/title-flow.ts";
import { sceneSource, slotScreen } from "./front-end-screen.ts";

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
