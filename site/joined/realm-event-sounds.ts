/** Feeds the player of event sounds (steps, pick-ups, gold) in a remote game, where no engine session does. */
import type { SessionSnapshot, SnapshotPlayer } from "../engine/parsers/session-snapshot.ts";

interface WalkingPlayer extends SnapshotPlayer {
  readonly mode: number;
  readonly classId: number;
  /** The steps follow the walk, never a run that a cast started. */
  readonly explicitMove: true;
}

/** Tells the hero's own pick-ups from those of other players. */
interface PickUpClues {
  readonly cursorId: number;
  readonly goldGained: boolean;
}

export interface FedEventSounds {
  update(snapshot: SessionSnapshot & { player: WalkingPlayer }, heroLevel: number, clues: PickUpClues): void;
  resetObjects(): void;
}

export interface RealmEventSoundFeed {
  /** Once a client frame. */
  tick(snapshot: SessionSnapshot, heroLevel: number, world: { readonly gold: number; readonly cursorId: number }): void;
  reset(): void;
}

export function createRealmEventSoundFeed(eventSounds: FedEventSounds): RealmEventSoundFeed {
  let lastGold: number | null = null;
  return {
    tick(snapshot, heroLevel, { gold, cursorId }) {
      const goldGained = lastGold !== null && gold > lastGold;
      lastGold = gold;
      const { mode, playerClass } = snapshot;
      const player: WalkingPlayer = { ...snapshot.player, mode, classId: playerClass, explicitMove: true };
      eventSounds.update({ ...snapshot, player }, heroLevel, { cursorId, goldGained });
    },
    reset() {
      lastGold = null;
      eventSounds.resetObjects();
    },
  };
}
