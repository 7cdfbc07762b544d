import { createOtherMultiplayerScreen } from "../../front-end/other-multiplayer.ts";
import { clear } from "../lazy.ts";
import type { Shell } from "../shell.ts";
import { exitToTitle } from "../title/title-flow.ts";
import { sceneSource, slotScreen } from "./front-end-screen.ts";

function leave(shell: Shell): void {
  clear(shell.frontEnd.otherMultiplayer);
  exitToTitle(shell);
}

export const otherMultiplayer = slotScreen({
  name: "other multiplayer",
  group: "otherMultiplayer",
  slotOf: ({ frontEnd }) => frontEnd.otherMultiplayer,
  build: (shell) =>
    createOtherMultiplayerScreen({
      ...sceneSource(shell),
      ip: window.location.hostname,
      onExit: () => leave(shell),
    }),
  leave,
});
