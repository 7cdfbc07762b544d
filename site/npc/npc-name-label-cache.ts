/** Remembers the names of the townspeople's classes, so that the automap need not ask the engine on every frame. */

import { createBoundedCache } from "../lib/bounded-cache.ts";

export type NpcNameLabelCache = ReturnType<typeof createNpcNameLabelCache>;

/** Beyond `limit` names, the least recently used one is dropped. */
export function createNpcNameLabelCache(resolve: (classId: number) => string, limit = 512) {
  if (!Number.isInteger(limit) || limit < 1) throw new RangeError("NPC name cache limit must be positive");
  const labels = createBoundedCache<string, number>({ limit });
  return { get: (classId: number): string => labels.get(classId) ?? labels.set(classId, resolve(classId)) };
}
