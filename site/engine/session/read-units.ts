/** Reads the session's units and joins the engine's side lists to them: positions, facings, hits and animations. */
import type { Engine } from "../engine.ts";
import { parseMonsterAnimations } from "../parsers/monster-animations.ts";
import { parseRecords } from "../parsers/parse-records.ts";
import { parseHitPackets, parseUnitCoords, parseUnitFacings } from "../parsers/session-side-records.ts";
import type { SnapshotEntity } from "../parsers/session-snapshot.ts";
import { parseSessionUnits } from "../parsers/session-world.ts";
import { MISSILE_ANIMATION_RECORD } from "../records/sprites.ts";
import { UNIT_TYPE, unitKey } from "../values.ts";
import { readList } from "./read-list.ts";

/** A unit while it is being read; `normalizeSnapshot` fills in what is still missing. */
export type UnitDraft = Pick<SnapshotEntity, "id" | "type" | "classId" | "mode" | "x" | "y" | "kind"> & {
  -readonly [Field in keyof SnapshotEntity]?: SnapshotEntity[Field];
};

export function readUnits(engine: Engine, tick: number): UnitDraft[] {
  const units: UnitDraft[] = readList(engine, "q9_session_units", parseSessionUnits);
  if (engine.has("q9_session_unit_coords") && engine.has("q9_session_unit_coord_count")) addCoords(engine, units);
  addFacings(engine, units);
  if (engine.has("q9_session_hit_packets")) addHits(engine, units);
  if (engine.has("q9_session_monster_animations")) addMonsterAnimations(engine, units, tick);
  if (engine.has("q9_session_missile_animations")) addMissileAnimations(engine, units);
  return units;
}

// Coordinates and facings are listed in the order of the units; a record with another id is skipped.

function addCoords(engine: Engine, units: UnitDraft[]): void {
  readList(engine, "q9_session_unit_coords", parseUnitCoords).forEach((point, i) => {
    const unit = units[i];
    if (!point || unit?.id !== point.id) return;
    unit.preciseX = point.x;
    unit.preciseY = point.y;
  });
}

function addFacings(engine: Engine, units: UnitDraft[]): void {
  readList(engine, "q9_session_unit_facings", parseUnitFacings).forEach((facing, i) => {
    const unit = units[i];
    if (unit?.id === facing.id) Object.assign(unit, facing);
  });
}

function addHits(engine: Engine, units: UnitDraft[]): void {
  const hits = new Map(
    readList(engine, "q9_session_hit_packets", parseHitPackets).map((hit) => [unitKey(hit.type, hit.id), hit]),
  );
  if (hits.size === 0) return;
  for (const unit of units) {
    const hit = hits.get(unitKey(unit.type, unit.id));
    if (!hit) continue;
    unit.hitPacket = true;
    unit.hitPacketClass = hit.hitClass;
  }
}

const byId = <T extends { readonly id: number }>(records: readonly T[]) =>
  new Map(records.map((record) => [record.id, record]));

function addMonsterAnimations(engine: Engine, units: UnitDraft[], tick: number): void {
  const animations = byId(readList(engine, "q9_session_monster_animations", parseMonsterAnimations));
  for (const unit of units) {
    const animation = unit.type === UNIT_TYPE.monster && animations.get(unit.id);
    if (animation) unit.animation = { ...animation, gameFrame: tick };
  }
}

const parseMissileAnimations = (bytes: ArrayBufferView, count: number) =>
  parseRecords(MISSILE_ANIMATION_RECORD, bytes, count, { truncated: "truncated missile animation records" });

function addMissileAnimations(engine: Engine, units: UnitDraft[]): void {
  const missiles = byId(readList(engine, "q9_session_missile_animations", parseMissileAnimations));
  for (const unit of units) {
    if (unit.type === UNIT_TYPE.missile) unit.missile = missiles.get(unit.id) ?? null;
  }
}
