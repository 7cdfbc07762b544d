/** What is open over the game. The world, the HUD and the input all depend on it. */
import type { Query } from "../../../lib/query.ts";

/** Ends with the game. */
export const newGamePanels = () => ({
  /** The names of the open side panels. Only `site/shell/panels/side-panels.ts` reads and changes it. */
  open: new Set<string>(),
  helpVisible: false,
  /** The waypoint whose menu was last opened, the act whose tab it shows, and the level that was chosen there. */
  waypoint: { id: 0, act: 1, goal: 0 },
});

export type PanelsState = ReturnType<typeof newGamePanels>;

/** Automation can ask for a panel that is open from the start. */
export const createPanelsState = (switches: Query): PanelsState => ({
  ...newGamePanels(),
  open: new Set(["inventory", "character", "skills"].filter((name) => switches.is(name))),
});
