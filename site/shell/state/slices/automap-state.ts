/** What belongs to a game's automap beside its overlay, which is a slot of the chrome. */
import type { SavedLayers } from "../../../hud/automap/saved-file.ts";
import { none } from "../lazy.ts";

/** Ends with the game. */
export const createAutomapState = () => ({
  /** The layers of the character's saved file, from which every overlay of this game starts. Null until it is read. */
  saved: none<SavedLayers>(),
  /** The overlay is the one that reads the joined game's rooms. */
  isJoined: false,
});

export type AutomapState = ReturnType<typeof createAutomapState>;
