/** The engine's rules for the sounds of missiles, and what the parts of the missile sounds share. */
import type { Engine } from "../../engine/engine.ts";
import type { SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import {
  MISSILE_BIRTH_RULE,
  MISSILE_REMOVAL_RULE,
  type MissileBirthRule,
  type MissileRemovalRule,
} from "../../engine/records/sounds.ts";

/** Two unsigned 32-bit words of the game's random number generator. */
export type Seed = readonly [low: number, high: number];

export type HeardEntity = Pick<SnapshotEntity, "id" | "type" | "kind" | "classId" | "x" | "y"> &
  Partial<Pick<SnapshotEntity, "hp" | "preciseX" | "preciseY">> & {
    readonly missile?: { readonly remaining: number } | null;
  };

/** Plays the travel sound of a class on behalf of a missile. */
export type PlayTravel = (id: number, classId: number) => void;

export function wasmMissileRules(engine: Engine) {
  const readWords = <T>(layout: { readonly size: number; read(view: DataView): T }, fill: (out: bigint) => void) =>
    engine.withScratch(layout.size, (out) => {
      fill(BigInt(out));
      return layout.read(engine.view(out, layout.size));
    });
  return {
    /** A `MISSILE_FIELD` of a class. A field that names a class is negative for none; one that names a row is 0. */
    field: (classId: number, field: number) => engine.call("q9_client_missile_field", classId, field) | 0,
    /** The row of a missile that was made and removed within one tick. */
    born: (classId: number) => engine.call("q9_client_missile_born_row", classId) | 0,
    birth: (classId: number): MissileBirthRule =>
      readWords(MISSILE_BIRTH_RULE, (out) => engine.call("q9_client_missile_birth", classId, out)),
    removal: (classId: number, ticks: number, own: boolean): MissileRemovalRule =>
      readWords(MISSILE_REMOVAL_RULE, (out) =>
        engine.call("q9_client_missile_removal", classId, ticks, Number(own), out),
      ),
    /** Whether the game's client has its own copy of this missile; without one it flies silently. */
    onClient: (id: number) =>
      !engine.has("q9_session_missile_on_client") || engine.call("q9_session_missile_on_client", id) !== 0,
    /** Draws a random number from the client's room of this missile. */
    cltRoll: (id: number) =>
      engine.has("q9_session_client_unit_roll") ? engine.call("q9_session_client_unit_roll", id) >>> 0 : 0,
    /** The missile's own seed, if it follows a random path. */
    boltSeed(id: number): Seed | null {
      if (!engine.has("q9_session_missile_bolt_seed")) return null;
      const word = (index: number) => engine.call("q9_session_missile_bolt_seed", id, index) >>> 0;
      const seed = [word(0), word(1)] as const;
      return seed.some(Boolean) ? seed : null;
    },
  };
}

export type MissileRules = ReturnType<typeof wasmMissileRules>;
