/** Spreads the first decodes of new units over several frames, without ever hiding a unit that is already on screen. */

/** Whether this frame has time for another decode. */
export type MayLoad = () => boolean;

const MAX_SHOWN_UNITS = 4096;

export function createLoadBudget(mayLoad: MayLoad | null | undefined) {
  const shown = new Set<number>();
  return {
    /** True if the unit has to wait for a later frame. */
    defers: (id: number): boolean => !!mayLoad && !shown.has(id) && !mayLoad(),
    markShown(id: number): void {
      if (shown.size >= MAX_SHOWN_UNITS) shown.clear();
      shown.add(id);
    },
    reset: (): void => shown.clear(),
  };
}
