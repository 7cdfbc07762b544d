/** The scene that a joined game's clicks act on. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { SessionWarp } from "../../engine/parsers/session-world.ts";
import type { Xy } from "../../lib/scene.ts";
import type { JoinedWarp } from "../../online/protocol/scene.ts";
import type { BeltScene } from "../belt-and-hotkeys.ts";
import type { CorpseView } from "../realm-death.ts";
import type { DrawnMonster, DrawnPlayer } from "../view/scene-record.ts";

/** Positions are world subtiles; `px` and `py` are canvas pixels. */
export interface RealmInputScene extends BeltScene {
  readonly player: Xy;
  /** The monsters, townspeople and other players as they were last drawn. */
  readonly monsters: readonly DrawnMonster[];
  readonly players: readonly DrawnPlayer[];
  readonly corpses: readonly CorpseView[];
  /** The id of the ground item whose label is at the canvas point, while labels are shown. */
  readonly labelAt?: (px: number, py: number) => number | undefined;
  readonly objects: readonly ObjectPresentation[];
  readonly items: readonly ItemPresentation[];
  readonly warps: readonly JoinedWarp[];
  /** The run toggle. */
  readonly run: boolean;
  warpAt(px: number, py: number): SessionWarp | null;
  objectAt(px: number, py: number): ObjectPresentation | null;
  /** Whether that player can be fought here. */
  isFoe(guid: number): boolean;
  toScreen(x: number, y: number): Xy;
  pointerWorld(px: number, py: number): Xy;
  /** The code of the item on the cursor, 0 for none. */
  cursorCode(): number;
}
