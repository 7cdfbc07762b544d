/** What the owners of keys and pointer presses are given. The lists of owners are in `site/shell/input/`. */
import type { ClickRecord } from "./click-record.ts";
import type { Shell } from "./shell.ts";

export interface KeyPress {
  /** The physical key. */
  readonly code: string;
  /** What it types. */
  readonly key: string;
  /** The key is being held down. */
  readonly repeat: boolean;
  /** Ctrl or Meta is down: the key belongs to the browser unless a screen knows better. */
  readonly command: boolean;
}

/** `used`: handled, and the browser's default is prevented. `ended`: no later owner sees it. `free`: not this owner's. */
export type KeyResult = "used" | "ended" | "free";
export type KeyOwner = (shell: Shell, press: KeyPress) => KeyResult;

export interface Release {
  readonly event: PointerEvent;
  readonly x: number;
  readonly y: number;
}

export interface Press extends Release {
  /** The owner that takes the press may write its name into `spent`. */
  readonly record: ClickRecord;
}

/** Both return whether they took the event. */
export type PressOwner = (shell: Shell, press: Press) => boolean;
export type ReleaseOwner = (shell: Shell, release: Release) => boolean;
