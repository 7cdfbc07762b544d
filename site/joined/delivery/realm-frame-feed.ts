/**
 * Feeds the server's packets to the engine's client and reads the units back. A server sends many deliveries a tick and
 * a read builds a record for every unit, so a running game is read at most once a tick.
 */
import { TICK_MS } from "../../lib/game-tick.ts";
import type { EngineProtocol } from "../../online/protocol/engine-protocol.ts";
import type { JoinedMonster } from "../../online/protocol/monsters.ts";
import type { JoinedPlayer } from "../../online/protocol/players.ts";

const REALM_READ_MAX_AGE_MS = TICK_MS;

export type FeedProtocol = Pick<
  EngineProtocol,
  "q9gsClientPlayerFeed" | "q9gsClientPlayerState" | "q9gsClientPlayers" | "q9gsClientMonsters"
>;

export interface UnitViews {
  /** This client's hero. */
  readonly state: JoinedPlayer | null;
  readonly players: readonly JoinedPlayer[];
  readonly monsters: readonly JoinedMonster[];
}

export interface FeedResult extends UnitViews {
  /** The engine's result for the delivery. */
  readonly applied: number;
  /** False when the views are the ones that the caller passed in. */
  readonly read: boolean;
}

export interface RealmFrameFeed {
  /** `live`: the scene is up, so `current` may be a little out of date. Throws when the engine refuses the bytes. */
  feed(protocol: FeedProtocol, bytes: Uint8Array, held?: { live: boolean; current?: UnitViews }): FeedResult;
  readonly stats: { readonly chunks: number; readonly reads: number };
}

function applyPackets(protocol: FeedProtocol, bytes: Uint8Array): number {
  const applied = protocol.q9gsClientPlayerFeed(bytes);
  if (applied < 0) throw new Error(`Q9GS player state stream rejected server data (${applied})`);
  return applied;
}

function applyRealmPlayerFrame(protocol: FeedProtocol, bytes: Uint8Array): Omit<FeedResult, "read"> {
  const applied = applyPackets(protocol, bytes);
  const state = protocol.q9gsClientPlayerState();
  return {
    applied,
    state: state?.active ? state : null,
    players: protocol.q9gsClientPlayers(),
    monsters: protocol.q9gsClientMonsters(),
  };
}

export function createRealmFrameFeed({ now }: { readonly now: () => number }): RealmFrameFeed {
  const stats = { chunks: 0, reads: 0 };
  let readAt = Number.NEGATIVE_INFINITY;
  return {
    stats,
    feed(protocol, bytes, { live, current } = { live: false }) {
      stats.chunks++;
      const at = now();
      if (live && current && at - readAt < REALM_READ_MAX_AGE_MS) {
        return { ...current, applied: applyPackets(protocol, bytes), read: false };
      }
      const result = applyRealmPlayerFrame(protocol, bytes);
      readAt = at;
      stats.reads++;
      return { ...result, read: true };
    },
  };
}
