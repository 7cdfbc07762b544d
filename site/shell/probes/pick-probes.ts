/** What the pointer would pick at a canvas point, for the touch and pad layers and for scripts. */
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import { selectPointerCandidate } from "../../input/picking/pointer-candidates.ts";
import { cameraGrid, projection } from "../game/camera.ts";
import { realmInput } from "../joined/action-sender.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { resolvePointerCandidates, resolvePointerTarget } from "../picking/pointer-target.ts";
import { npcUnderPointer, warpUnderPointer } from "../picking/under-pointer.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import type { WorldSelection } from "../state/slices/input-state.ts";

/** From a unit's anchor to its feet, body and head. In a pack the anchor alone often picks a neighbour. */
const AIM_OFFSETS = [
  [0, 0],
  [-2, -32],
  [0, -16],
  [-2, -56],
  [-2, -8],
] as const;

const describe = ({ id, classId, token }: ObjectPresentation) => ({ id, classId, token });
const objectOf = (selected: WorldSelection | null) => (selected?.kind === "object" ? describe(selected.target) : null);

/** What a left click in a joined game would act on. */
const clickedKind = (shell: Shell, x: number, y: number) => realmInput(shell).pick(x, y)?.kind ?? "ground";

export function pickProbes(shell: Shell) {
  const asHover = () => ({ reference: shell.game.snapshot?.player ?? null });
  const asClick = () => ({ ...asHover(), click: true });
  return {
    unitAim(wx: number, wy: number, id?: number | null): readonly [x: number, y: number] {
      const [x, y] = projection(shell, cameraGrid(shell))(wx, wy);
      if (id == null) return [x, y];
      const hit = AIM_OFFSETS.find(([dx, dy]) => resolvePointerTarget(shell, x + dx, y + dy).unitId === id);
      return hit ? [x + hit[0], y + hit[1]] : [x, y];
    },
    openPanelAt: (x: number, y: number) => openPanelAt(shell, x, y),
    pointerTargetAt(x: number, y: number) {
      const { at, unitId, item } = resolvePointerTarget(shell, x, y);
      return { at, unitId, itemId: item?.id ?? 0 };
    },
    pointerObjectAt(x: number, y: number) {
      const set = resolvePointerCandidates(shell, x, y);
      const clicksObject = selectPointerCandidate(set, asClick())?.kind === "object";
      return {
        hover: objectOf(selectPointerCandidate(set, asHover())),
        click: clicksObject && set.object ? describe(set.object) : null,
      };
    },
    /** The winners of a fixed set, which show the rule in force. */
    pointerPriorityControl() {
      const set = { itemOnCell: { id: 1 }, npc: { id: 2 }, object: { id: 3 } };
      return {
        hover: selectPointerCandidate(set)?.kind ?? null,
        click: selectPointerCandidate(set, asClick())?.kind ?? null,
      };
    },
    npcAt: (x: number, y: number) => npcUnderPointer(shell, x, y)?.id ?? 0,
    warpAt: (x: number, y: number) => warpUnderPointer(shell, x, y),
    /** Whether a left click at the point would only walk. */
    isGroundAt: (x: number, y: number): boolean => clickedKind(shell, x, y) === "ground",
    /** Whether a left click at the point would act on something rather than walk. Other players don't count. */
    touchPickAt(x: number, y: number): boolean {
      if (sceneIsShown(shell)) {
        const kind = clickedKind(shell, x, y);
        return kind !== "ground" && kind !== "player";
      }
      const set = resolvePointerCandidates(shell, x, y);
      return Boolean(
        set.unitId || set.item || warpUnderPointer(shell, x, y) || set.npc || selectPointerCandidate(set, asClick()),
      );
    },
  };
}
