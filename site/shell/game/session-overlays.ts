/** Adds overlays to the units of a game that isn't joined: those the server sets, and those of states and hits. */

import type { Engine } from "../../engine/engine.ts";
import { parseUnitOverlays, parseUnitStates } from "../../engine/parsers/session-side-records.ts";
import { readList } from "../../engine/session/read-list.ts";
import type { UnitDraft } from "../../engine/session/read-units.ts";
import { MONSTER_MODE, UNIT_TYPE, unitKey } from "../../engine/values.ts";
import { groupBy } from "../../lib/group-by.ts";
import type { StateFx } from "../../world/effects/state-fx.ts";
import type { UnitOverlayFx } from "../../world/effects/unit-overlay-fx.ts";
import { engineOf, type Shell } from "../state/shell.ts";

/** A monster enters these modes by being hit. */
const HIT_MODES: readonly number[] = [MONSTER_MODE.DT, MONSTER_MODE.GH, MONSTER_MODE.KB];

export function addUnitOverlays(shell: Shell, units: readonly UnitDraft[], tick: number): void {
  const engine = engineOf(shell);
  const { unitOverlayFx, stateFx } = shell.chrome;
  if (unitOverlayFx && engine.has("q9_session_unit_overlays")) addServerOverlays(engine, unitOverlayFx, units, tick);
  if (stateFx && engine.has("q9_session_unit_states")) addStateOverlays(shell, stateFx, units, tick);
}

function addServerOverlays(engine: Engine, overlayFx: UnitOverlayFx, units: readonly UnitDraft[], tick: number): void {
  const effects = overlayFx.update(tick, readList(engine, "q9_session_unit_overlays", parseUnitOverlays));
  const byUnit = new Map(effects.map((effect) => [unitKey(effect.type, effect.id), effect]));
  for (const unit of units) {
    const overlay = byUnit.get(unitKey(unit.type, unit.id));
    if (overlay) unit.overlay = overlay;
  }
}

function addStateOverlays(shell: Shell, stateFx: StateFx, units: readonly UnitDraft[], tick: number): void {
  const { game } = shell;
  const engine = engineOf(shell);
  const statesByUnit = groupBy(readList(engine, "q9_session_unit_states", parseUnitStates), ({ type, id }) =>
    unitKey(type, id),
  );
  const monsters = units.filter(({ type }) => type === UNIT_TYPE.monster);
  for (const monster of monsters) {
    const key = unitKey(monster.type, monster.id);
    const hitClass = newHitClass(monster, game.monsterHitMode.get(key));
    if (hitClass !== undefined) stateFx.hit(key, tick, hitClass);
    const states = new Set(statesByUnit.get(key)?.map(({ stateId }) => stateId));
    if (states.size > 0) monster.states = states;
    monster.stateOverlays = stateFx.update((state) => states.has(state), {
      key,
      t: tick,
      seq: (state) => engine.call("q9_session_state_set_seq", monster.type, monster.id, state),
      active: states,
      monsterClass: monster.classId,
    });
  }
  game.monsterHitMode = new Map(monsters.map((monster) => [unitKey(monster.type, monster.id), monster.mode]));
  stateFx.retain(new Set(game.monsterHitMode.keys()));
}

/** Returns the class of a hit that the monster took since the last read, if it took one. */
function newHitClass({ mode, hitPacketClass, lastHitClass }: UnitDraft, lastMode?: number): number | undefined {
  const staggered = lastMode !== undefined && lastMode !== mode && HIT_MODES.includes(mode);
  return hitPacketClass ?? (staggered ? lastHitClass : undefined);
}
