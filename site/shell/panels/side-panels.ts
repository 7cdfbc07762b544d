/**
 * Which half of the screen each panel of a game has. A half shows one panel: whatever opens, whether by a key, a button
 * or the server's word, first closes the others there, each in the way that its own close button does.
 */
import { isShop } from "../../npc/conversation.ts";
import { takeWaypoint } from "../hero/waypoint-menu.ts";
import { closeCubeWindow, closeStashFromInventory } from "../items/storage-windows.ts";
import type { Shell } from "../state/shell.ts";
import { npcView } from "../state/slices/npc-state.ts";
import type { PanelFlag } from "../state/slices/panels-state.ts";

interface SidePanel {
  readonly half: "left" | "right" | "both";
  /** It opens with the inventory on the other half, and closes with it. */
  readonly withInventory?: true;
  readonly flag?: PanelFlag;
  /** For a panel without a flag. */
  isOpen?(shell: Shell): boolean;
  /** For a panel that more than its flag depends on. It may stay open until the game has answered. */
  close?(shell: Shell): unknown;
}

const endConversation = ({ npc }: Shell) => npc.realmNpc?.end();

/** Of two that are open on one half, because one of them waits for the game's answer, the earlier one is shown. */
const SIDE_PANELS = {
  messageLog: { half: "both", flag: "messageVisible" },
  hire: { half: "both", isOpen: (shell) => npcView(shell)?.mode === "hire", close: endConversation },
  character: { half: "left", flag: "characterVisible" },
  hireling: { half: "left", flag: "hirelingVisible" },
  quest: { half: "left", flag: "questVisible" },
  party: { half: "left", flag: "partyVisible" },
  waypoint: {
    half: "left",
    isOpen: ({ panels }) => panels.waypointMenu !== null,
    close: (shell) => takeWaypoint(shell, 0),
  },
  shop: { half: "left", withInventory: true, isOpen: (shell) => isShop(npcView(shell)), close: endConversation },
  cube: { half: "left", withInventory: true, flag: "cubeOpen", close: closeCubeWindow },
  stash: { half: "left", withInventory: true, flag: "stashOpen", close: closeStashFromInventory },
  trade: {
    half: "left",
    withInventory: true,
    isOpen: ({ social }) => social.trade?.open ?? false,
    close: ({ social }) => social.trade?.close(),
  },
  skills: { half: "right", flag: "skillsVisible" },
  inventory: { half: "right", flag: "inventoryVisible", close: closeInventory },
} as const satisfies Readonly<Record<string, SidePanel>>;

export type SidePanelName = keyof typeof SIDE_PANELS;
export type FlaggedPanel = {
  [Name in SidePanelName]: (typeof SIDE_PANELS)[Name] extends { flag: PanelFlag } ? Name : never;
}[SidePanelName];

const panelOf = (name: SidePanelName): SidePanel => SIDE_PANELS[name];
const NAMES = Object.keys(SIDE_PANELS) as readonly SidePanelName[];

/** The panels that can't be seen together with this one, and itself. */
const onHalfOf = (name: SidePanelName): readonly SidePanelName[] =>
  NAMES.filter((other) => {
    const [a, b] = [panelOf(name).half, panelOf(other).half];
    return a === b || a === "both" || b === "both";
  });

export function isOpen(shell: Shell, name: SidePanelName): boolean {
  const { flag, isOpen } = panelOf(name);
  return flag ? shell.panels[flag] : (isOpen?.(shell) ?? false);
}

/** Whether the panel is open and no other one lies over it. */
export const isShown = (shell: Shell, name: SidePanelName): boolean =>
  onHalfOf(name).find((other) => isOpen(shell, other)) === name;

/** The panel that is seen on this half. */
export const shownOn = (shell: Shell, half: "left" | "right"): SidePanelName | null =>
  NAMES.find((name) => [half, "both"].includes(panelOf(name).half) && isOpen(shell, name)) ?? null;

export function closePanel(shell: Shell, name: SidePanelName): void {
  const { flag, close } = panelOf(name);
  if (close) close(shell);
  else if (flag) shell.panels[flag] = false;
}

/** Makes room for a panel that opens, and opens the inventory beside one that needs it. */
export function takeHalf(shell: Shell, name: SidePanelName): void {
  // The cube may lie in the stash, which then waits under the cube's window.
  const stays = name === "cube" ? "stash" : name;
  for (const other of onHalfOf(name)) {
    if (other !== name && other !== stays && isOpen(shell, other)) closePanel(shell, other);
  }
  if (panelOf(name).withInventory) openPanel(shell, "inventory");
}

export function openPanel(shell: Shell, name: FlaggedPanel): void {
  takeHalf(shell, name);
  shell.panels[SIDE_PANELS[name].flag] = true;
}

function closeInventory(shell: Shell): void {
  const beside = NAMES.filter((name) => panelOf(name).withInventory && isOpen(shell, name));
  for (const name of beside) closePanel(shell, name);
  shell.panels.inventoryVisible = beside.some((name) => isOpen(shell, name));
}
