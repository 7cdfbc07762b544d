import { createFrontendHoverSync, type FrontendHoverSync } from "../../front-end/frontend-hover-sync.ts";
import { createFrontendPointerStates, type FrontendPointerStates } from "../../front-end/frontend-pointer-states.ts";
import { type CommandInput, createCommandInput } from "../../input/command-input.ts";
import type { ClickRecord } from "./click-record.ts";

/** What the player's hands are doing. */
export interface InputState {
  /** World input on its way to a game. */
  readonly commands: CommandInput;
  /** The armed gesture of each pointer on the front-end screens. */
  readonly gestures: FrontendPointerStates;
  readonly hoverSync: FrontendHoverSync;
  /** The latest presses, oldest first. */
  readonly clicks: ClickRecord[];
}

export const createInputState = (): InputState => ({
  commands: createCommandInput(),
  gestures: createFrontendPointerStates(),
  hoverSync: createFrontendHoverSync(),
  clicks: [],
});
