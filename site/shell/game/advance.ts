/** Advances the engine's game by the ticks that are due in one update. */
import { advanceRealmClientUnits } from "../joined/connection/client-frame.ts";
import { isConnected, sceneIsShown } from "../state/current-game.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { Session } from "../state/slices/game-state.ts";
import { guardSession } from "./session-lifecycle.ts";

/** Returns the ticks that ran: 0 or 1 by the clock, 1 when forced, 0 without a session or when it fails. */
export function advanceEngine(shell: Shell, forced: boolean): number {
  const { game } = shell;
  const { clock } = shell.loop;
  const { session } = game;
  game.localClientFrames = 0;
  if (!session) return 0;
  if (forced) clock.reset();
  const ticks = forced ? 1 : clock.ticksForUpdate();
  const ran = guardSession(shell, () => {
    for (let i = 0; i < ticks; i++) {
      tickSession(shell, session);
      if (sceneIsShown(shell)) game.localClientFrames += advanceRealmClientUnits(shell, true);
    }
    return ticks;
  });
  return ran ?? 0;
}

/** Runs one engine tick. An arrival in a new level is stamped here, so that it doesn't depend on a frame being drawn. */
export function tickSession(shell: Shell, session: Session): void {
  const { game, loop } = shell;
  loop.engineTicks++;
  session.tick(1);
  // The tick's packets may have ended the game. A joined game stamps its arrivals in client frames.
  if (!game.session || isConnected(shell)) return;
  const level = engineOf(shell).call("q9_session_player_level");
  if (level === game.entryBannerLevel) return;
  game.entryBannerLevel = level;
  game.entryBannerAt = loop.engineTicks;
}
