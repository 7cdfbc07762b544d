/** Parses the missiles in flight in a joined game. */
import { REALM_MISSILE_RECORD, type RealmMissileRecord } from "../records/joined-units.ts";
import { FIXED_SUBTILE } from "../values.ts";
import { parseRecords } from "./parse-records.ts";

/** All four coordinates are subtiles with their fractions. */
export interface JoinedMissile extends RealmMissileRecord {
  readonly x: number;
  readonly y: number;
}

export function parseRealmMissiles(bytes: ArrayBufferView, count: number): JoinedMissile[] {
  const truncated = "invalid client missile record span";
  // Stricter than `parseRecords`, which tolerates spare bytes at the end: here the length must
  // match the count exactly.
  if (bytes.byteLength !== count * REALM_MISSILE_RECORD.size) throw new RangeError(truncated);
  const faults = { truncated, invalid: "invalid client missile record" };
  return parseRecords(REALM_MISSILE_RECORD, bytes, count, faults).map((missile) => {
    const x = missile.preciseX / FIXED_SUBTILE;
    const y = missile.preciseY / FIXED_SUBTILE;
    // The new values must come after the spread, because they replace the record's fixed-point
    // preciseX and preciseY. Both pairs end up equal, in subtiles.
    return { ...missile, x, y, preciseX: x, preciseY: y };
  });
}
