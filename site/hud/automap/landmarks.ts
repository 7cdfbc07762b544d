/** The automap's cells that come from no tile: objects such as shrines, and the prepared pictures of three towns. */
import type { LevelRect } from "../../engine/records/terrain.ts";
import type { Xy } from "../../lib/scene.ts";
import { SUBTILES_PER_TILE } from "../../world/terrain/projection.ts";

/** The point is the left column and bottom row of the art, in pixels of the full-size map. */
export interface Landmark extends Xy {
  readonly frame: number;
}

export type PictureFamily = "act2" | "act4" | "extn";

/** A grid of frames, each `w` × `h`; (dx, dy) leads from the level's centre to the first. */
interface TownPicture {
  readonly family: PictureFamily;
  readonly columns: number;
  readonly rows: number;
  readonly w: number;
  readonly h: number;
  readonly dx: number;
  readonly dy: number;
}

/** The town that is built from one of two maps. Its sheet has a picture of each. */
export const ACT2_TOWN = 40;
const ACT2_FIRST_MAP = 1;
const ACT2_SKIP: ReadonlySet<number> = new Set([0, 10, 15, 16, 19, 20, 25, 30, 35, 36, 39]);

export const TOWN_PICTURES: Readonly<Partial<Record<number, TownPicture>>> = {
  [ACT2_TOWN]: { family: "act2", columns: 5, rows: 4, w: 160, h: 100, dx: -453, dy: -119 },
  103: { family: "act4", columns: 2, rows: 2, w: 136, h: 90, dx: -133, dy: -40 },
  109: { family: "extn", columns: 3, rows: 2, w: 180, h: 170, dx: -250, dy: -15 },
};

const centreTile = (start: number, size: number) =>
  Math.trunc(start / SUBTILES_PER_TILE) + Math.trunc(Math.trunc(size / SUBTILES_PER_TILE) / 2);

/** Null for a level without a picture, and while the level's place or map is unknown. */
export function townPictureCells(
  levelId: number,
  rect: LevelRect,
  pickedFile: number | null,
): { family: PictureFamily; cells: Landmark[] } | null {
  const picture = TOWN_PICTURES[levelId];
  const hasTwoMaps = levelId === ACT2_TOWN;
  if (!picture || rect.w <= 0 || rect.h <= 0 || (hasTwoMaps && pickedFile === null)) return null;
  const { family, columns, rows, w, h, dx, dy } = picture;
  const [tileX, tileY] = [centreTile(rect.x, rect.w), centreTile(rect.y, rect.h)];
  const first = hasTwoMaps && pickedFile !== ACT2_FIRST_MAP ? columns * rows : 0;
  const cells = Array.from({ length: columns * rows }, (_, i) => ({
    frame: first + i,
    x: (tileX - tileY) * 8 + dx + (i % columns) * w,
    y: (tileX + tileY) * 4 + dy + Math.floor(i / columns) * h,
  }));
  return { family, cells: cells.filter(({ frame }) => !(hasTwoMaps && ACT2_SKIP.has(frame))) };
}

export interface MapObject extends Xy {
  readonly classId: number;
  readonly mode: number;
}

export const STASH_CLASS = 0x10b;

type Condition = (object: MapObject, actIndex: number, levelId: number) => boolean;

/** The classes that are on the map only at times. */
const SHOWN_WHEN: Readonly<Partial<Record<number, Condition>>> = {
  [STASH_CLASS]: (_object, actIndex) => actIndex === 2 || actIndex === 3,
  366: ({ mode }) => mode === 2,
  402: (_object, _actIndex, levelId) => levelId === 74,
};

/** `frame` is the class's value in objects.txt, 0 for none; `actIndex` counts from 0. */
export function automapObjectCell(
  object: MapObject,
  frame: number,
  actIndex: number,
  levelId: number,
): Landmark | null {
  if (frame === 0 || SHOWN_WHEN[object.classId]?.(object, actIndex, levelId) === false) return null;
  const { x, y } = object;
  return { frame, x: Math.trunc(((x - y) * 16) / 10) + 1, y: Math.trunc(((x + y) * 8) / 10) - 3 };
}
