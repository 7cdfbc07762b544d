/** Gives every pointer press on the canvas to exactly one owner; the last one is the world. */

import { bindDeathRules } from "../../joined/realm-death.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { catchUpLevelMusic } from "../audio/area-music.ts";
import { pressFrontEnd } from "../front-end/front-end-pointer.ts";
import { syncAltHold, syncPointerShift } from "../game/held-functions.ts";
import { isBetweenGames, leaveFailedGame } from "../game/session-lifecycle.ts";
import { pressCharacterClose, pressStatButton } from "../hero/character-screen.ts";
import { pressHirelingClose } from "../hero/hireling-screen.ts";
import { pressQuestLog } from "../hero/quest-log.ts";
import { pressSkillButtons } from "../hero/skill-buttons.ts";
import { pressSkillTree, pressSkillTreeClose } from "../hero/skill-tree.ts";
import { pressWaypointMenu } from "../hero/waypoint-menu.ts";
import { pressBelt } from "../hud/belt.ts";
import { pressHudButton, pressMiniPanel, pressOrb } from "../hud/control-panel.ts";
import { pressHelpButton } from "../hud/help-label.ts";
import { pressHelpScreen } from "../hud/help-screen.ts";
import { pressMessageLog } from "../hud/messages.ts";
import { pressGoldCoin, pressGoldDialog } from "../items/gold-dialog.ts";
import { pressItemPanelClose } from "../items/item-clicks.ts";
import { pressNpcScreen } from "../npc/dialog.ts";
import { pressObjectSpeech } from "../npc/object-speech.ts";
import { pressControls } from "../panels/configure-controls.ts";
import { type DialogName, topDialog } from "../panels/dialogs.ts";
import { pressGameMenu } from "../panels/game-menu.ts";
import { isShown, SIDE_PANEL_NAMES, type SidePanelName } from "../panels/side-panels.ts";
import { noteAim, pressPanelBackground, pressWorld } from "../picking/world-press.ts";
import { pressPartyScreen } from "../social/party-screen.ts";
import { pressTradeRequest } from "../social/trade.ts";
import { type ClickRecord, noteClick } from "../state/click-record.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { PointerInput, Press, PressOwner } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { swallowDoubleClick } from "./double-click.ts";

const DIALOG_PRESSES: Readonly<Record<DialogName, PressOwner>> = {
  controls: pressControls,
  gameMenu: pressGameMenu,
  help: pressHelpScreen,
  objectSpeech: pressObjectSpeech,
  goldDialog: pressGoldDialog,
  tradeRequest: pressTradeRequest,
  conversation: pressNpcScreen,
};

/** The owners of a press in a game: what is drawn over the rest comes first. One that acts on release calls `armButton`. */
const GAME_PRESS_OWNERS: readonly PressOwner[] = [
  leaveFailedGame,
  swallowDoubleClick,
  pressDialog,
  levelMusicPress,
  pressSkillButtons,
  pressHelpButton,
  pressBelt,
  pressHudButton,
  pressMiniPanel,
  pressOrb,
  pressPanel,
  pressItems,
  noteAim,
  pressPanelBackground,
  pressWorld,
];

/** The controls of each panel. `pressItems` has the cells of those for items, and a dialog the hirelings to choose from. */
const PANEL_PRESSES: Readonly<Record<SidePanelName, readonly PressOwner[]>> = {
  messageLog: [pressMessageLog],
  hire: [],
  character: [pressCharacterClose, pressStatButton],
  hireling: [pressHirelingClose],
  quest: [pressQuestLog],
  party: [pressPartyScreen],
  waypoint: [pressWaypointMenu],
  shop: [pressNpcScreen],
  cube: [pressItemPanelClose],
  stash: [pressItemPanelClose, pressGoldCoin],
  trade: [],
  skills: [pressSkillTreeClose, pressSkillTree],
  inventory: [pressItemPanelClose, pressGoldCoin],
};

function pressPanel(shell: Shell, press: Press): boolean {
  const owners = SIDE_PANEL_NAMES.filter((name) => isShown(shell, name)).flatMap((name) => PANEL_PRESSES[name]);
  return owners.some((owner) => owner(shell, press));
}

function pressDialog(shell: Shell, press: Press): boolean {
  const dialog = topDialog(shell);
  shell.input.pressedDialog = dialog;
  if (dialog) DIALOG_PRESSES[dialog](shell, press);
  return dialog !== null;
}

function levelMusicPress(shell: Shell): boolean {
  catchUpLevelMusic(shell);
  return false;
}

function pressItems(shell: Shell, press: Press): boolean {
  const { event, x, y } = press;
  if (event.button !== LEFT_BUTTON && event.button !== RIGHT_BUTTON) return false;
  if (!clientView(shell).commands.panelClick(press)) return false;
  shell.input.pointer = { x, y };
  return true;
}

const heroIsDown = (shell: Shell): boolean =>
  sceneIsShown(shell) && bindDeathRules(engineOf(shell)).heroIsDown(shell.game.snapshot?.mode);

export function pointerPressed(shell: Shell, { event, x, y }: PointerInput): void {
  shell.chrome.gameCursor?.noteInput();
  // A made-up press knows nothing of the keyboard, and a controller may hold the key.
  if (event.isTrusted) syncAltHold(shell, event.altKey);
  syncPointerShift(shell, event);
  const record = noteClick(shell, x, y, event.button);
  const press = { event, x, y, record };
  event.__q9ClickRecord = record;
  event.preventDefault();
  if (shell.screen !== SCREEN.GAME) swallowDoubleClick(shell, press) || pressFrontEnd(shell, press);
  else if (isBetweenGames(shell)) record.spent = "loading";
  else if (heroIsDown(shell)) record.spent = "dead";
  else GAME_PRESS_OWNERS.some((owner) => owner(shell, press));
  if (record.spent !== "dead") shell.page.canvas.focus();
}

declare global {
  interface PointerEvent {
    /** For the listeners that run after the shell's, such as the click sound. */
    __q9ClickRecord?: ClickRecord;
  }
}
