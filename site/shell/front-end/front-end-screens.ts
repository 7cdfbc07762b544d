/** The front end's screens. A new one is a module of this folder and a line here. */

import type { HoverTarget } from "../../front-end/frontend-hover-sync.ts";
import { SCREEN, type Screen } from "../state/screens.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { characterCreation } from "./character-creation.ts";
import { characterSelect } from "./character-select.ts";
import { cinematics } from "./cinematics.ts";
import { credits } from "./credits.ts";
import type { FrontEndScreen } from "./front-end-screen.ts";
import { lobby } from "./lobby.ts";
import { login } from "./login.ts";
import { otherMultiplayer } from "./other-multiplayer.ts";
import { title } from "./title.ts";

const SCREENS: Partial<Record<Screen, FrontEndScreen>> = {
  [SCREEN.TITLE]: title,
  [SCREEN.CREATE]: characterCreation,
  [SCREEN.CREDITS]: credits,
  [SCREEN.CINEMATICS]: cinematics,
  [SCREEN.OTHER_MULTIPLAYER]: otherMultiplayer,
  [SCREEN.SKAR_LOGIN]: login,
  [SCREEN.SKAR_LOBBY]: lobby,
  [SCREEN.SELECT]: characterSelect,
};

/** The front-end screen that is up; null in a game. */
export const currentFrontEnd = (shell: Shell): FrontEndScreen | null => SCREENS[shell.screen] ?? null;

/** The control that hears where the pointer is. */
export function frontendHoverTarget(shell: Shell): HoverTarget | null {
  const screen = currentFrontEnd(shell);
  const control = (screen?.hoverControl ?? screen?.control)?.(shell);
  return control ? { key: control, hover: (x, y) => control.hover?.(x, y, ...canvasSize(shell)) } : null;
}
