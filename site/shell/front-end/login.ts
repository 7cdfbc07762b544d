/** The account screen of online play. `site/shell/online/login-buttons.ts` builds it. */
import type { KeyPress } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { type FrontEndScreen, slotScreen } from "./front-end-screen.ts";

/** The online screens' input prevents the browser's default and redraws by itself. */
export function onlineKey({ online }: Shell, { event }: KeyPress): boolean {
  online.skarInput?.key(event);
  return false;
}

export const login: FrontEndScreen = {
  ...slotScreen({ name: "skarnhold login", group: "skarLogin", slotOf: ({ online }) => online.skarLogin }),
  key: onlineKey,
};
