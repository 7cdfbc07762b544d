import { orNull } from "../../lib/errors.ts";
import type { Shell } from "./shell.ts";

/** Uses the browser's localStorage; null when there is none, or it refuses. */
export function withStorage<T>({ page }: Shell, use: (storage: Storage) => T): T | null {
  return orNull(() => page.storage && use(page.storage));
}
