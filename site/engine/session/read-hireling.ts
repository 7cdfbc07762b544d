/** Reads the companions that the session's hero has hired. */

import type { Engine } from "../engine.ts";
import { recordsAt } from "../engine-records.ts";
import { MOST_RECORDS } from "../records/limits.ts";
import { HIRELING_ROSTER_RECORD, type HirelingRosterRecord } from "../records/panels.ts";

export interface HirelingRosterEntry extends Readonly<HirelingRosterRecord> {
  readonly name: string;
  /** Only a joined game has it. */
  readonly lifePct?: number;
}

const DEAD = 1;
export const isDeadHireling = ({ flags }: Pick<HirelingRosterEntry, "flags">): boolean => (flags & DEAD) !== 0;

/** The page has no use for it: the server offers to raise a dead hireling. */
export const deadHireling = (roster: readonly HirelingRosterEntry[]): HirelingRosterEntry | null =>
  roster.find(isDeadHireling) ?? null;

export function readSessionHirelingRoster(engine: Engine): HirelingRosterEntry[] {
  if (!engine.has("q9_session_hireling_roster")) return [];
  const records = engine.tryScratch(4, (countOut) => {
    const first = engine.address("q9_session_hireling_roster", BigInt(countOut));
    const length = engine.view(countOut, 4).getUint32(0, true);
    if (first === 0 || length > MOST_RECORDS.q9_session_hireling_roster) return [];
    return recordsAt(engine, HIRELING_ROSTER_RECORD, first, length);
  });
  return (records ?? []).map((record) => ({
    ...record,
    name: engine.text("q9_lang_string_by_index", record.nameId),
  }));
}
