/** Parses the visual and sound effects of a joined game's units. */
import { REALM_UNIT_FX_RECORD, type RealmUnitFxRecord } from "../records/joined-units.ts";
import { parseRecords } from "./parse-records.ts";

export const parseRealmUnitFx = (bytes: ArrayBufferView, count: number): RealmUnitFxRecord[] =>
  parseRecords(REALM_UNIT_FX_RECORD, bytes, count, {
    truncated: "truncated unit effect records",
    invalid: "invalid unit effect record",
    isValid: ({ kind }) => kind >= 1 && kind <= 6,
  });
