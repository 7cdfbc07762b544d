/**
 * The dialogs of a game. While one is up it has every press, and nothing under it is lit up or described. Whatever
 * treats them differently has a `Record` over their names, so that a new dialog doesn't compile until each has answered.
 */
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { shownControls, shownGameMenu } from "../state/slices/menus-state.ts";
import { npcView, realmShopView } from "../state/slices/npc-state.ts";
import { isTalkCovered } from "./side-panels.ts";

/** From the top one down. */
const IS_UP = {
  controls: (shell) => shownControls(shell) !== null,
  gameMenu: (shell) => shownGameMenu(shell) !== null,
  help: ({ panels }) => panels.helpVisible,
  objectSpeech: ({ npc }) => npc.objectSpeech !== null,
  goldDialog: ({ items }) => items.stashGoldDialog !== null,
  tradeRequest: ({ social }) => Boolean(social.trade?.box),
  /** A townsperson's words, his menu, and the questions in his shop. The shop itself is a panel. */
  conversation: (shell) =>
    npcView(shell) !== null &&
    !isTalkCovered(shell) &&
    (!realmShopView(shell) || shell.npc.screen.object?.confirmOpen === true),
} as const satisfies Readonly<Record<string, (shell: Shell) => boolean>>;

export type DialogName = keyof typeof IS_UP;
export const DIALOG_NAMES = Object.keys(IS_UP) as readonly DialogName[];

export const isDialog = (name: string): name is DialogName => name in IS_UP;

export const topDialog = (shell: Shell): DialogName | null =>
  shell.screen === SCREEN.GAME ? (DIALOG_NAMES.find((name) => IS_UP[name](shell)) ?? null) : null;
