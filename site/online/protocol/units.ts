/** Where a unit of the joined game stands and how much life it has, as far as the engine's client knows. */
import { recordAt } from "../../engine/engine-records.ts";
import { UNIT_LIFE, UNIT_PRECISE, type UnitLife } from "../../engine/records/joined-units.ts";
import { FIXED_SUBTILE } from "../../engine/values.ts";
import type { ProtocolMemory } from "./memory.ts";

/** Subtiles with their fractions; absent while the unit's room is not active. */
export interface PrecisePlace {
  readonly preciseX?: number;
  readonly preciseY?: number;
}

export function preciseOf({ engine, composer }: ProtocolMemory, unitType: number, guid: number): PrecisePlace {
  if (!engine.has("q9_realm_client_unit_precise")) return {};
  if (engine.call("q9_realm_client_unit_precise", unitType, guid, composer) === 0) return {};
  const place = recordAt(engine, UNIT_PRECISE, Number(composer));
  return place ? { preciseX: place.x / FIXED_SUBTILE, preciseY: place.y / FIXED_SUBTILE } : {};
}

export function lifeOf({ engine, composer }: ProtocolMemory, unitType: number, guid: number): Partial<UnitLife> {
  if (!engine.has("q9_realm_client_unit_life")) return {};
  if (engine.call("q9_realm_client_unit_life", unitType, guid, composer) === 0) return {};
  return recordAt(engine, UNIT_LIFE, Number(composer)) ?? {};
}
