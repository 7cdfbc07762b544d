/** The parts of the shell and of a frame that drawing the world needs. The render worker builds its own of both. */
import type { GameFrame } from "../display/game-frame.ts";
import type { Shell } from "../state/shell.ts";
import type { JoinedState } from "../state/slices/joined-state.ts";

/** The renderers, and the records of what they drew. */
export interface Stage extends Pick<Shell, "chrome" | "frame"> {
  readonly joined: Pick<JoinedState, "realmSceneEvidence">;
}

export type WorldFrame = Omit<GameFrame, "view" | "live" | "ownsWorld">;
