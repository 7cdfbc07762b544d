/** What Escape does in a game: it ends the topmost thing, and with nothing left it opens the game menu. */

import { isBetweenGames, leaveFailedGame } from "../game/session-lifecycle.ts";
import { closeSkillPopup } from "../hero/skill-buttons.ts";
import { cancelTargeting } from "../items/item-clicks.ts";
import { realmDeath } from "../joined/after-death.ts";
import { escapeNpcScreen } from "../npc/conversation-screen.ts";
import { dismissObjectSpeech } from "../npc/object-speech.ts";
import { closeHelp, escapePanels } from "../panels/closing.ts";
import { type DialogName, topDialog } from "../panels/dialogs.ts";
import { backInGameMenu, toggleGameMenu } from "../panels/game-menu.ts";
import { refuseTradeRequest } from "../social/trade.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { KeyPress, KeyResult } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";

/** Null: the dialog takes every key itself. */
const DIALOG_ESCAPES: Readonly<Record<DialogName, ((shell: Shell) => unknown) | null>> = {
  controls: null,
  gameMenu: backInGameMenu,
  help: closeHelp,
  objectSpeech: dismissObjectSpeech,
  goldDialog: null,
  tradeRequest: refuseTradeRequest,
  conversation: escapeNpcScreen,
};

/** The first one that returns true has taken the key. */
const ESCAPE_ORDER: readonly ((shell: Shell) => boolean)[] = [
  leaveFailedGame,
  leaveDeathScreen,
  escapeDialog,
  cancelTargeting,
  closeSkillPopup,
  escapePanels,
  toggleGameMenu,
];

function leaveDeathScreen(shell: Shell): boolean {
  return sceneIsShown(shell) && realmDeath(shell).escape(shell.game.snapshot.mode);
}

function escapeDialog(shell: Shell): boolean {
  const dialog = topDialog(shell);
  if (dialog) DIALOG_ESCAPES[dialog]?.(shell);
  return dialog !== null;
}

/** Escape leaves a game that is loading. No other key acts on its screen. */
export function loadingScreenKey(shell: Shell, { code, repeat }: KeyPress): KeyResult {
  if (!isBetweenGames(shell)) return "free";
  if (code !== "Escape" || repeat) return "ended";
  if (shell.game.stage === "entering") void shell.links.exitToCharacters();
  return "used";
}

export function escapeKey(shell: Shell, { code, repeat }: KeyPress): KeyResult {
  if (code !== "Escape" || repeat) return "free";
  ESCAPE_ORDER.some((step) => step(shell));
  return "used";
}
