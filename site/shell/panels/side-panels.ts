/**
 * The side panels of a game: which half of the screen each has, and what opens and closes with it. A half shows one
 * panel: whatever opens, whether by a key, a button or the server's word, first closes the others there. Only the cube
 * leaves the stash open beneath it, and the message log every panel, as a player who has looked something up there goes
 * on with his trade.
 */
import { WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import type { DeathPanel } from "../../joined/realm-death.ts";
import { isShop } from "../../npc/conversation.ts";
import { questLogFiles } from "../../panels/quests/quest-log.ts";
import { skillTreeAsset } from "../../panels/skills/skill-tree-layout.ts";
import { PARTY_FILES } from "../../social/party/party-panel.ts";
import { clientView, commandButton } from "../state/client-view.ts";
import { isConnected, isInGame } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { closeStashGold } from "../state/slices/items-state.ts";
import { npcView } from "../state/slices/npc-state.ts";

interface SidePanel {
  readonly half: "left" | "right" | "both";
  /** Escape closes the open panels with the lowest number, all at once. */
  readonly escape: 0 | 1 | 2 | 3 | 4;
  /**
   * Whether a game's start and the hero's death close the panel. For a `DeathPanel` the engine answers. False for a
   * panel that closes only with what it belongs to, such as a conversation.
   */
  readonly closesAtDeath: DeathPanel | boolean;
  /** Large pictures, which may still be on their way when the panel opens. */
  files?(shell: Shell): readonly string[];
  /** The panel lies over the Help button, or over what that button belongs to. */
  readonly hidesHelpButton?: true;
  /** The world doesn't move aside for the panel. */
  readonly worldStays?: true;
  /** The inventory opens with the panel, or also closes with it. The panel itself always closes with the inventory. */
  readonly inventory?: "opens" | "opens and closes";
  /** What stays open beneath the panel. */
  readonly over?: "stash" | "all";
  /** For a panel that is open for as long as something else lasts, such as a conversation. */
  isOpen?(shell: Shell): boolean;
  /** Tells the game that the player closes the panel. If it can't be told, this returns false and the panel stays. */
  tell?(shell: Shell): boolean;
  /** Closes what can't stay open without the panel. */
  closed?(shell: Shell): void;
}

/** Whether the game's connection is gone, while its last picture stays for a moment: there is no game to tell. */
const gameIsLost = (shell: Shell): boolean => isInGame(shell) && !isConnected(shell);

function endTrade(shell: Shell): boolean {
  const { trade } = shell.social;
  if (gameIsLost(shell)) trade?.reset();
  return trade?.close() ?? false;
}

const endConversation = ({ npc }: Shell): boolean => npc.realmNpc?.end() ?? false;

/** In order of precedence: while one panel waits for the game's answer, a second may be open on its half. */
const SIDE_PANELS = {
  messageLog: { half: "both", escape: 0, closesAtDeath: "messageLog", hidesHelpButton: true, over: "all" },
  hire: {
    half: "both",
    escape: 2,
    closesAtDeath: false,
    isOpen: (shell) => npcView(shell)?.mode === "hire",
    tell: endConversation,
  },
  character: { half: "left", escape: 3, closesAtDeath: "character" },
  hireling: { half: "left", escape: 3, closesAtDeath: "hireling" },
  quest: {
    half: "left",
    escape: 4,
    closesAtDeath: "quests",
    files: ({ hero, game }) => questLogFiles(hero.questLog.act || game.snapshot.act),
  },
  party: { half: "left", escape: 2, closesAtDeath: "party", files: () => PARTY_FILES, worldStays: true },
  waypoint: {
    half: "left",
    escape: 2,
    closesAtDeath: "waypoint",
    tell(shell) {
      clientView(shell).commands.waypoint(0);
      return true;
    },
  },
  shop: {
    half: "left",
    escape: 2,
    closesAtDeath: false,
    hidesHelpButton: true,
    inventory: "opens",
    isOpen: (shell) => isShop(npcView(shell)),
    tell: endConversation,
  },
  cube: {
    half: "left",
    escape: 1,
    closesAtDeath: "cube",
    inventory: "opens",
    over: "stash",
    tell: (shell) => commandButton(shell, WINDOW_BUTTON.closeCube) !== 0,
  },
  stash: {
    half: "left",
    escape: 2,
    closesAtDeath: "stash",
    hidesHelpButton: true,
    inventory: "opens and closes",
    tell: (shell) => commandButton(shell, WINDOW_BUTTON.closeStash) !== 0,
    closed: closeStashGold,
  },
  // Once told, the server ends the trade.
  trade: {
    half: "left",
    escape: 2,
    closesAtDeath: false,
    inventory: "opens and closes",
    isOpen: ({ social }) => social.trade?.open ?? false,
    tell: endTrade,
    closed: closeStashGold,
  },
  skills: {
    half: "right",
    escape: 3,
    closesAtDeath: "skillTree",
    files: ({ game }) => [skillTreeAsset(game.snapshot.playerClass)],
    hidesHelpButton: true,
  },
  inventory: {
    half: "right",
    escape: 3,
    closesAtDeath: "inventory",
    hidesHelpButton: true,
    closed: closeStashGold,
  },
} as const satisfies Readonly<Record<string, SidePanel>>;

export type SidePanelName = keyof typeof SIDE_PANELS;

export const SIDE_PANEL_NAMES = Object.keys(SIDE_PANELS) as readonly SidePanelName[];
export const panelOf = (name: SidePanelName): SidePanel => SIDE_PANELS[name];

/** The panels that can't be seen together with this one, and itself. */
const onHalfOf = (name: SidePanelName): readonly SidePanelName[] =>
  SIDE_PANEL_NAMES.filter((other) => {
    const [a, b] = [panelOf(name).half, panelOf(other).half];
    return a === b || a === "both" || b === "both";
  });

const openBesideInventory = (shell: Shell): readonly SidePanelName[] =>
  SIDE_PANEL_NAMES.filter((name) => panelOf(name).inventory && isOpen(shell, name));

export const isOpen = (shell: Shell, name: SidePanelName): boolean =>
  panelOf(name).isOpen?.(shell) ?? shell.panels.open.has(name);

/** Whether the panel is open and no other one lies over it. */
export const isShown = (shell: Shell, name: SidePanelName): boolean =>
  onHalfOf(name).find((other) => isOpen(shell, other)) === name;

/** A conversation can lie under the message log; a shop, with its questions and tooltips, also under another panel. */
export const isTalkCovered = (shell: Shell): boolean =>
  isOpen(shell, "messageLog") || (isOpen(shell, "shop") && !isShown(shell, "shop"));

/** Whether to draw the panel. A script can hide it to look at the world behind it. */
export const isPainted = (shell: Shell, name: SidePanelName): boolean => isShown(shell, name) && !window.__q9HidePanel;

/** The panel that is seen on this half. */
export const shownOn = (shell: Shell, half: "left" | "right"): SidePanelName | null =>
  SIDE_PANEL_NAMES.find((name) => [half, "both"].includes(panelOf(name).half) && isOpen(shell, name)) ?? null;

type Sides = [left: boolean, right: boolean];

function sidesOf(shell: Shell, counts: (panel: SidePanel) => boolean): Sides {
  const isCovered = (half: "left" | "right") => {
    const shown = shownOn(shell, half);
    return shown !== null && panelOf(shown).half === half && counts(panelOf(shown));
  };
  return [isCovered("left"), isCovered("right")];
}

/** The halves on which a panel lies that leaves the other one free. */
export const coveredSides = (shell: Shell): Sides => sidesOf(shell, () => true);

/** The halves that the world moves away from. */
export const panelSides = (shell: Shell): Sides => sidesOf(shell, ({ worldStays }) => !worldStays);

/** Makes room for the panel and opens it. One with an `isOpen` of its own is open already. */
export function openPanel(shell: Shell, name: SidePanelName): void {
  const { over } = panelOf(name);
  const stays = (other: SidePanelName) => other === name || other === over || over === "all";
  for (const other of onHalfOf(name)) if (!stays(other)) dismissPanel(shell, other);
  if (panelOf(name).inventory) openPanel(shell, "inventory");
  if (!panelOf(name).isOpen) shell.panels.open.add(name);
}

/** Closes a panel at the game's word, without telling the game. */
export function closePanel(shell: Shell, name: SidePanelName): void {
  const panel = panelOf(name);
  if (!panel.isOpen && !shell.panels.open.delete(name)) return;
  panel.closed?.(shell);
  if (panel.inventory === "opens and closes" && openBesideInventory(shell).length === 0) closePanel(shell, "inventory");
}

/**
 * Closes a panel for the player, who may have to wait for the game. Returns false when nothing came of it: the panel
 * was closed, or the game could not be told or has been told before.
 */
export function dismissPanel(shell: Shell, name: SidePanelName): boolean {
  if (!isOpen(shell, name)) return false;
  if (name === "inventory") {
    const wasDismissed = dismissPanels(shell, openBesideInventory(shell));
    if (openBesideInventory(shell).length > 0) return wasDismissed;
  }
  if (panelOf(name).tell?.(shell) === false && !gameIsLost(shell)) return false;
  closePanel(shell, name);
  return true;
}

/** Returns whether any of them was dismissed. */
export const dismissPanels = (shell: Shell, names: readonly SidePanelName[]): boolean =>
  names.filter((name) => dismissPanel(shell, name)).length > 0;

declare global {
  interface Window {
    __q9HidePanel?: boolean;
  }
}
