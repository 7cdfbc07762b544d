/** The client view over the engine's own session. It only shows the game: commands need a joined one. */

import type { ArgumentsOf, NumberExport } from "../../engine/exports/exports.ts";
import { gameCursorContext } from "../picking/hover.ts";
import type { ClientCommands, ClientView } from "../state/client-view.ts";
import { fromSnapshot } from "../state/frame-snapshot.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { postMessage } from "../state/slices/messages-state.ts";
import { shownSharedGold } from "../state/slices/stash-pages-state.ts";

const GOLD_TEXT = "\u00ffc4";
const WHITE_TEXT = "\u00ffc0";

const sessionCommands = (shell: Shell): ClientCommands => ({
  available: () => shell.game.session !== null,
  saveAndExit: shell.links.saveAndExitGame,
  swapWeapons: () => 0,
  canSwapWeapons: () => false,
  addStat: () => 0,
  addSkill: () => 0,
  button: () => 0,
  say: (text) => postMessage(shell, `${GOLD_TEXT}${shell.game.hero.name || "Player"}${WHITE_TEXT}: ${text}`),
  phraseSocket: () => null,
  panelClick: () => false,
});

export function createSessionView(shell: Shell): ClientView {
  const has = (name: NumberExport) => engineOf(shell).has(name);
  const call = <Name extends NumberExport>(name: Name, ...args: ArgumentsOf<Name>) =>
    engineOf(shell).call(name, ...args);
  const callOr = <Name extends NumberExport>(missing: number, name: Name, ...args: ArgumentsOf<Name>) =>
    has(name) ? call(name, ...args) : missing;
  const cursorItem = () => callOr(0, "q9_session_cursor_item");

  return {
    get snapshot() {
      return shell.game.snapshot;
    },
    get live() {
      return shell.game.session;
    },
    get engine() {
      return shell.game.session;
    },
    commands: sessionCommands(shell),
    // The engine's tick takes the snapshot.
    refresh() {},
    read: (key, live) => fromSnapshot(shell.frame.frameSnap, key, live),
    pointerContext: () => gameCursorContext(shell),
    pointerItem: () => fromSnapshot(shell.frame.frameSnap, "cursorItemId", cursorItem),
    cursorItem,
    skillMana: (id, level) => call("q9_session_skill_mana", id, level),
    playerStat: (stat) => call("q9_session_player_stat", stat, 0),
    playerGold: () => call("q9_session_player_gold"),
    goldStat: (which) => (shell.game.session ? call("q9_session_player_stat", which, 0) : 0),
    stashBalance: () => shownSharedGold(shell.stashPages) ?? callOr(0, "q9_session_stash_gold", 0),
    stashLimit: () => callOr(0, "q9_session_stash_gold", 1),
    npcOpen: () => false,
    get hasClientFlags() {
      return has("q9_session_client_flags");
    },
    clientFlags: () => callOr(0, "q9_session_client_flags"),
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
