/** Sounds that the missiles of a joined game make. */
import { REALM_MISSILE_SOUND_RECORD, type RealmMissileSoundRecord } from "../records/joined-units.ts";
import { parseRecords } from "./parse-records.ts";

const NO_ROW = 0xffffffff;

export const parseRealmMissileSoundEvents = (bytes: ArrayBufferView, count: number): RealmMissileSoundRecord[] =>
  parseRecords(REALM_MISSILE_SOUND_RECORD, bytes, count, {
    truncated: "truncated missile sound records",
    invalid: "invalid client missile sound record",
    // One event outside 1 to 4, or one record without a sound row, makes the whole list throw with
    // that record's index; such records are not skipped.
    isValid: ({ event, soundRow }) => event >= 1 && event <= 4 && soundRow !== NO_ROW,
  });
