/** What the player asks of his game. Most are requests to its server; nothing changes until that replies. */

import { windowButtonPacket } from "../../engine/packets/client-packets.ts";
import type { RealmInput } from "../../joined/actions/realm-input.ts";
import { saveAndExit } from "../saves/save-and-exit.ts";
import { sendGameLine } from "../social/game-line.ts";
import type { ClientCommands } from "../state/client-view.ts";
import { isConnected, isOnline, sceneIsShown } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { postMessage } from "../state/slices/messages-state.ts";
import { realmInput } from "./action-sender.ts";

const GOLD_TEXT = "\u00ffc4";
const WHITE_TEXT = "\u00ffc0";

export function createClientCommands(shell: Shell): ClientCommands {
  const { connection, game, joined, panels } = shell;
  const request = (send: (input: RealmInput) => boolean): number =>
    Number(sceneIsShown(shell) && send(realmInput(shell)));
  return {
    available: () => game.session !== null || isConnected(shell),
    saveAndExit: () => saveAndExit(shell),
    selectSkill: (id, left) =>
      request((input) => joined.realmPlayerView?.active === true && input.selectSkill(id, left)),
    waypoint: (levelId) =>
      request((input) => {
        input.waypoint(panels.waypoint.id, levelId);
        return true;
      }),
    respawn: () => request((input) => input.respawn()),
    swapWeapons: () => request((input) => input.swapWeapons()),
    canSwapWeapons: () => connection.realmFlow?.expansion === true,
    addStat: (stat, points) => request((input) => input.addStat(stat, points)),
    addSkill: (id) => request((input) => input.addSkill(id)),
    button: (button, amount) => request((input) => input.send(windowButtonPacket(button, amount))),
    say(text) {
      if (isOnline(shell)) sendGameLine(shell, text);
      else postMessage(shell, `${GOLD_TEXT}${game.hero.name || "Player"}${WHITE_TEXT}: ${text}`);
    },
    phraseSocket: () => (joined.realmPlayerView?.active ? (connection.realmFlow?.q9gs ?? null) : null),
  };
}
