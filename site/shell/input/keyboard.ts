/** Gives every key press to exactly one owner. */

import { DROPPED_GAMEPLAY_KEYS } from "../../input/dropped-keys.ts";
import { isCommand, keyCode, typedCharacter } from "../../input/key-code.ts";
import { bindDeathRules } from "../../joined/realm-death.ts";
import type { ControlFunction } from "../../panels/controls/control-slots.ts";
import { catchUpLevelMusic } from "../audio/area-music.ts";
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import { beginConfiguredHold, releaseConfiguredHold } from "../game/held-functions.ts";
import { npcEnterKey } from "../npc/conversation-screen.ts";
import { chatBarKey, openChatKey, phraseKey } from "../panels/chat-keys.ts";
import { topDialog } from "../panels/dialogs.ts";
import { onPurpose } from "../picking/recently-shown.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { KeyOwner, KeyPress, KeyResult } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { configuredActionForKey, isHeldFunction } from "../state/slices/input-state.ts";
import { BOUND_FUNCTIONS } from "./bound-functions.ts";
import { escapeKey, loadingScreenKey } from "./escape.ts";
import { DIALOG_KEYS } from "./press-owners.ts";
import { swallowUnseenKey } from "./seen.ts";

/** In this order; all but the first three see only the keys of a game. */
const KEY_OWNERS: readonly KeyOwner[] = [
  swallowUnseenKey,
  frontEndKey,
  loadingScreenKey,
  dialogKey,
  chatBarKey,
  repeatOfBoundKey,
  phraseKey,
  keyWhileDead,
  heldFunctionKey,
  openChatKey,
  boundFunctionKey,
  droppedKey,
  escapeKey,
  npcEnterKey,
];

/** With these, Firefox opens a search bar that takes the keyboard from the game. */
const QUICK_FIND_KEYS: readonly string[] = ["/", "'"];

/**
 * Keys that type nothing, but do something in the browser. While a chat line or an amount is open, a player who wants a
 * skill would reload the page with F5.
 */
const BROWSER_KEYS = /^(F\d+|Tab|Arrow\w+)$/;

/**
 * Alt shows the items on the ground. Unless the page takes the key's release, Firefox opens its menus, which take the
 * keyboard.
 */
const opensMenus = ({ screen }: Shell, code: string): boolean => screen === SCREEN.GAME && code.startsWith("Alt");

const usedIf = (taken: boolean): KeyResult => (taken ? "used" : "free");

/** No key that is pressed outside a game ever reaches one. */
function frontEndKey(shell: Shell, press: KeyPress): KeyResult {
  if (shell.screen === SCREEN.GAME) return "free";
  return currentFrontEnd(shell)?.key?.(shell, press) ? "used" : "ended";
}

function dialogKey(shell: Shell, press: KeyPress): KeyResult {
  const dialog = topDialog(shell);
  return (dialog && DIALOG_KEYS[dialog]?.(shell, press)) ?? "free";
}

function repeatOfBoundKey(_shell: Shell, { action, repeat }: KeyPress): KeyResult {
  return usedIf(repeat && action !== null);
}

function keyWhileDead(shell: Shell, { code, action }: KeyPress): KeyResult {
  if (!sceneIsShown(shell)) return "free";
  return usedIf(bindDeathRules(engineOf(shell)).deathBlocksKey(shell.game.snapshot.mode, code, action));
}

function heldFunctionKey(shell: Shell, { code, action }: KeyPress): KeyResult {
  if (!isHeldFunction(action)) return "free";
  beginConfiguredHold(shell, code, action);
  return "used";
}

function boundFunctionKey(shell: Shell, press: KeyPress): KeyResult {
  catchUpLevelMusic(shell);
  const run = press.action && BOUND_FUNCTIONS[press.action];
  return usedIf(!!run && run(shell, press) !== false);
}

function droppedKey(_shell: Shell, { code }: KeyPress): KeyResult {
  return usedIf(DROPPED_GAMEPLAY_KEYS.has(code));
}

function offer(shell: Shell, press: KeyPress): void {
  onPurpose(shell, () => {
    for (const owner of KEY_OWNERS) {
      const result = owner(shell, press);
      if (result === "free") continue;
      if (result === "used") {
        press.event.preventDefault();
        shell.links.redraw();
      }
      return;
    }
  });
}

/** Does what a key of the function would do now, also when none is bound to it. */
export function pressFunction(shell: Shell, action: ControlFunction): void {
  if (shell.screen !== SCREEN.GAME) return;
  const event = new KeyboardEvent("keydown", { cancelable: true });
  offer(shell, { code: action, typed: "", repeat: false, command: false, action, event });
}

export function keyDown(shell: Shell, event: KeyboardEvent): void {
  const code = keyCode(event);
  const press: KeyPress = {
    code,
    typed: typedCharacter(event),
    repeat: event.repeat,
    command: isCommand(event),
    action: shell.screen === SCREEN.GAME ? configuredActionForKey(shell, code) : null,
    event,
  };
  const isTyping = shell.messages.chat !== null || shell.items.stashGoldDialog !== null;
  const isForBrowser = QUICK_FIND_KEYS.includes(press.typed) || (isTyping && BROWSER_KEYS.test(code));
  if (isForBrowser || opensMenus(shell, code)) event.preventDefault();
  offer(shell, press);
  const { heldConfiguredActions } = shell.input;
  if (!heldConfiguredActions.has(code)) heldConfiguredActions.set(code, null);
}

export function keyUp(shell: Shell, event: KeyboardEvent): void {
  const code = keyCode(event);
  const isUsed = releaseConfiguredHold(shell, code) || shell.input.commands.key(code, false);
  if (isUsed || opensMenus(shell, code)) event.preventDefault();
}
