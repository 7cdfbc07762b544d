/** Decides, once per update, whether the character is due for an autosave. */

export interface AutosaveConditions {
  /** A local game is running. */
  readonly session: boolean;
  readonly named: boolean;
  /** The last autosave is still being written. */
  readonly inFlight: boolean;
  /** The game is drawn from packets. Its act is a placeholder until it is `joined`. */
  readonly fromPackets: boolean;
  readonly joined: boolean;
  /** Updates counted so far. */
  readonly ticks: number;
  readonly interval: number;
  readonly actChanged: boolean;
}

export function autosaveDue(conditions: AutosaveConditions): { readonly count: number; readonly due: boolean } {
  const { session, named, inFlight, fromPackets, joined, ticks, interval, actChanged } = conditions;
  if (!session || !named || inFlight || (fromPackets && !joined)) return { count: ticks, due: false };
  const count = ticks + 1;
  return { count, due: actChanged || count >= interval };
}
