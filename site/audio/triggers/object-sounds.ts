/** The sounds of map objects that come into sight or change their mode. */
import { OBJECT_MODE, UNIT_TYPE } from "../../engine/values.ts";
import { ANY_MODE, OBJECT_MODE_SOUNDS, OBJECT_SELECT_SOUNDS, SHARED_ROW_CLASSES } from "./object-mode-sounds.ts";
import type { PlayRow } from "./trigger-tables.ts";

/** A portal is heard opening although it didn't exist a tick before. */
const TOWN_PORTAL = 59;

export interface HeardObject {
  readonly id: number;
  readonly classId: number;
  readonly mode: number;
  readonly x: number;
  readonly y: number;
  readonly inClientRoom?: boolean;
}

/** Returns the row of an object's change of mode; 0 for none. */
export function objectModeRow(classId: number, lastMode: number | undefined, mode: number): number {
  if (mode === lastMode || (lastMode === undefined && classId !== TOWN_PORTAL)) return 0;
  if (SHARED_ROW_CLASSES.has(classId) && (lastMode ?? OBJECT_MODE.NU) > mode) return 0;
  return OBJECT_MODE_SOUNDS.get(classId)?.[mode] ?? 0;
}

/** Returns the row of an object that comes into sight; 0 for none. */
const sightRow = ({ classId, mode }: HeardObject): number =>
  OBJECT_SELECT_SOUNDS.get(classId)?.find((sound) => sound.mode === mode || sound.mode === ANY_MODE)?.row ?? 0;

export function createObjectSounds(play: PlayRow) {
  let modes = new Map<number, number>();
  /** Places, because an object gets a new id when the rooms around it are renumbered. */
  let inSight: ReadonlySet<string> = new Set();

  function start(id: number, row: number): void {
    if (row !== 0) play(row, { kind: "object", id, unitType: UNIT_TYPE.object, unitId: id });
  }

  return {
    update(objects: readonly HeardObject[]): void {
      const nowInSight = new Set<string>();
      for (const object of objects) {
        const { id, classId, mode, x, y, inClientRoom } = object;
        if (inClientRoom && OBJECT_SELECT_SOUNDS.has(classId)) {
          const place = `${x},${y}`;
          if (!inSight.has(place) && !nowInSight.has(place)) start(id, sightRow(object));
          nowInSight.add(place);
        }
        start(id, objectModeRow(classId, modes.get(id), mode));
      }
      inSight = nowInSight;
      modes = new Map(objects.map(({ id, mode }) => [id, mode]));
    },
    /** What is in sight goes on sounding. */
    reset(): void {
      modes.clear();
    },
  };
}
