/** What the client of a joined game knows of one unit: whose side it is on, whose pet, and what its plate says. */
import { viewOf } from "../../lib/record.ts";
import { matchingRecord } from "../engine-records.ts";
import { REALM_UNIT_INFO, type RealmUnitInfo } from "../records/joined-units.ts";

export function parseRealmUnitInfo(bytes: ArrayBufferView): RealmUnitInfo {
  const unit = matchingRecord(REALM_UNIT_INFO, viewOf(bytes));
  if (!unit) throw new Error("invalid realm unit record");
  return unit;
}
