/** The one object through which the shell creates, advances and reads a single-player game in the engine. */

import { parsePlayerCoords, parseSessionMotion } from "../../engine/parsers/session-side-records.ts";
import { readOptional } from "../../engine/session/read-list.ts";
import { readSessionSnapshot, withWorldHeld } from "../../engine/session/read-snapshot.ts";
import { ITEM_MODE } from "../../engine/values.ts";
import { realmInput } from "../joined/action-sender.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import { pumpLocalGame } from "../state/slices/connection-state.ts";
import type { Session } from "../state/slices/game-state.ts";
import { addUnitOverlays } from "./session-overlays.ts";

/** Returns null while the engine isn't ready, and for an engine that can't host a game. */
export function sessionAdapter(shell: Shell): Session | null {
  if (!engineIsReady(shell)) return null;
  const engine = engineOf(shell);
  if (!engine.has("q9_session_create") || !engine.has("q9_session_snapshot")) return null;
  const { game } = shell;
  const readSnapshot = () => readSessionSnapshot(engine, (units, tick) => addUnitOverlays(shell, units, tick));

  return {
    create({ seed, difficulty, act0, level }, playerClass = 0) {
      engine.call("q9_session_create_stream", 0);
      engine.call("q9_session_join_units", Number(game.localRealm));
      engine.call("q9_session_join_reveal", game.localRealm ? game.joinReveal : 0);
      const made = engine.call("q9_session_create_class", seed, difficulty, act0, level, playerClass);
      if (made === 0) return 0;
      game.heroBorn = Date.now();
      engine.call("q9_session_client_map_start");
      engine.call("q9_client_npc_speech_reset");
      return made;
    },
    createFromSave: ({ bytes, born }, difficulty) =>
      engine.withBytes(bytes, (file) => {
        engine.call("q9_session_join_units", Number(game.localRealm));
        const error = engine.call("q9_session_create_from_save", BigInt(file), bytes.length, difficulty);
        if (error !== 0) return error;
        game.heroBorn = born;
        engine.call("q9_session_client_map_start");
        return 0;
      }),
    tick(ticks) {
      game.worldDirty = true;
      const result = shell.automation.tickWorker?.tick(ticks) ?? engine.call("q9_session_tick", ticks);
      pumpLocalGame(shell);
      // A fight wears down what the hero has on.
      for (const item of game.snapshot.items)
        if (item.mode === ITEM_MODE.worn) shell.items.propertyCache.delete(item.id);
      return result;
    },
    playerCoords: () => readOptional(engine, "q9_session_player_coords", parsePlayerCoords),
    motion: () => readOptional(engine, "q9_session_motion", parseSessionMotion) ?? {},
    snapshot: () => withWorldHeld(engine, readSnapshot),
    readSnapshot,
    level: () =>
      engine.has("q9_session_snapshot_level") ? engine.call("q9_session_snapshot_level") : readSnapshot().level,
    move(x, y) {
      const hero = game.snapshot.player;
      return Number(realmInput(shell).step(x - hero.x, y - hero.y));
    },
    pickup: (itemId) => Number(realmInput(shell).pickUp(itemId)),
    useItem(itemId) {
      const result = engine.call("q9_session_command_use_item", itemId);
      shell.items.propertyCache.delete(itemId);
      return result;
    },
    useItemAction(targetId, useId) {
      const result = engine.call("q9_session_command_use_item_action", targetId, useId);
      shell.items.propertyCache.clear();
      return result;
    },
    destroy: () => void engine.call("q9_session_destroy"),
  };
}
