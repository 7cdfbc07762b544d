/** The players of the joined scene. */
import { joinedRenderState, realmPlayerGate, realmScenePlayers } from "../../joined/realm-player-state.ts";
import type { OtherPlayer } from "../../joined/view/realm-client-view.ts";
import type { JoinedPlayer } from "../../online/protocol/players.ts";
import { isConnected } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";
import { realmWorldData } from "./game-models.ts";

/** The own hero, while he can be drawn. */
export const drawnHero = ({ joined }: Shell): JoinedPlayer | null =>
  realmPlayerGate(joined.realmPlayerView) === "" ? joined.realmPlayerView : null;

/**
 * Asks the engine's client for the own hero, who is null until the server has placed him. The page doesn't call it: it
 * reads him once for each frame, into `joined.realmPlayerView`.
 */
export function readRealmPlayerView(shell: Shell): JoinedPlayer | null {
  const hero = isConnected(shell) ? protocolOf(shell)?.q9gsClientPlayerState() : null;
  return hero?.active ? hero : null;
}

/** Everybody but the own hero, ready to be drawn. */
export function realmOtherPlayers(shell: Shell): OtherPlayer[] {
  const { realmPlayerView: hero, realmRosterView: roster, realmWorldView: worldView } = shell.joined;
  if (!hero || !worldView) return [];
  const world = realmWorldData(shell);
  const tick = shell.game.snapshot.tick;
  return realmScenePlayers(roster, hero)
    .filter(({ guid }) => guid !== hero.guid)
    .map((player) => {
      const { guid, name, classId, x, y, preciseX = null, preciseY = null, clientRoomLevel } = player;
      const renderState = joinedRenderState(player, tick, worldView.act + 1, world.lookOf(guid));
      return { guid, name, classId, x, y, preciseX, preciseY, clientRoomLevel, renderState };
    });
}
