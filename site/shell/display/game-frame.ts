/** The values of one game frame, worked out once and handed to every layer that draws it. */
import type { DrawTarget } from "../../drawing/frame-canvas.ts";
import type { SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import type { HoverTarget } from "../../hud/hover-target.ts";
import type { Xy } from "../../lib/scene.ts";
import type { Projection } from "../../world/terrain/projection.ts";
import type { ClientView } from "../state/client-view.ts";
import type { Shell } from "../state/shell.ts";

export interface GameFrame extends DrawTarget {
  /** Where the game is read from. */
  readonly view: ClientView;
  /** The empty world while there is no game. */
  readonly snapshot: SessionSnapshot;
  /** A world is live, local or joined. */
  readonly live: boolean;
  /** The world is built from packets. */
  readonly realmWorld: boolean;
  /** The render worker draws the world, the control panel and the belt of this frame. */
  readonly ownsWorld: boolean;
  /** The hero's precise position, and the canvas column that he stands on. */
  readonly camera: Xy;
  readonly centreX: number;
  /** The canvas point of a unit's world position. */
  readonly proj: Projection;
  /** The same for objects, ground items and entrances, which stand on whole subtiles. */
  readonly projStatic: Projection;
  readonly hovered: HoverTarget | null;
}

export type DrawLayer = (shell: Shell, frame: GameFrame) => void;
