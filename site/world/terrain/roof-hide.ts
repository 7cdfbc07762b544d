/** Decides whether a wall stands between the camera and the player. */
import type { Q9SessionTile, TileCoordList } from "../../engine/records/terrain.ts";
import { TILE_FLAG } from "../../engine/values.ts";
import { isLowerWall, ORIENTATION } from "./orientation.ts";

export interface PlayerTile {
  readonly tileX: number;
  readonly tileY: number;
  /** The index of the coordinate list (the part of a room) that the player stands in. */
  readonly list: number;
}

export function wallHidesPlayer(
  { flags, orientation }: Pick<Q9SessionTile, "flags" | "orientation">,
  coord: TileCoordList | null | undefined,
  player: PlayerTile,
): boolean {
  if (flags & TILE_FLAG.neverFades || orientation === ORIENTATION.roof || isLowerWall(orientation)) return false;
  if (!coord || coord.nIndex < 0 || coord.nIndex === player.list) return false;
  return player.tileX < coord.x0 || player.tileY < coord.y0;
}
