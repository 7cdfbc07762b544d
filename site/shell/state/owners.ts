/** What the owners of keys and pointer presses are given. The lists of owners are in `site/shell/input/`. */
import { LEFT_BUTTON } from "../../lib/mouse-buttons.ts";
import type { ControlFunction } from "../../panels/controls/control-slots.ts";
import type { ClickRecord } from "./click-record.ts";
import type { Shell } from "./shell.ts";

export interface KeyPress {
  /** The physical key; the function's name when it runs without one. */
  readonly code: string;
  /** The character that it types into a text box; "" when it types none. */
  readonly typed: string;
  /** The key is being held down. */
  readonly repeat: boolean;
  /** Ctrl or Meta is down: the key belongs to the browser unless a screen knows better. It types nothing. */
  readonly command: boolean;
  /** The function that the key is bound to; null outside a game. */
  readonly action: ControlFunction | null;
  readonly event: KeyboardEvent;
}

/** `used`: handled, and the browser's default is prevented. `ended`: no later owner sees it. `free`: not this owner's. */
export type KeyResult = "used" | "ended" | "free";
export type KeyOwner = (shell: Shell, press: KeyPress) => KeyResult;

/** What a bound key does on its first press. Returning false leaves the key to the later owners. */
export type BoundFunction = (shell: Shell, press: KeyPress) => unknown;

/** A pointer event and its point in unrounded canvas pixels. */
export interface PointerInput {
  readonly event: PointerEvent;
  readonly x: number;
  readonly y: number;
}

export interface Press extends PointerInput {
  /** The owner that takes the press may write its name into `spent`. */
  readonly record: ClickRecord;
}

/** Both return whether they took the event. */
export type PressOwner = (shell: Shell, press: Press) => boolean;
export type ReleaseOwner = (shell: Shell, release: PointerInput) => boolean;

/**
 * Names the control at a canvas point; null beside all controls. The name changes with what a press there would do, and
 * stays when the list around it is only drawn anew.
 */
export type ControlAt = (shell: Shell, x: number, y: number) => string | number | null;

/** Drops what this pointer had pressed, or any pointer, without acting. Returns whether there was anything. */
export type CancelHandler = (shell: Shell, pointerId?: number) => boolean;
/** Follows the pointer. Returning true keeps the move from the later handlers. */
export type MoveHandler = (shell: Shell, move: PointerInput) => unknown;

export const isByFinger = ({ event }: PointerInput): boolean => event.pointerType === "touch";
export const isPrimary = ({ event }: PointerInput): boolean => event.button === LEFT_BUTTON;
