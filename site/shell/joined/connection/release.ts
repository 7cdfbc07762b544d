/** Ends a connection. */
import type { Shell } from "../../state/shell.ts";

export async function releaseRealmFlow(_shell: Shell, _options: { closeTransports?: boolean } = {}): Promise<void> {
  throw new Error("TODO(link)");
}

export async function releaseLocalRealm(_shell: Shell): Promise<void> {
  throw new Error("TODO(link)");
}
