/**
 * The entry of the online code, which is a download of its own. The rest of the shell imports nothing from this folder;
 * it calls these flows through `shell.online.flows`.
 */

import { createSkarInput } from "../../input/skar-input.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import type { OnlineFlows } from "../state/slices/online-state.ts";
import { cancelRealmCreation, createRealmCharacter, deleteRealmCharacterFromSelect } from "./characters.ts";
import { lobbyChatUser } from "./chat.ts";
import { leaveRealmLogin } from "./leave.ts";
import { enterSkarLobby } from "./lobby-buttons.ts";
import { leaveRealmGame } from "./lobby-return.ts";
import { showConfiguredRealmLogin } from "./login-buttons.ts";

const FLOWS: OnlineFlows = Object.freeze({
  showConfiguredRealmLogin,
  leaveRealmLogin,
  createRealmCharacter,
  cancelRealmCreation,
  deleteRealmCharacterFromSelect,
  enterSkarLobby,
  lobbyChatUser,
  leaveRealmGame,
});

export function installOnline(shell: Shell): OnlineFlows {
  const { online, page, links } = shell;
  const shown = () => {
    if (shell.screen === SCREEN.SKAR_LOGIN) return online.skarLogin;
    return shell.screen === SCREEN.SKAR_LOBBY ? online.skarLobby : null;
  };
  online.skarInput ??= createSkarInput({
    canvas: page.canvas,
    render: links.redraw,
    leave() {
      // Without an error the lobby is only on its way.
      if (shown()?.error) leaveRealmLogin(shell);
    },
    current() {
      const slot = shown();
      return slot && { screen: slot.object };
    },
  });
  online.flows = FLOWS;
  return FLOWS;
}
