/** What the last terrain pass drew, for scripts. */
import type { Shell } from "../state/shell.ts";

export const terrainProbes = ({ terrain }: Shell) => ({
  read: {
    terrainEvidence: () => ({
      drawn: 0,
      missing: 0,
      ...terrain.terrainStats,
      live: terrain.renderer !== null,
      files: [...(terrain.terrainFiles ?? [])],
      error: terrain.terrainError,
    }),
  },
});
