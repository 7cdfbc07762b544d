/** The client's frame. */
import type { Shell } from "../../state/shell.ts";

export function advanceRealmClientUnits(_shell: Shell, _forced: boolean): number {
  throw new Error("TODO(link)");
}
