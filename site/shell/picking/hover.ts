/** The frame's hover plate and cursor, for the point where the pointer last was. */
import { UNIT_TYPE } from "../../engine/values.ts";
import type { HoverTarget, PointerContext } from "../../hud/hover-target.ts";
import { selectPointerCandidate } from "../../input/picking/pointer-candidates.ts";
import type { Xy } from "../../lib/scene.ts";
import { clientView } from "../state/client-view.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import type { WorldSelection } from "../state/slices/input-state.ts";
import { entranceHover, groundItemHover, hostileHover, npcHover, objectHoverTarget } from "./hover-names.ts";
import { pointerIsOnWorld } from "./pointer-owners.ts";
import { resolvePointerCandidates } from "./pointer-target.ts";

/** What lights up at the point in a game that is not joined. */
export function selectHover(shell: Shell, { x, y }: Xy = shell.input.pointer): WorldSelection | null {
  const reference = shell.game.snapshot.player;
  return selectPointerCandidate(resolvePointerCandidates(shell, x, y), { reference, prior: shell.input.hoverPrior });
}

function plateOf(shell: Shell, selected: WorldSelection | null): HoverTarget | null {
  const entrance = () => entranceHover(shell, shell.input.pointer.x, shell.input.pointer.y);
  switch (selected?.kind) {
    case "unit":
      return hostileHover(shell, selected.target);
    case "item":
      return groundItemHover(shell, selected.target);
    case "npc":
      return npcHover(shell, selected.target) ?? entrance();
    case "object":
      return objectHoverTarget(shell, selected.target) ?? entrance();
    default:
      return entrance();
  }
}

export const hoverTarget = (shell: Shell): HoverTarget | null =>
  shell.screen === SCREEN.GAME ? clientView(shell).hoverTarget() : null;

/** The plate in a game that is not joined. Remembers what it selected so that the hover stays on it. */
export function sessionHoverTarget(shell: Shell): HoverTarget | null {
  if (!shell.game.session || !pointerIsOnWorld(shell)) return null;
  const selected = selectHover(shell);
  shell.input.hoverPrior = selected && { id: selected.target.id, kind: selected.kind };
  if (shell.loop.liveFrame) shell.input.hoverPick = { selected };
  return plateOf(shell, selected);
}

/** The cursor of a game that is drawn from the engine's session. */
export function gameCursorContext(shell: Shell): PointerContext | null {
  if (shell.screen !== SCREEN.GAME) return null;
  if (!shell.game.session) return null;
  const picked = shell.loop.liveFrame ? shell.input.hoverPick : null;
  const selected = picked ? picked.selected : selectHover(shell);
  if (selected?.kind !== "unit" && selected?.kind !== "npc") return { kind: "hand" };
  const target = { id: selected.target.id, type: UNIT_TYPE.monster };
  return { kind: selected.kind === "unit" ? "attack" : "talk", target };
}
