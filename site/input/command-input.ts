/**
 * The command queue through which world input reaches a game: pointer and keys append commands, and the page's update
 * drains them.
 */
import { RIGHT_BUTTON } from "../lib/mouse-buttons.ts";

export const COMMAND = Object.freeze({
  MOVE: 1,
  PRIMARY: 2,
  SKILL: 3,
  CANCEL: 4,
  INTERACT: 5,
  RESPAWN: 6,
  TRAVEL: 7,
  BELT: 8,
});

/** A queued command; a field that doesn't apply is absent. */
export interface InputCommand {
  readonly type: (typeof COMMAND)[keyof typeof COMMAND];
  /** Whole canvas pixels, or the sign of the summed key directions. */
  readonly x?: number;
  readonly y?: number;
  /** It came from the right button. */
  readonly secondary?: true;
  /** The button stays down: a repeat or a new aim, not the press itself. */
  readonly held?: true;
  /** The second press of a double click. */
  readonly again?: true;
  /** The hero stands still: the pointer brought its own Shift, or the key was down at the press. */
  readonly stand?: true;
  readonly directional?: true;
  readonly slot?: number;
  readonly merc?: boolean;
}

type Direction = readonly [dx: number, dy: number];

// A player's keys have other owners, which queue his commands themselves (`site/shell/input/bound-functions.ts`). Only
// scripts reach the directions and the commands of the keys below.

/** By physical key; y grows downward. */
const KEY_DIRECTIONS: Readonly<Record<string, Direction>> = Object.freeze({
  KeyW: [0, -1],
  ArrowUp: [0, -1],
  KeyS: [0, 1],
  ArrowDown: [0, 1],
  KeyA: [-1, 0],
  ArrowLeft: [-1, 0],
  KeyD: [1, 0],
  ArrowRight: [1, 0],
});

function commandOfKey(code: string): InputCommand | null {
  const [, kind, number] = /^(Digit|F)([1-8])$/.exec(code) ?? [];
  if (kind === "F") return { type: COMMAND.SKILL, slot: Number(number) };
  if (kind === "Digit" && Number(number) <= 4) return { type: COMMAND.BELT, slot: Number(number) - 1 };
  switch (code) {
    case "Space":
      return { type: COMMAND.PRIMARY };
    case "KeyE":
      return { type: COMMAND.INTERACT };
    case "KeyT":
      return { type: COMMAND.TRAVEL };
    case "Escape":
      return { type: COMMAND.CANCEL };
    default:
      return null;
  }
}

export interface CommandInput {
  /** Direction keys that are down. */
  readonly keys: Set<string>;
  /** The commands since the last drain, oldest first. The keyboard handler and scripts append to it directly. */
  readonly queue: InputCommand[];
  /** The direction that was last queued. */
  readonly lastMove: Direction;
  /** Whether the key was taken. */
  key(code: string, down: boolean, repeat?: boolean): boolean;
  pointer(x: number, y: number, button?: number, held?: boolean, again?: boolean, stand?: boolean): void;
  /** From now on, whether the pointer's commands make the hero stand still. */
  shiftPointer(down: boolean): void;
  cancelPointerMoves(): void;
  cancelHeldSecondary(): void;
  drain(): readonly InputCommand[];
}

export function createCommandInput(): CommandInput {
  const keys = new Set<string>();
  let queue: InputCommand[] = [];
  let lastMove: Direction = [0, 0];
  let pointerShift = false;

  const direction = (): Direction => {
    const sum = (axis: 0 | 1) => [...keys].reduce((total, code) => total + (KEY_DIRECTIONS[code]?.[axis] ?? 0), 0);
    return [Math.sign(sum(0)), Math.sign(sum(1))];
  };

  return {
    keys,
    get queue() {
      return queue;
    },
    get lastMove() {
      return lastMove;
    },
    key(code, down, repeat = false) {
      if (Object.hasOwn(KEY_DIRECTIONS, code)) {
        if (down) keys.add(code);
        else keys.delete(code);
        return true;
      }
      const command = down && !repeat ? commandOfKey(code) : null;
      if (!command) return false;
      queue.push(command);
      return true;
    },
    pointer(x, y, button = 0, held = false, again = false, stand = false) {
      const secondary = button === RIGHT_BUTTON;
      queue.push({
        type: secondary ? COMMAND.PRIMARY : COMMAND.MOVE,
        x: Math.round(x),
        y: Math.round(y),
        ...(secondary && { secondary }),
        ...(held && { held }),
        ...(again && { again }),
        ...((pointerShift || stand) && { stand: true }),
      });
    },
    shiftPointer(down) {
      pointerShift = down;
    },
    cancelPointerMoves() {
      queue = queue.filter((command) => command.type !== COMMAND.MOVE || command.directional);
    },
    cancelHeldSecondary() {
      queue = queue.filter((command) => !(command.secondary && command.held));
    },
    drain() {
      const [x, y] = direction();
      if (x !== lastMove[0] || y !== lastMove[1]) {
        lastMove = [x, y];
        queue.push({ type: COMMAND.MOVE, x, y, directional: true });
      }
      const drained = queue;
      queue = [];
      return drained;
    },
  };
}
