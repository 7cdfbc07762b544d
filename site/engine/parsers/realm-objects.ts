/** Parses the map objects of a joined game, which only the engine's client tracks, and who used them. */
import { viewOf } from "../../lib/record.ts";
import { REALM_OBJECT_EVENT, REALM_OBJECT_UNIT, type RealmObjectEvent } from "../records/joined-units.ts";
import type { ObjectPresentation } from "./object-presentations.ts";
import { parseRecords } from "./parse-records.ts";

export const OBJECT_UNIT_BYTES = REALM_OBJECT_UNIT.size;

export interface JoinedObject extends ObjectPresentation {
  /** Looping overlays of its own, and the client ticks each has run. */
  readonly overlays: readonly number[];
  /**
   * Entry i belongs to entry i of `overlays`; both are cut to the same count.
   */
  readonly overlayAges: readonly number[];
}

export const parseRealmObjectUnits = (bytes: ArrayBufferView, count: number): JoinedObject[] =>
  parseRecords(REALM_OBJECT_UNIT, bytes, count, { truncated: "truncated object unit records" }).map(
    ({ object, overlayCount, overlays, overlayAges }) => {
      // Checked before slicing, because `slice` would hide a bad count: -1 would quietly drop the
      // last slot, and 4 would return just the slots there are.
      if (overlayCount < 0 || overlayCount > 3) {
        throw new RangeError(`object ${object.id} reports ${overlayCount} overlays`);
      }
      return {
        ...object,
        overlays: overlays.slice(0, overlayCount),
        overlayAges: overlayAges.slice(0, overlayCount),
      };
    },
  );

export function parseRealmObjectEvents(bytes: ArrayBufferView, count: number): RealmObjectEvent[] {
  const { size, fields } = REALM_OBJECT_EVENT;
  // Versions are read ahead of `parseRecords` so that an unknown one is reported by its number
  // instead of as a truncated list. The loop ends at the shorter of the count and the bytes, which
  // leaves missing records for `parseRecords` to report.
  for (let at = 0; at < Math.min(count * size, bytes.byteLength); at += size) {
    const version = fields.version.get(viewOf(bytes), at);
    if (version !== fields.version.fixed) throw new Error(`object event version ${version}`);
  }
  return parseRecords(REALM_OBJECT_EVENT, bytes, count, { truncated: "truncated object event records" });
}
