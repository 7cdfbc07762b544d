/** The commands of a joined game. Each is a request to the server; nothing changes until it replies. */

import { windowButtonPacket } from "../../engine/packets/client-packets.ts";
import { exitLocalGame } from "../../online/realm-local.ts";
import { joinedPanelClick } from "../items/item-clicks.ts";
import { saveBeforeLeaving } from "../saves/persist.ts";
import { sendGameLine } from "../social/game-line.ts";
import type { ClientCommands } from "../state/client-view.ts";
import { isConnected } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { sendToGame } from "../state/slices/connection-state.ts";
import { closeMenus } from "../state/slices/menus-state.ts";
import { realmInput } from "./action-sender.ts";
import { releaseLocalRealm } from "./connection/release.ts";

async function saveAndExit(shell: Shell): Promise<boolean> {
  const flow = shell.connection.realmFlow;
  if (!flow || flow.local) {
    // The character is written first: once the connection is released, a failed write has no game to return to.
    const leave = { release: () => releaseLocalRealm(shell), saveAndExit: shell.links.exitToCharacters };
    return saveBeforeLeaving(shell, () => exitLocalGame(leave));
  }
  closeMenus(shell);
  // It begins the way back, unless the game was ending already.
  flow.q9gsLife?.saveAndExit();
  await shell.online.flows?.leaveRealmGame(shell);
  return true;
}

export function createJoinedCommands(shell: Shell, sessionCommands: ClientCommands): ClientCommands {
  const { connection, joined, panels } = shell;
  const input = () => realmInput(shell);
  return {
    available: () => sessionCommands.available() || isConnected(shell),
    saveAndExit: () => saveAndExit(shell),
    selectSkill: (id, left) => Number(joined.realmPlayerView?.active === true && input().selectSkill(id, left)),
    waypoint(levelId) {
      input().waypoint(panels.waypoint.id, levelId);
      return 1;
    },
    respawn: () => Number(input().respawn()),
    swapWeapons: () => Number(input().swapWeapons()),
    canSwapWeapons: () => connection.realmFlow?.expansion === true,
    addStat: (stat, points) => Number(input().addStat(stat, points)),
    addSkill: (id) => Number(input().addSkill(id)),
    button: (button, amount) => Number(sendToGame(shell, windowButtonPacket(button, amount))),
    say: (text) =>
      connection.realmFlow?.q9gs && !connection.realmFlow.local ? sendGameLine(shell, text) : sessionCommands.say(text),
    phraseSocket: () => (joined.realmPlayerView?.active ? (connection.realmFlow?.q9gs ?? null) : null),
    panelClick: (press) => joinedPanelClick(shell, press),
  };
}
