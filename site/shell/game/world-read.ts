/** Keeps `shell.game.snapshot` current for a game that isn't joined: it is read from the engine, not from packets. */
import type { Engine, EngineModule } from "../../engine/engine.ts";
import type { SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { withWorldHeld } from "../../engine/session/read-snapshot.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { Session } from "../state/slices/game-state.ts";

const UNIT_KIND = Object.freeze({ npc: 1, hostile: 2 });

/** The exports that can change the world; a trailing `.*` stands for a whole family. */
const WORLD_WRITES = new RegExp(
  `^(${[
    "q9_session_(command_|create|set_|configure_|convert_).*",
    "q9_session_(tick|destroy|stash_insert|stash_clear|hotkey_assign|toggle_run|weapon_switch)",
    "q9_session_client_(packet|map_start)",
    "q9_drlg_init",
  ].join("|")})$`,
);

/** Wraps the engine's `ccall`, once, so that a world-changing call marks the snapshot as stale, whoever makes it. */
export function markWorldWrites(shell: Shell): void {
  const { module } = engineOf(shell);
  if ("marksWorld" in module.ccall) return;
  const { game } = shell;
  const call = module.ccall.bind(module);
  const marking: EngineModule["ccall"] = (...args) => {
    game.worldDirty ||= WORLD_WRITES.test(args[0]);
    return call(...args);
  };
  module.ccall = Object.assign(marking, { marksWorld: true });
}

export function readWorld(shell: Shell, session: Session): void {
  const { game } = shell;
  const engine = engineOf(shell);
  game.worldDirty = false;
  const began = perfT0();
  withWorldHeld(engine, () => {
    const snapshot = session.readSnapshot();
    markUnits(engine, snapshot);
    game.snapshot = snapshot;
    game.motion = session.motion();
  });
  perfT("snapshotRead", began);
}

/** A unit that the engine says nothing about keeps its defaults: every monster is hostile and nobody talks. */
function markUnits(engine: Engine, { entities }: SessionSnapshot): void {
  readUnitBytes(engine, "q9_session_unit_kinds", entities.length).forEach((kind, i) => {
    entities[i]!.npc = (kind & UNIT_KIND.npc) !== 0;
    entities[i]!.hostile = (kind & UNIT_KIND.hostile) !== 0;
  });
  readUnitBytes(engine, "q9_session_npc_speech_alerts", entities.length).forEach((alert, i) => {
    entities[i]!.speechPending = alert !== 0;
  });
}

const NO_BYTES = new Uint8Array(0);

/** Returns one byte for each of the first `count` units; fewer or none if the engine can't tell. */
function readUnitBytes(
  engine: Engine,
  name: "q9_session_unit_kinds" | "q9_session_npc_speech_alerts",
  count: number,
): Uint8Array {
  if (count === 0 || !engine.has(name)) return NO_BYTES;
  try {
    return engine.withScratch(count, (out) => {
      const written = engine.call(name, BigInt(out), count);
      return written > 0 ? engine.copy(out, Math.min(written, count)) : NO_BYTES;
    });
  } catch {
    return NO_BYTES;
  }
}
