/**
 * Fades a wall to half its opacity while it stands between the camera and the player, and back afterwards. Only a game
 * that isn't joined has such walls: a joined game's tiles don't say which part of a room they belong to.
 */
import type { Q9SessionTile, TileCoordList } from "../../engine/records/terrain.ts";
import { TILE_FLAG } from "../../engine/values.ts";
import { isLowerWall, ORIENTATION } from "./orientation.ts";

export const SOLID = 0xff;
const FADED = 0x80;
const FADE_MS = 500;

export interface PlayerTile {
  readonly tileX: number;
  readonly tileY: number;
  /** The index of the coordinate list (the part of a room) that the player stands in. */
  readonly list: number;
}

/** Whether a wall stands between the camera and the player. */
export function wallHidesPlayer(
  { flags, orientation }: Pick<Q9SessionTile, "flags" | "orientation">,
  coord: TileCoordList | null | undefined,
  player: PlayerTile,
): boolean {
  if (flags & TILE_FLAG.neverFades || orientation === ORIENTATION.roof || isLowerWall(orientation)) return false;
  if (!coord || coord.nIndex < 0 || coord.nIndex === player.list) return false;
  return player.tileX < coord.x0 || player.tileY < coord.y0;
}

export interface Fade {
  alpha: number;
  hidden: boolean;
  /** When the running fade ends; null while none runs. */
  end: number | null;
}

export const newFade = (): Fade => ({ alpha: SOLID, hidden: false, end: null });

/** Returns the alpha at this time. A fade that is reversed goes on from the alpha that it has reached. */
export function stepFade(fade: Fade, hide: boolean, now: number): number {
  const from = hide ? SOLID : FADED;
  const to = hide ? FADED : SOLID;
  if (hide !== fade.hidden) {
    fade.hidden = hide;
    fade.end = now + FADE_MS - Math.trunc((Math.abs(fade.alpha - from) * FADE_MS) / (SOLID - FADED));
  }
  if (fade.end === null) return fade.alpha;
  if (now >= fade.end) {
    fade.alpha = to;
    fade.end = null;
  } else {
    fade.alpha = from + Math.trunc(((to - from) * (now - fade.end + FADE_MS)) / FADE_MS);
  }
  return fade.alpha;
}

export type RoofFades = (key: string, hide: boolean, now: number) => number;

/** The fades of all walls, by key. A wall that never hid the player has no state. */
export function createRoofFades(): RoofFades {
  const fades = new Map<string, Fade>();
  return (key, hide, now) => {
    if (hide && !fades.has(key)) fades.set(key, newFade());
    const fade = fades.get(key);
    return fade ? stepFade(fade, hide, now) : SOLID;
  };
}
