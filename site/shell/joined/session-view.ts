/** The client view over the engine's own session, for a game that is not joined. */

import type { ArgumentsOf, NumberExport } from "../../engine/exports/exports.ts";
import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { snapOr } from "../display/snap-or.ts";
import { gameCursorContext, sessionHoverTarget } from "../picking/hover.ts";
import type { ClientCommands, ClientView } from "../state/client-view.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { shownSharedGold } from "../state/slices/stash-pages-state.ts";

export function createSessionView(shell: Shell, commands: ClientCommands): ClientView {
  const has = (name: NumberExport) => engineOf(shell).has(name);
  const call = <Name extends NumberExport>(name: Name, ...args: ArgumentsOf<Name>) =>
    engineOf(shell).call(name, ...args);
  const callOr = <Name extends NumberExport>(missing: number, name: Name, ...args: ArgumentsOf<Name>) =>
    has(name) ? call(name, ...args) : missing;
  const cursorItem = () => callOr(0, "q9_session_cursor_item") >>> 0;

  return {
    get live() {
      return shell.game.session;
    },
    commands,
    hoverTarget: () => sessionHoverTarget(shell),
    pointerContext: () => gameCursorContext(shell),
    pointerItem: () => snapOr(shell, "cursorItemId", cursorItem),
    cursorItem,
    skillMana: (id, level) => call("q9_session_skill_mana", id, level),
    playerStat: (stat) => call("q9_session_player_stat", stat, 0),
    playerGold: () => call("q9_session_player_gold"),
    goldStat: (which) => (shell.game.session ? call("q9_session_player_stat", which, 0) : 0),
    stashBalance: () => shownSharedGold(shell.stashPages) ?? callOr(0, "q9_session_stash_gold", 0),
    npcOpen: () => false,
    get hasClientFlags() {
      return has("q9_session_client_flags");
    },
    clientFlags: () => callOr(SAVE_FLAG.expansion, "q9_session_client_flags"),
    levelRain: () => callOr(-1, "q9_session_level_rain"),
    get itemBoxState() {
      return has("q9_session_item_box_state") ? (id: number) => call("q9_session_item_box_state", id) : null;
    },
    weaponSet: () => callOr(0, "q9_session_weapon_switch"),
    weaponHands: () => callOr(-1, "q9_session_weapon_hands"),
    hotkeySkill: (slot) => call("q9_session_hotkey_skill", slot),
    hotkeyHand: (slot) => call("q9_session_hotkey_hand", slot),
  };
}
