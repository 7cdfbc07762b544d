/** The engine's rules for the sounds of a unit's modes, and its list that times and limits these sounds. */
import type { Engine } from "../../engine/engine.ts";
import type { ArgumentsOf } from "../../engine/exports/exports.ts";

const KIND = ["mode", "impact", "hit", "death", "attack", "weapon", "skill", "swing", "block", "kick"];

export interface ModeSoundRow {
  readonly row: number;
  /** A label for the log. */
  readonly kind: string;
  /** Ticks until it starts. */
  readonly delay: number;
}

export interface StartedSoundEntry {
  readonly handle: number;
  /** The row that was submitted, and the variant of it that the list chose. */
  readonly asked: number;
  readonly row: number;
  /** The tick at which the list began it. */
  readonly start: number;
}

/** Bits of the `flags` argument of `modeSounds`. */
export const ENTRY_FLAG = Object.freeze({ hero: 1, frozen: 4, state146: 8 });
/** Values of its `roll` argument: whether the engine may skip the sound at random. */
export const ROLL = Object.freeze({ none: -1, attackGate: -2 });

/** How the list names a unit. */
export const soundUnitKey = (type: number, id: number): number => (2 * (id >>> 0) + (type & 1) + 2) >>> 0;

type SoundEngine = Pick<Engine, "has" | "call">;

export function combatSoundEngine(engine: SoundEngine) {
  if (!engine.has("q9_client_unit_mode_sounds")) return null;
  const hasDelays = engine.has("q9_client_unit_mode_sound_delay_at");
  const readRows = (count: number) =>
    Array.from({ length: count >>> 0 }, (_, i) => {
      const word = engine.call("q9_client_unit_mode_sound_at", i);
      const delay = hasDelays ? engine.call("q9_client_unit_mode_sound_delay_at", i) : 0;
      return { row: word & 0xffff, kind: KIND[word >>> 16] ?? "mode", delay };
    });
  return {
    modeSounds: (...unit: ArgumentsOf<"q9_client_unit_mode_sounds">): ModeSoundRow[] =>
      readRows(engine.call("q9_client_unit_mode_sounds", ...unit)),
    impactSounds: (...unit: ArgumentsOf<"q9_client_unit_impact_sounds">): ModeSoundRow[] =>
      readRows(engine.call("q9_client_unit_impact_sounds", ...unit)),
    /** Null for an engine without the list. */
    queue: engine.has("q9_client_play_sound_pump") ? soundQueue(engine) : null,
  };
}

export type CombatSoundEngine = NonNullable<ReturnType<typeof combatSoundEngine>>;

const soundQueue = (engine: SoundEngine) => ({
  /** Returns the entry's handle; 0 when nothing was queued. */
  submit: (row: number, unitKey: number, delay = 0, flags = 0) =>
    engine.call("q9_client_play_sound_submit", row, unitKey, delay, flags, 0, 0),
  /** Starts the entries that are due. With `voices` 0 nothing can be heard, and nothing starts. */
  pump(now: number, voices: number): StartedSoundEntry[] {
    if (engine.has("q9_client_play_sound_voices")) engine.call("q9_client_play_sound_voices", voices);
    return Array.from({ length: engine.call("q9_client_play_sound_pump", now) }, (_, i) => {
      const field = (index: number) => engine.call("q9_client_play_sound_started", i, index);
      return { handle: field(0), asked: field(1), row: field(2), start: field(3) >>> 0 };
    });
  },
  /** 0 while the entry is still queued. */
  state: (handle: number) => engine.call("q9_client_play_sound_state", handle),
  hero: (unitKey: number) => engine.call("q9_client_play_sound_hero", unitKey),
  stamp: () => engine.call("q9_client_unit_mode_sound_stamp"),
  /** Empties the list, and starts its clock again. */
  reset: (lo = 0, hi = 0, pinned = 0) => engine.call("q9_client_play_sound_reset", lo, hi, pinned),
  // The page doesn't call these two: the sound player itself reports the ends of what it has played.
  ended: (handle: number) => engine.call("q9_client_play_sound_ended", handle),
  busy: () => engine.call("q9_client_play_sound_busy") !== 0,
});
