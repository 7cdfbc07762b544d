/** Spreads the decoding of animations over several frames, without ever hiding a unit that is already on screen. */
import { lacksFile } from "../../lib/memo.ts";

/** Whether this frame has time for another decode. */
export type MayLoad = () => boolean;

const MAX_SHOWN_UNITS = 4096;

export function createLoadBudget(mayLoad: MayLoad | null | undefined, isLoaded: (animation: string) => boolean) {
  /** The animation that each unit showed last. */
  const shown = new Map<string | number, string>();
  return {
    /**
     * Returns what the unit shows now. While the animation that it wants has to wait for time or for a file, that is the
     * first loaded one of those that look like it, or else its last. A new unit may show nothing until there is time.
     */
    choose(
      unit: string | number,
      wanted: string,
      load: () => void,
      similar = (): readonly string[] => [],
    ): string | null {
      if (!mayLoad || isLoaded(wanted)) return wanted;
      const hasTime = mayLoad();
      if (hasTime && !lacksFile(load)) return wanted;
      const last = similar().find(isLoaded) ?? shown.get(unit);
      if (last !== undefined && isLoaded(last)) return last;
      return hasTime || last !== undefined ? wanted : null;
    },
    markShown(unit: string | number, animation: string): void {
      if (shown.size >= MAX_SHOWN_UNITS) shown.clear();
      shown.set(unit, animation);
    },
    reset: (): void => shown.clear(),
  };
}
