/** What the pointer would pick at a canvas point, for the touch and pad layers and for scripts. */
import { selectPointerCandidate } from "../../input/picking/pointer-candidates.ts";
import {
  AIM_OFFSETS,
  type ClickTarget,
  isOwnSide,
  isWalkedTo,
  type JoinedPick,
  refOf,
  type UnitPick,
} from "../../joined/actions/pick.ts";
import { cameraGrid, projection } from "../game/camera.ts";
import { realmInput } from "../joined/action-sender.ts";
import { selectHover } from "../picking/hover.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { pointerWorldAt, warpUnderPointer } from "../picking/under-pointer.ts";
import type { Shell } from "../state/shell.ts";

/** In a game that isn't joined, which takes no clicks, a script finds what lights up. */
function unjoinedPick(shell: Shell, x: number, y: number): JoinedPick {
  const found = selectHover(shell, { x, y });
  if (found) return { kind: found.kind === "unit" ? "monster" : found.kind, unit: found.target } as JoinedPick;
  return { kind: "ground" };
}

export function pickProbes(shell: Shell) {
  const pick = (x: number, y: number) => realmInput(shell).pick(x, y) ?? unjoinedPick(shell, x, y);
  const idAt = (x: number, y: number, kind: UnitPick["kind"]): number => {
    const hit = pick(x, y);
    return hit.kind !== "ground" && hit.kind === kind ? refOf(hit).guid : 0;
  };
  return {
    unitAim(wx: number, wy: number, id?: number | null): readonly [x: number, y: number] {
      const [x, y] = projection(shell, cameraGrid(shell))(wx, wy);
      const [dx, dy] = (id && AIM_OFFSETS.find(([dx, dy]) => idAt(x + dx, y + dy, "monster") === id)) || [0, 0];
      return [x + dx, y + dy];
    },
    openPanelAt: (x: number, y: number) => openPanelAt(shell, x, y),
    pointerTargetAt: (x: number, y: number) => ({
      at: pointerWorldAt(shell, x, y),
      unitId: idAt(x, y, "monster"),
      itemId: idAt(x, y, "item"),
    }),
    pointerObjectAt(x: number, y: number) {
      const hit = pick(x, y);
      if (hit.kind !== "object") return { hover: null, click: null };
      const { id, classId, token } = hit.unit;
      const object = { id, classId, token };
      return { hover: object, click: object };
    },
    /** The winners of a fixed set, by the rule of a game that isn't joined. */
    pointerPriorityControl() {
      const set = { itemOnCell: { id: 1 }, npc: { id: 2 }, object: { id: 3 } };
      return {
        hover: selectPointerCandidate(set)?.kind ?? null,
        click: selectPointerCandidate(set, { click: true })?.kind ?? null,
      };
    },
    npcAt: (x: number, y: number) => idAt(x, y, "npc"),
    warpAt: (x: number, y: number) => warpUnderPointer(shell, x, y),
    clickTargets: (range: number): readonly ClickTarget[] => realmInput(shell).clickTargets(range),
    /** Whether a left click at the point would only walk. */
    isGroundAt: (x: number, y: number): boolean => isWalkedTo(pick(x, y)),
    /** Whether a finger near the point means it: something to act on, but nobody of one's own side. */
    touchPickAt(x: number, y: number): boolean {
      const hit = pick(x, y);
      return hit.kind !== "ground" && !isOwnSide(hit);
    },
  };
}
