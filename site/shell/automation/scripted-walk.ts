/** Walks that a script asks for: to a point, or to a person in order to talk. */
import { UNIT_TYPE } from "../../engine/values.ts";
import { createWalkPlanner, type WalkGoal } from "../../input/walk/walk-planner.ts";
import { chebyshev } from "../../lib/numbers.ts";
import { realmInput } from "../joined/action-sender.ts";
import { refreshRealmView } from "../joined/refresh-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";

/** In subtiles. */
const ARRIVAL_DISTANCE = 4;

export const isWalking = ({ automation }: Shell): boolean => automation.walkPlanner?.walking === true;

/** A joined game's snapshot is otherwise only as new as the last drawn frame. */
function freshSnapshot(shell: Shell) {
  if (sceneIsShown(shell)) refreshRealmView(shell);
  return shell.game.snapshot;
}

function armWalk({ automation, game }: Shell, goal: Omit<WalkGoal, "level">): void {
  automation.walkPlanner ??= createWalkPlanner();
  automation.walkPlanner.armWalk({ ...goal, level: game.snapshot.level });
}

export function walkTo(shell: Shell, x: number, y: number, within = ARRIVAL_DISTANCE): void {
  freshSnapshot(shell);
  armWalk(shell, { x, y, within });
}

/** Returns false when there is no such unit. */
export function talkTo(shell: Shell, npcId: number): boolean {
  const npc = freshSnapshot(shell).entities.find(({ type, id }) => type === UNIT_TYPE.monster && id === npcId);
  if (!npc) return false;
  const onArrive = () => realmInput(shell).interactNearest();
  armWalk(shell, { x: npc.x, y: npc.y, within: ARRIVAL_DISTANCE, npcId, onArrive });
  return true;
}

export function talkToNearestNpc(shell: Shell, minDistance = 0): boolean {
  const { entities, player } = freshSnapshot(shell);
  const [nearest] = entities
    .filter((unit) => unit.npc && chebyshev(unit, player) >= minDistance)
    .sort((a, b) => chebyshev(a, player) - chebyshev(b, player));
  return nearest !== undefined && talkTo(shell, nearest.id);
}

/** Call after the game has advanced. */
export function walkStep(shell: Shell): void {
  const { session } = shell.game;
  if (!isWalking(shell) || !session || shell.screen !== SCREEN.GAME) return;
  const snapshot = freshSnapshot(shell);
  const engine = engineOf(shell);
  shell.automation.walkPlanner?.walkStep({
    player: snapshot.player,
    level: snapshot.level,
    fromPackets: sceneIsShown(shell),
    isWalkable: (x, y) => engine.call("q9_session_walkable", x, y) !== 0,
    move: (x, y) => session.move(x, y) !== 0,
    moveReason: () => engine.call("q9_session_move_reason"),
  });
}
