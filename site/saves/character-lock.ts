/**
 * Keeps two tabs from playing the same character, where each tab's autosave would overwrite the other's progress. The
 * browser releases a tab's lock however the tab ends.
 */

export interface CharacterLock {
  /** Locks this character in place of the last one. Resolves false when another tab holds it. */
  claim(name: string): Promise<boolean>;
  release(): Promise<void>;
}

/** Where the browser has no locks, or refuses them, every claim succeeds. */
export function createCharacterLock(locks: LockManager | undefined): CharacterLock {
  let held: { readonly name: string; release(): Promise<unknown> } | null = null;
  let lastChange: Promise<unknown> = Promise.resolve();

  /** Claims and releases run one after another, so that a tab never competes with itself. */
  function inTurn<T>(change: () => Promise<T>): Promise<T> {
    const done = lastChange.then(change);
    lastChange = done;
    return done;
  }

  async function release(): Promise<void> {
    await held?.release();
    held = null;
  }

  async function claim(name: string): Promise<boolean> {
    if (!locks || held?.name === name) return true;
    await release();
    return new Promise((answer) => {
      const hold = (lock: Lock | null) => {
        answer(lock !== null);
        if (!lock) return;
        // The lock is held until this promise resolves.
        return new Promise<void>((unlock) => {
          held = {
            name,
            release() {
              unlock();
              return released;
            },
          };
        });
      };
      const released: Promise<unknown> = locks
        .request(`ashloom-character:${name}`, { ifAvailable: true }, hold)
        .catch(() => answer(true));
    });
  }

  return { claim: (name) => inTurn(() => claim(name)), release: () => inTurn(release) };
}
