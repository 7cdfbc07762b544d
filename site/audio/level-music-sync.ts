/**
 * Keeps the music in step with the level: merges repeated level changes into one song request at a time, and waits
 * before retrying a song that failed.
 */
import { createLatest } from "../lib/latest.ts";
import { isTimeFor, retryTime } from "../lib/memo.ts";

export function createLevelMusicSync<Result>(playLevel: (levelId: number) => Promise<Result | null>) {
  interface Request {
    readonly levelId: number;
    readonly promise: Promise<Result | null>;
    /** The player has been asked. */
    invoked: boolean;
  }
  const NO_FAILURE = { levelId: -1, retryAt: 0 };
  const nothing = Promise.resolve(null);

  let activeLevel = -1;
  /** Only the newest request changes anything here; it is pending until it has. */
  const latest = createLatest();
  let pending: Request | null = null;
  let failure = NO_FAILURE;

  function request(levelId: number): Promise<Result | null> {
    const signal = latest.begin();
    const settle = (change: () => void) => {
      if (signal.aborted) return;
      pending = null;
      change();
    };
    const play = async () => {
      if (signal.aborted) return null;
      entry.invoked = true;
      try {
        const result = await playLevel(levelId);
        settle(() => {
          failure = NO_FAILURE;
          if (result !== null) activeLevel = levelId;
        });
        return result;
      } catch (error) {
        settle(() => {
          failure = { levelId, retryAt: retryTime() };
        });
        throw error;
      }
    };
    const entry: Request = { levelId, invoked: false, promise: Promise.resolve().then(play) };
    pending = entry;
    return entry.promise;
  }

  return {
    /** Requests a level's song, unless it is playing, loading or has just failed. Null when nothing started. */
    sync(levelId: number, { force = false }: { readonly force?: boolean } = {}): Promise<Result | null> {
      if (!Number.isInteger(levelId) || levelId < 0) {
        return Promise.reject(new TypeError("retail level id must be a non-negative integer"));
      }
      if (!force && levelId === activeLevel) {
        const dropped = pending;
        if (dropped) latest.end();
        pending = null;
        // Another song is loading: only a newer request keeps this one playing.
        return dropped?.invoked ? request(levelId) : nothing;
      }
      if (pending?.levelId === levelId) return pending.promise;
      if (!force && levelId === failure.levelId && !isTimeFor(failure.retryAt)) return nothing;
      return request(levelId);
    },
    /** Forgets what plays, for a new game. */
    reset(): void {
      latest.end();
      activeLevel = -1;
      pending = null;
      failure = NO_FAILURE;
    },
    /** The level whose song was taken up last; −1 for none. */
    get activeLevel() {
      return activeLevel;
    },
  };
}
