/** Which panels are open over the game. The world, the HUD and the input all depend on it. */
import type { Query } from "../../../lib/query.ts";

export interface PanelsState {
  inventoryVisible: boolean;
  characterVisible: boolean;
  skillsVisible: boolean;
  hirelingVisible: boolean;
  questVisible: boolean;
  messageVisible: boolean;
  partyVisible: boolean;
  helpVisible: boolean;
  stashOpen: boolean;
  cubeOpen: boolean;
  /** The waypoint whose menu is open, and the act whose tab it shows. */
  waypointMenu: { readonly id: number; act: number } | null;
}

/** The panels that are simply open or closed. */
export type PanelFlag = {
  [Key in keyof PanelsState]: PanelsState[Key] extends boolean ? Key : never;
}[keyof PanelsState];

/** Automation can ask for a panel that is open from the start. */
export const createPanelsState = (switches: Query): PanelsState => ({
  inventoryVisible: switches.is("inventory"),
  characterVisible: switches.is("character"),
  skillsVisible: switches.is("skills"),
  hirelingVisible: false,
  questVisible: false,
  messageVisible: false,
  partyVisible: false,
  helpVisible: false,
  stashOpen: false,
  cubeOpen: false,
  waypointMenu: null,
});
