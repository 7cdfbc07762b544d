/**
 * Who takes a press, and which dialogs take the keys. Each owner is listed with the function that names its control at
 * a point, which uses the same hit tests.
 */

import { frontEndControlAt, pressFrontEnd } from "../front-end/front-end-pointer.ts";
import { isBetweenGames } from "../game/session-lifecycle.ts";
import { characterControlAt, pressCharacterClose, pressStatButton } from "../hero/character-screen.ts";
import { hirelingControlAt, pressHirelingClose } from "../hero/hireling-screen.ts";
import { pressQuestLog, questControlAt } from "../hero/quest-log.ts";
import { pressSkillButtons, skillButtonAt } from "../hero/skill-buttons.ts";
import { pressSkillTree, pressSkillTreeClose, skillTreeCloseAt, skillTreeControlAt } from "../hero/skill-tree.ts";
import { isWaypointMenuUp, pressWaypointMenu, waypointControlAt } from "../hero/waypoint-menu.ts";
import { beltSlotUnder, pressBelt } from "../hud/belt.ts";
import {
  hudButtonAt,
  miniPanelIconAt,
  orbUnder,
  pressHudButton,
  pressMiniPanel,
  pressOrb,
} from "../hud/control-panel.ts";
import { helpButtonAt, pressHelpButton } from "../hud/help-button.ts";
import { helpScreenControlAt, pressHelpScreen } from "../hud/help-screen.ts";
import { messageLogControlAt, pressMessageLog } from "../hud/messages.ts";
import {
  goldCoinAt,
  goldDialogControlAt,
  goldDialogKey,
  pressGoldCoin,
  pressGoldDialog,
} from "../items/gold-dialog.ts";
import { itemControlAt } from "../items/item-cells.ts";
import { itemPanelCloseAt, pressItemPanelClose, pressItems } from "../items/item-clicks.ts";
import { npcControlAt, pressNpcScreen } from "../npc/conversation-screen.ts";
import { objectSpeechControlAt, pressObjectSpeech } from "../npc/object-speech.ts";
import { controlsControlAt, controlsKey, pressControls } from "../panels/configure-controls.ts";
import { type DialogName, topDialog } from "../panels/dialogs.ts";
import { gameMenuControlAt, gameMenuKey, pressGameMenu } from "../panels/game-menu.ts";
import { isShown, SIDE_PANEL_NAMES, type SidePanelName } from "../panels/side-panels.ts";
import { partyControlName, pressPartyScreen } from "../social/party-screen.ts";
import { pressTradeRequest, tradeButtonUnder, tradeRequestControlAt } from "../social/trade.ts";
import type { ControlAt, KeyOwner, PressOwner } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

type Taker = readonly [controlAt: ControlAt, ...press: PressOwner[]];

const DIALOG_PRESSES: Readonly<Record<DialogName, Taker>> = {
  controls: [controlsControlAt, pressControls],
  gameMenu: [gameMenuControlAt, pressGameMenu],
  help: [helpScreenControlAt, pressHelpScreen],
  objectSpeech: [objectSpeechControlAt, pressObjectSpeech],
  goldDialog: [goldDialogControlAt, pressGoldDialog],
  tradeRequest: [tradeRequestControlAt, pressTradeRequest],
  conversation: [npcControlAt, pressNpcScreen],
};

/** What each dialog does with a key before the game gets it. Null: the game gets every key. */
export const DIALOG_KEYS: Readonly<Record<DialogName, KeyOwner | null>> = {
  controls: controlsKey,
  gameMenu: gameMenuKey,
  help: null,
  objectSpeech: null,
  goldDialog: goldDialogKey,
  tradeRequest: null,
  conversation: null,
};

const HUD_PRESSES: readonly Taker[] = [
  [skillButtonAt, pressSkillButtons],
  [helpButtonAt, pressHelpButton],
  [beltSlotUnder, pressBelt],
  [hudButtonAt, pressHudButton],
  [miniPanelIconAt, pressMiniPanel],
  [orbUnder, pressOrb],
];

/** Who takes presses on a panel's buttons; `pressesBetweenButtons` come next. The hirelings for hire are a dialog. */
const PANEL_PRESSES: Readonly<Record<SidePanelName, readonly Taker[]>> = {
  messageLog: [[messageLogControlAt, pressMessageLog]],
  hire: [],
  character: [[characterControlAt, pressCharacterClose, pressStatButton]],
  hireling: [[hirelingControlAt, pressHirelingClose]],
  quest: [[questControlAt, pressQuestLog]],
  party: [[partyControlName, pressPartyScreen]],
  waypoint: [],
  shop: [[npcControlAt, pressNpcScreen]],
  cube: [[itemPanelCloseAt, pressItemPanelClose]],
  stash: [
    [itemPanelCloseAt, pressItemPanelClose],
    [goldCoinAt, pressGoldCoin],
  ],
  trade: [[tradeButtonUnder]],
  skills: [[skillTreeCloseAt, pressSkillTreeClose]],
  inventory: [
    [itemPanelCloseAt, pressItemPanelClose],
    [goldCoinAt, pressGoldCoin],
  ],
};

type OwnedTaker = readonly [owner: string, ...Taker];

/** Who takes a press that no panel's button took. The open waypoint menu takes them all: one beside it closes it. */
const pressesBetweenButtons = (shell: Shell): readonly OwnedTaker[] =>
  isWaypointMenuUp(shell)
    ? [["waypoint", waypointControlAt, pressWaypointMenu]]
    : [
        ["skills", skillTreeControlAt, pressSkillTree],
        ["items", itemControlAt, pressItems],
      ];

/** Who can take a press now, from the top down. A front-end screen or a dialog takes them all. */
export function controlsNow(shell: Shell): readonly OwnedTaker[] {
  if (shell.screen !== SCREEN.GAME) return [[shell.screen, frontEndControlAt, pressFrontEnd]];
  if (isBetweenGames(shell)) return [];
  const dialog = topDialog(shell);
  if (dialog) return [[dialog, ...DIALOG_PRESSES[dialog]]];
  const panels = SIDE_PANEL_NAMES.filter((name) => isShown(shell, name));
  return [
    ...HUD_PRESSES.map((taker) => ["hud", ...taker] as const),
    ...panels.flatMap((name) => PANEL_PRESSES[name].map((taker) => [name, ...taker] as const)),
    ...pressesBetweenButtons(shell),
  ];
}

/**
 * Names the control that takes a press at a canvas point: a button, row, tab, cell, slot, offer or topic of the screen,
 * dialog or panel that lies on top there, or of the control panel. Null where no control lies: beside the buttons of a
 * dialog, on the bare ground of a panel, and on the world, whose monsters and things `site/joined/actions/pick.ts` knows.
 *
 * Two presses with the same name do the same. The name changes when the control comes to do something else, such as a
 * button that takes back what it has just done, and stays when it is only drawn anew.
 */
export function pressTargetAt(shell: Shell, x: number, y: number): string | null {
  for (const [owner, controlAt] of controlsNow(shell)) {
    const control = controlAt(shell, x, y);
    if (control !== null) return `${owner}: ${control}`;
  }
  return null;
}
