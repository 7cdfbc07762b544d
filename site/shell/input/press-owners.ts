/**
 * Who takes a press in a game, and which dialogs take the keys. Beside each owner stands what names its controls, from the same hit tests, so that
 * whatever takes presses can also be asked what lies at a point.
 */
import { characterControlAt, pressCharacterClose, pressStatButton } from "../hero/character-screen.ts";
import { hirelingControlAt, pressHirelingClose } from "../hero/hireling-screen.ts";
import { pressQuestLog, questControlAt } from "../hero/quest-log.ts";
import { pressSkillButtons, skillButtonAt } from "../hero/skill-buttons.ts";
import { pressSkillTree, pressSkillTreeClose, skillTreeControlAt } from "../hero/skill-tree.ts";
import { pressWaypointMenu, waypointControlAt } from "../hero/waypoint-menu.ts";
import { beltSlotUnder, pressBelt } from "../hud/belt.ts";
import {
  hudButtonAt,
  miniPanelIconAt,
  orbUnder,
  pressHudButton,
  pressMiniPanel,
  pressOrb,
} from "../hud/control-panel.ts";
import { helpButtonAt, pressHelpButton } from "../hud/help-label.ts";
import { helpScreenControlAt, pressHelpScreen } from "../hud/help-screen.ts";
import { messageLogControlAt, pressMessageLog } from "../hud/messages.ts";
import {
  goldCoinAt,
  goldDialogControlAt,
  goldDialogKey,
  pressGoldCoin,
  pressGoldDialog,
} from "../items/gold-dialog.ts";
import { itemPanelCloseAt, pressItemPanelClose } from "../items/item-clicks.ts";
import { npcControlAt, pressNpcScreen } from "../npc/dialog.ts";
import { objectSpeechControlAt, pressObjectSpeech } from "../npc/object-speech.ts";
import { controlsControlAt, controlsKey, pressControls } from "../panels/configure-controls.ts";
import type { DialogName } from "../panels/dialogs.ts";
import { gameMenuControlAt, gameMenuKey, pressGameMenu } from "../panels/game-menu.ts";
import type { SidePanelName } from "../panels/side-panels.ts";
import { partyControlName, pressPartyScreen } from "../social/party-screen.ts";
import { pressTradeRequest, tradeButtonUnder, tradeRequestControlAt } from "../social/trade.ts";
import type { ControlAt, KeyOwner, PressOwner } from "../state/owners.ts";

type Taker = readonly [controlAt: ControlAt, ...press: PressOwner[]];

/** While one is up, it has every press. */
export const DIALOG_PRESSES: Readonly<Record<DialogName, readonly [controlAt: ControlAt, press: PressOwner]>> = {
  controls: [controlsControlAt, pressControls],
  gameMenu: [gameMenuControlAt, pressGameMenu],
  help: [helpScreenControlAt, pressHelpScreen],
  objectSpeech: [objectSpeechControlAt, pressObjectSpeech],
  goldDialog: [goldDialogControlAt, pressGoldDialog],
  tradeRequest: [tradeRequestControlAt, pressTradeRequest],
  conversation: [npcControlAt, pressNpcScreen],
};

/** What each dialog does with the keys before the game has them. Null: all of them go on to the game. */
export const DIALOG_KEYS: Readonly<Record<DialogName, KeyOwner | null>> = {
  controls: controlsKey,
  gameMenu: gameMenuKey,
  help: null,
  objectSpeech: null,
  goldDialog: goldDialogKey,
  tradeRequest: null,
  conversation: null,
};

/** What lies over the panels, in this order. */
export const HUD_PRESSES: readonly Taker[] = [
  [skillButtonAt, pressSkillButtons],
  [helpButtonAt, pressHelpButton],
  [beltSlotUnder, pressBelt],
  [hudButtonAt, pressHudButton],
  [miniPanelIconAt, pressMiniPanel],
  [orbUnder, pressOrb],
];

/** The cells and slots of the panels for items follow after all of these, and a dialog has the hirelings to choose from. */
export const PANEL_PRESSES: Readonly<Record<SidePanelName, readonly Taker[]>> = {
  messageLog: [[messageLogControlAt, pressMessageLog]],
  hire: [],
  character: [[characterControlAt, pressCharacterClose, pressStatButton]],
  hireling: [[hirelingControlAt, pressHirelingClose]],
  quest: [[questControlAt, pressQuestLog]],
  party: [[partyControlName, pressPartyScreen]],
  waypoint: [[waypointControlAt, pressWaypointMenu]],
  shop: [[npcControlAt, pressNpcScreen]],
  cube: [[itemPanelCloseAt, pressItemPanelClose]],
  stash: [
    [itemPanelCloseAt, pressItemPanelClose],
    [goldCoinAt, pressGoldCoin],
  ],
  trade: [[tradeButtonUnder]],
  skills: [[skillTreeControlAt, pressSkillTreeClose, pressSkillTree]],
  inventory: [
    [itemPanelCloseAt, pressItemPanelClose],
    [goldCoinAt, pressGoldCoin],
  ],
};
