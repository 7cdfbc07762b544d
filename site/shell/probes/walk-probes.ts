/** Scripted walks, and the entrances that they can lead to. */
import { NO_WALK } from "../../input/walk/walk-planner.ts";
import { talkTo, talkToNearestNpc, walkTo } from "../automation/scripted-walk.ts";
import type { Shell } from "../state/shell.ts";

export function walkProbes(shell: Shell) {
  const { automation, game } = shell;
  const evidence = () => automation.walkPlanner?.evidence ?? { ...NO_WALK, stall: 0, goal: null };
  return {
    read: {
      walkHops: () => evidence().hops,
      walkEvidence: () => evidence(),
      warpEvidence() {
        const warps = game.snapshot.warps;
        return {
          lastWarpTaken: game.lastWarpTaken && { ...game.lastWarpTaken },
          warps: warps.map(({ destinationLevel, warpId, enabled, x, y }) => ({
            destinationLevel,
            warpId,
            enabled,
            x,
            y,
          })),
        };
      },
    },
    walkTo: (x: number, y: number, within?: number) => walkTo(shell, x, y, within),
    talkTo: (npcId: number) => talkTo(shell, npcId),
    talkToNearestNpc: (minDistance?: number) => talkToNearestNpc(shell, minDistance),
  };
}
