/** Spreads the decoding of animations over several frames, without ever hiding a unit that is already on screen. */

/** Whether this frame has time for another decode. */
export type MayLoad = () => boolean;

const MAX_SHOWN_UNITS = 4096;

export function createLoadBudget(mayLoad: MayLoad | null | undefined, isLoaded: (animation: string) => boolean) {
  /** The animation that each unit showed last. */
  const shown = new Map<string | number, string>();
  return {
    /** Returns what the unit shows now: its last animation while the one it wants has to wait, null if it is new. */
    choose(unit: string | number, wanted: string): string | null {
      if (!mayLoad || isLoaded(wanted) || mayLoad()) return wanted;
      const last = shown.get(unit);
      if (last === undefined) return null;
      return isLoaded(last) ? last : wanted;
    },
    markShown(unit: string | number, animation: string): void {
      if (shown.size >= MAX_SHOWN_UNITS) shown.clear();
      shown.set(unit, animation);
    },
    reset: (): void => shown.clear(),
  };
}
