/** Joins a game. */
import type { Shell } from "../../state/shell.ts";

export async function enterLocalRealm(_shell: Shell): Promise<void> {
  throw new Error("TODO(link)");
}
