/** Remembers the names of the townspeople's classes, so that the automap need not ask the engine on every frame. */

import { addEntry, useEntry } from "../lib/recently-used.ts";

export type NpcNameLabelCache = ReturnType<typeof createNpcNameLabelCache>;

/** Beyond `limit` names, the least recently used one is dropped. */
export function createNpcNameLabelCache(resolve: (classId: number) => string, limit = 512) {
  if (!Number.isInteger(limit) || limit < 1) throw new RangeError("NPC name cache limit must be positive");
  const labels = new Map<number, string>();
  return {
    get(classId: number): string {
      const kept = useEntry(labels, classId);
      if (kept !== undefined) return kept;
      const label = resolve(classId);
      addEntry(labels, classId, label, limit);
      return label;
    },
  };
}
