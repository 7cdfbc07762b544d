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

export function createObjectSounds(play: PlayRow) {
  let modes = new Map<number, number>();
  const inSight = new Set<number>();
  /** Kept by position, because an object gets a new id when the rooms around it are renumbered. */
  const soundedPlaces = new Set<string>();

  function firstSightRow({ id, classId, mode, x, y, inClientRoom }: HeardObject): number {
    const sounds = OBJECT_SELECT_SOUNDS.get(classId);
    if (!sounds || (inClientRoom && inSight.has(id))) return 0;
    const place = `${x},${y}`;
    if (!inClientRoom) {
      inSight.delete(id);
      soundedPlaces.delete(place);
      return 0;
    }
    inSight.add(id);
    if (soundedPlaces.has(place)) return 0;
    soundedPlaces.add(place);
    return sounds.find((sound) => sound.mode === mode || sound.mode === ANY_MODE)?.row ?? 0;
  }

  return {
    update(objects: readonly HeardObject[]): void {
      for (const object of objects) {
        const { id, classId, mode } = object;
        for (const row of [firstSightRow(object), objectModeRow(classId, modes.get(id), mode)]) {
          if (row !== 0) play(row, { kind: "object", id, unitType: UNIT_TYPE.object, unitId: id });
        }
      }
      modes = new Map(objects.map(({ id, mode }) => [id, mode]));
    },
    reset(): void {
      modes.clear();
      inSight.clear();
      soundedPlaces.clear();
    },
  };
}
