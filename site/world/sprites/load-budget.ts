/** Spreads the decoding of animations over several frames, without ever hiding a unit that is already on screen. */
import { lacksFile } from "../../lib/memo.ts";

/** Whether this frame has time for another decode. */
export type MayLoad = () => boolean;

/** Without a frame it shows the one of this moment. */
interface Shown {
  readonly animation: string;
  readonly frame?: number;
}

const MAX_SHOWN_UNITS = 4096;

export function createLoadBudget(mayLoad: MayLoad | null | undefined, isLoaded: (animation: string) => boolean) {
  /** What each unit showed last. */
  const shown = new Map<string | number, Shown>();
  /** The animations for which there is no art. */
  const missing = new Set<string>();
  return {
    /**
     * Returns what the unit shows now. While the animation that it wants has to wait for time or for a file, that is the
     * first loaded one of those that look like it, or else its last picture: a fallen monster mustn't stand up again. A
     * new unit may show nothing until there is time.
     */
    choose(
      unit: string | number,
      wanted: string,
      load: () => void,
      similar = (): readonly string[] => [],
    ): Shown | null {
      if (!mayLoad || isLoaded(wanted)) return { animation: wanted };
      const hasTime = mayLoad();
      if (hasTime && !lacksFile(load) && !isLoaded(wanted)) missing.add(wanted);
      if (isLoaded(wanted) || missing.has(wanted)) return { animation: wanted };
      const near = similar().find(isLoaded);
      if (near !== undefined) return { animation: near };
      const last = shown.get(unit);
      if (last && isLoaded(last.animation)) return last;
      return hasTime || last ? { animation: wanted } : null;
    },
    markShown(unit: string | number, animation: string, frame: number): void {
      if (shown.size >= MAX_SHOWN_UNITS) shown.clear();
      shown.set(unit, { animation, frame });
    },
    reset: (): void => shown.clear(),
  };
}
