/** What drawing the world needs of the shell and of a frame. The render worker builds its own of both. */
import type { OrderedSprite } from "../../world/sprites/unit-draw-order.ts";
import type { WorldSprite } from "../../world/terrain/draw-order.ts";
import type { GameFrame } from "../display/game-frame.ts";
import type { Shell } from "../state/shell.ts";
import type { JoinedState } from "../state/slices/joined-state.ts";

/** The renderers, and the records of what they drew. */
export interface Stage extends Pick<Shell, "chrome" | "frame"> {
  readonly joined: Pick<JoinedState, "realmSceneEvidence">;
}

export type WorldFrame = Omit<GameFrame, "view" | "live" | "ownsWorld">;

/** Ranked by the engine's room lists, then drawn by the terrain pass among the walls. */
export type FrameSprite = WorldSprite & OrderedSprite;
