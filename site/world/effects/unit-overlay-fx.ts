/** Plays the overlay that the server has set on a unit, once, from the tick at which the unit first carries it. */
import type { OverlayEffect } from "../../engine/parsers/session-snapshot.ts";
import { framesAfter, readOverlayTable } from "../../formats/overlay-table.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";

export interface CarriedOverlay {
  /** The unit's type and id. */
  readonly type: number;
  readonly id: number;
  /** A row of the overlay table. */
  readonly overlayId: number;
}

export type UnitOverlayEffect = OverlayEffect & Pick<CarriedOverlay, "type" | "id">;

/** Throws if the overlay table can't be read. */
export function createUnitOverlayFx(read: ReadAsset) {
  const overlays = readOverlayTable(read);
  let starts = new Map<string, number>();

  return {
    /** `carried` lists every unit that has an overlay at this tick; all others are forgotten. */
    update(tick: number, carried: readonly CarriedOverlay[]): UnitOverlayEffect[] {
      const earlier = starts;
      starts = new Map();
      return carried.flatMap(({ type, id, overlayId }) => {
        const row = overlays.at(overlayId);
        if (!row) return [];
        const key = `${type}:${id}:${overlayId}`;
        const start = earlier.get(key) ?? tick;
        starts.set(key, start);
        const age = framesAfter(row, tick - start);
        return age < row.frames ? [{ ...row, type, id, age }] : [];
      });
    },
  };
}

export type UnitOverlayFx = ReturnType<typeof createUnitOverlayFx>;
