/** What is open over the game. The world, the HUD and the input all depend on it. */
import type { Query } from "../../../lib/query.ts";

/** Ends with the game. */
export interface PanelsState {
  /** The names of the open side panels. Only `site/shell/panels/side-panels.ts` reads and changes it. */
  readonly open: Set<string>;
  helpVisible: boolean;
  /** The waypoint whose menu was last opened, and the act whose tab it shows. */
  waypoint: { readonly id: number; act: number };
}

export const newGamePanels = (): PanelsState => ({
  open: new Set(),
  helpVisible: false,
  waypoint: { id: 0, act: 1 },
});

/** Automation can ask for a panel that is open from the start. */
export const createPanelsState = (switches: Query): PanelsState => ({
  ...newGamePanels(),
  open: new Set(["inventory", "character", "skills"].filter((name) => switches.is(name))),
});
