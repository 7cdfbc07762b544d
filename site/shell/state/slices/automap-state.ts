/** What belongs to a game's automap beside its overlay, which is a slot of the chrome. */
import type { SavedLayers } from "../../../hud/automap/saved-file.ts";

/** Ends with the game. */
export interface AutomapState {
  /** The layers of the character's saved file, from which every overlay of this game starts. Null until it is read. */
  saved: SavedLayers | null;
  /** The overlay is the one that reads the joined game's rooms. */
  isJoined: boolean;
}

export const createAutomapState = (): AutomapState => ({ saved: null, isJoined: false });
