/**
 * The states of the question before a character is deleted. It stays up until the deletion and the new listing have both
 * settled, so that a deleted character can't be picked from a stale list. `onDelete` tells the player why one failed.
 */

/** The notice that takes the question's place when the realm's connection is gone. */
const DELETE_REFUSED_STRING = 5211;

export type OnDelete = (name: string) => Promise<{ readonly status: string }>;
export type DeleteState = "idle" | "armed" | "pending" | "notice";

const IDLE = {
  state: "idle" as DeleteState,
  /** Whom the question is about; "" while it is closed. */
  name: "",
  /** The string index of the notice that is up, or 0. */
  notice: 0,
};

export type DeleteConfirmFlow = ReturnType<typeof createDeleteConfirmFlow>;

/** `connected` is given only for the realm's list. */
export function createDeleteConfirmFlow(onDelete: OnDelete, connected?: () => boolean) {
  const enter = (next: Partial<typeof IDLE>) => Object.assign(flow, next);

  const flow = {
    ...IDLE,
    /** The screen's own controls don't respond. */
    get blocked(): boolean {
      return flow.state !== "idle";
    },
    /** Opens the question; false while it is blocked. */
    arm(name: string): boolean {
      if (flow.blocked) return false;
      enter({ state: "armed", name });
      return true;
    },
    /** Answers NO; false while a deletion runs or no question is up. */
    cancel(): boolean {
      if (flow.state !== "armed") return false;
      enter(IDLE);
      return true;
    },
    dismissNotice(): boolean {
      if (flow.state !== "notice") return false;
      enter(IDLE);
      return true;
    },
    /** Answers YES. Resolves true once the character is deleted and the listing refreshed. */
    async confirm(): Promise<boolean> {
      if (flow.state !== "armed") return false;
      if (connected?.() === false) {
        enter({ ...IDLE, state: "notice", notice: DELETE_REFUSED_STRING });
        return false;
      }
      enter({ state: "pending" });
      try {
        return (await onDelete(flow.name)).status === "deleted";
      } finally {
        enter(IDLE);
      }
    },
  };
  return flow;
}
