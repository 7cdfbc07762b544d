/** The account screen of online play. `site/shell/online/login.ts` builds it. */
import type { KeyPress } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { drawScreen, type FrontEndScreen } from "./front-end-screen.ts";

const screenOf = ({ online }: Shell) => online.skarLogin.object;

/** The online screens' input prevents the browser's default and redraws by itself. */
export function onlineKey({ online }: Shell, { event }: KeyPress): boolean {
  online.skarInput?.key(event);
  return false;
}

export const login: FrontEndScreen = {
  drawsHand: true,
  step() {},
  draw: (shell, width, height) =>
    drawScreen(shell, shell.online.skarLogin, "skarnhold login", (screen) =>
      screen.draw(shell.page.context, width, height),
    ),
  control: screenOf,
  hoverControl: screenOf,
  key: onlineKey,
  targets: (shell, width, height) => ({ skarLogin: screenOf(shell)?.targets(width, height) }),
};
