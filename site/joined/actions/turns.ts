/**
 * The order of what the player does with his items, his weapons and his skills. What a click on an item means depends on
 * what those before it have done, so it waits until the server has answered them, and whatever he does next waits with it.
 */

/**
 * What a request is to change. A belt column is named by its slot in the lowest row. An item use leaves the hand and the
 * potions in the belt as they are.
 */
export type ItemSubject = "items" | "item use";
export type Subject = ItemSubject | "weapons" | "left skill" | "right skill" | `belt ${number}`;

/** In updates, of which a second has 60. Without an answer by then, the server has probably refused. */
const ANSWER_UPDATES = 60;
/** When a click has waited for so long and nothing has happened, nobody expects it to move an item any more. */
const PATIENCE_UPDATES = 600;

interface Deed {
  /** Infinity for one that never comes too late. */
  readonly since: number;
  readonly subject?: Subject | undefined;
  isReady(): boolean;
  act(): void;
}

/** A potion that waits for the one before holds up only its own column, and clicks on items. */
const holdsUp = (earlier: Deed, deed: Deed): boolean =>
  !earlier.subject?.startsWith("belt") || [earlier.subject, "items"].includes(deed.subject ?? "");

export type Turns = ReturnType<typeof createTurns>;

/** Time is counted in updates, since a page that stands still hears no answer. */
export function createTurns() {
  const requests = new Map<Subject, { readonly until: number; isAnswered(): boolean }>();
  const waiting: Deed[] = [];
  let isActing = false;
  let updates = 0;
  let answeredAt = 0;

  function isOpen(subject: Subject): boolean {
    const request = requests.get(subject);
    if (!request) return false;
    const isAnswered = request.isAnswered();
    if (isAnswered) answeredAt = updates;
    if (isAnswered || updates >= request.until) requests.delete(subject);
    return requests.has(subject);
  }

  const isNext = (deed: Deed, place: number): boolean =>
    !waiting.slice(0, place).some((earlier) => holdsUp(earlier, deed)) && deed.isReady();

  function take(deed: Deed): void {
    if (isActing || isNext(deed, waiting.length)) deed.act();
    else waiting.push(deed);
  }

  return {
    /** A request has gone out. It takes the place of the last one about the same subject. */
    ask: (subject: Subject, isAnswered: () => boolean, patience = ANSWER_UPDATES): void =>
      void requests.set(subject, { until: updates + patience, isAnswered }),
    forget: (subject: Subject): void => void requests.delete(subject),
    /** Whether the server has yet to answer the last request about one of these. */
    isOpen: (...subjects: readonly Subject[]): boolean => subjects.some(isOpen),
    /** The same, also for a request that is still waiting for its turn. */
    isDue: (...subjects: readonly Subject[]): boolean =>
      waiting.some(({ subject }) => subject && subjects.includes(subject)) || subjects.some(isOpen),

    waits: (): boolean => waiting.length > 0,
    /** Acts as soon as what came before has been done, and `isReady` says that enough of its outcome is known. */
    inTurn: (subject: Subject, act: () => void, isReady: () => boolean): void =>
      take({ since: updates, subject, isReady, act }),
    /** Acts as soon as what came before has gone out. */
    inOrder: (act: () => void, subject?: Subject): void =>
      take({ since: Number.POSITIVE_INFINITY, subject, isReady: () => true, act }),
    /** Drops what waits. */
    clear: (): void => void waiting.splice(0),
    /** Call on every update. */
    next(): void {
      updates++;
      for (let next = waiting.findIndex(isNext); next >= 0; next = waiting.findIndex(isNext)) {
        const [{ since, act }] = waiting.splice(next, 1) as [Deed];
        if (updates - Math.max(since, answeredAt) >= PATIENCE_UPDATES) continue;
        isActing = true;
        try {
          act();
        } finally {
          isActing = false;
        }
      }
    },
  };
}
