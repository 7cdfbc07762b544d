/** The area that the hero of a joined game is in, and when its ambience and its song change. */
import type { RealmWorldState } from "../engine/records/joined-game.ts";
import type { JoinedPlayer } from "../online/protocol/players.ts";

const NO_LEVEL = -1;

/** The level of the hero's room, else that of the last room revealed, else -1. */
export const realmAreaLevel = (
  player: Pick<JoinedPlayer, "clientRoomLevel"> | null,
  world: Pick<RealmWorldState, "mapLevel"> | null,
): number => player?.clientRoomLevel || world?.mapLevel || NO_LEVEL;

export interface AreaAudioOptions {
  /** Read on every step; null while there is no music player. */
  readonly music: { readonly activeLevel: number } | null;
  /** The engine's rule: the old song carries on over a short crossing. */
  musicDue(level: number, activeLevel: number, changedTick: number, tick: number): boolean;
  playMusic(level: number): void;
  /** Called on every step. */
  followAmbience(level: number): void;
}

export interface RealmAreaAudio {
  /** Once a client frame. */
  step(level: number, tick: number): void;
}

/** One for each game. */
export function createRealmAreaAudio(options: AreaAudioOptions): RealmAreaAudio {
  let area = { level: NO_LEVEL, since: 0 };

  return {
    step(level, tick) {
      if (level < 0) return;
      if (level !== area.level) area = { level, since: tick };
      options.followAmbience(level);
      const { music } = options;
      if (music && options.musicDue(level, music.activeLevel, area.since, tick)) options.playMusic(level);
    },
  };
}
