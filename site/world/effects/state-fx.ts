/**
 * The overlays of what a unit is going through: loops while a state holds, and effects that play once when it gains
 * or loses a state or takes a hit.
 */
import type { OverlayEffect } from "../../engine/parsers/session-snapshot.ts";
import { framesAfter, type OverlayArt, overlayAge, readOverlayTable } from "../../formats/overlay-table.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { TRACE_TYPE, TRACED_HERO, table, traceLine } from "./effect-tables.ts";

/** Which unit is asked about, and what is known of it beyond the states that it has. */
interface StateHolder {
  readonly key?: string;
  readonly t?: number;
  /** Returns a counter that changes when a state is set again. */
  readonly seq?: (stateId: number) => number;
  /** The states held now, which spares asking about all others. */
  readonly active?: Iterable<number> | null;
  readonly monsterClass?: number;
}

/** An overlay that began at a tick; `type` is its `TRACE_TYPE`. */
interface Running {
  readonly row: OverlayArt;
  readonly start: number;
  readonly type: number;
}

interface StateFxUnit {
  readonly birth: number;
  /** By state id: when its loops began, and its set counter then. */
  held: Map<number, { readonly start: number; readonly counter: number }>;
  once: Running[];
}

/** The unit that is never forgotten. */
export const HERO_KEY = "hero";
/** Overlay rows by the high four bits of a hit class. */
const HIT_ROW: Readonly<Record<number, number>> = { 1: 54, 2: 81, 3: 36, 4: 1, 7: 147, 8: 21, 9: 113 };
/** Overlay rows by monster class. */
const CLASS_LOOP: Readonly<Record<number, number>> = { 242: 122, 543: 275, 704: 122 };

const loopEffect = (row: OverlayArt, ticks: number): OverlayEffect => ({
  ...row,
  age: overlayAge(row, ticks) % row.frames,
});

/** It is first drawn on the tick after its start, and begins with its second frame. */
function onceEffect({ row, start }: Running, t: number) {
  const age = overlayAge(row, t - start - 1);
  return t > start && age < row.frames ? [{ ...row, start, age }] : [];
}

/** Throws if a table can't be read. */
export function createStateFx(read: ReadAsset) {
  const overlays = readOverlayTable(read);
  const states = table(read, "states")
    .filter((row) => row.id)
    .map((row) => ({
      id: Number(row.id),
      loops: [row.overlay1, row.overlay2, row.overlay3, row.overlay4].flatMap((name) => overlays.named(name) ?? []),
      gain: overlays.named(row.castoverlay),
      loss: overlays.named(row.removerlay),
    }))
    .filter(({ loops, gain, loss }) => loops.length > 0 || gain || loss);
  const units = new Map<string, StateFxUnit>();
  let heroTick = 0;

  const unitOf = (key: string, birth: number) => getOrCreate(units, key, () => ({ birth, held: new Map(), once: [] }));
  const numberedRow = (row: number | undefined) => overlays.named(overlays.at(row ?? -1)?.name);

  function statesToAsk({ held }: StateFxUnit, active: Iterable<number> | null | undefined) {
    if (!active) return states;
    const ids = new Set([...active, ...held.keys()]);
    return ids.size === 0 ? [] : states.filter(({ id }) => ids.has(id));
  }

  function trace(lines: string[], key: string, t: number, loops: readonly Running[], once: readonly Running[]): void {
    const add = ({ type, row }: Running, position: number) =>
      lines.push(traceLine(t, key === HERO_KEY ? TRACED_HERO : key, type, row, position));
    for (const loop of loops) add(loop, ((t - loop.start) * loop.row.rate) % (loop.row.frames * 256));
    for (const effect of once) add(effect, Math.max(0, t - effect.start - 1) * effect.row.rate);
  }

  const tracker = {
    /** While it is a list, every update adds a line for each of the unit's overlays. */
    ov: null as string[] | null,
    /** The unit took a hit of this class at tick `t`. */
    hit(key: string, t: number, hitClass: number): void {
      const row = (hitClass & 0x0f) !== 0 && numberedRow(HIT_ROW[(hitClass & 0xf0) >> 4]);
      if (!row) return;
      const { once } = unitOf(key, t);
      if (!once.some((effect) => effect.row.name === row.name)) once.push({ row, start: t, type: TRACE_TYPE.once });
    },
    /** Returns the unit's effects at tick `t`. */
    update(
      has: (stateId: number) => boolean,
      { key = HERO_KEY, t = ++heroTick, seq, active, monsterClass = -1 }: StateHolder = {},
    ): OverlayEffect[] {
      const unit = unitOf(key, t);
      const loops: Running[] = [];
      const asked = statesToAsk(unit, active);
      // Several rows can share a state, and each has to see its gain or loss.
      const heldBefore = unit.held;
      unit.held = new Map();
      for (const state of asked) {
        const before = heldBefore.get(state.id);
        if (!has(state.id)) {
          if (before && state.loss) unit.once.push({ row: state.loss, start: t, type: TRACE_TYPE.once });
          continue;
        }
        if (!before && state.gain) unit.once.push({ row: state.gain, start: t, type: TRACE_TYPE.stateGain });
        const counter = seq?.(state.id) ?? 0;
        const start = before && (!seq || counter === before.counter) ? before.start : t;
        unit.held.set(state.id, { start, counter });
        for (const row of state.loops) loops.push({ row, start, type: TRACE_TYPE.stateLoop });
      }
      const classLoop = numberedRow(CLASS_LOOP[monsterClass]);
      if (classLoop) loops.push({ row: classLoop, start: unit.birth, type: TRACE_TYPE.classLoop });

      if (tracker.ov) trace(tracker.ov, key, t, loops, unit.once);
      unit.once = unit.once.filter(({ row, start }) => framesAfter(row, t - start - 1) < row.frames);
      return [
        ...loops.map(({ row, start }) => loopEffect(row, t - start)),
        ...unit.once.flatMap((effect) => onceEffect(effect, t)),
      ];
    },
    /** A looping overlay that has run for this many ticks; null if the row has no art. */
    loop(index: number, ticks: number): OverlayEffect | null {
      const row = numberedRow(index);
      return row && loopEffect(row, ticks);
    },
    /** Forgets all other units but the hero. */
    retain(keys: ReadonlySet<string>): void {
      for (const key of units.keys()) if (key !== HERO_KEY && !keys.has(key)) units.delete(key);
    },
  };
  return tracker;
}

export type StateFx = ReturnType<typeof createStateFx>;
