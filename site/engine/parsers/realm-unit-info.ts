/** What the client of a joined game knows of one unit: whose side it is on, whose pet, and what its plate says. */
import { viewOf } from "../../lib/record.ts";
import { REALM_UNIT_INFO, type RealmUnitInfo as RealmUnitInfoRecord } from "../records/joined-units.ts";

type Flag = "selectable" | "enemy" | "enemyIfHostile" | "isPet" | "petDead";

export type RealmUnitInfo = Omit<RealmUnitInfoRecord, Flag | "umods"> &
  Readonly<Record<Flag, boolean>> & { readonly umods: readonly number[] };

export function parseRealmUnitInfo(bytes: ArrayBufferView): RealmUnitInfo {
  const view = viewOf(bytes);
  if (!REALM_UNIT_INFO.matches(view)) throw new Error("invalid realm unit record");
  const unit = REALM_UNIT_INFO.read(view);
  return {
    ...unit,
    selectable: unit.selectable !== 0,
    enemy: unit.enemy !== 0,
    enemyIfHostile: unit.enemyIfHostile !== 0,
    isPet: unit.isPet !== 0,
    petDead: unit.petDead !== 0,
    umods: [...unit.umods],
  };
}
