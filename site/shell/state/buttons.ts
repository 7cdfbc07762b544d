/**
 * The buttons of a game's HUD and panels act on release. A press owner arms one with its hit test and its
 * action; the pointer listeners complete or drop it, so a button needs no entry in the release and cancel lists.
 */

import { captureOnCanvas } from "../../input/canvas-point.ts";
import { createUiButtonGesture, type UiButtonGesture } from "../../lib/ui-button-gesture.ts";
import { isPrimary, type PointerInput } from "./owners.ts";
import type { Shell } from "./shell.ts";

interface SlotRule {
  /** While one pointer holds the button, another can't take it over. */
  readonly keepsFirstPointer?: true;
  /** What the release of another button than the primary does; by default it ends the press without acting. */
  readonly otherRelease?: "acts" | "ignored";
}

/** Each slot holds one armed button at a time. All buttons without a slot of their own share `momentary`. */
const SLOT_RULES = {
  "character-close": { keepsFirstPointer: true },
  momentary: {},
  "gold-dialog": {},
  "quest-pick": { keepsFirstPointer: true, otherRelease: "acts" },
  "quest-close": { keepsFirstPointer: true, otherRelease: "acts" },
  "hud-help": { keepsFirstPointer: true, otherRelease: "ignored" },
  "mini-panel": { otherRelease: "ignored" },
  npc: { otherRelease: "acts" },
} as const satisfies Record<string, SlotRule>;

export type ButtonSlot = keyof typeof SLOT_RULES;
export const BUTTON_SLOTS = Object.keys(SLOT_RULES) as readonly ButtonSlot[];

export interface Button {
  /** Tells the buttons of one slot apart, so that the pressed one can be drawn down. */
  readonly token?: string;
  /** Whether the canvas point is on the button, and the button is still shown. */
  isOver(x: number, y: number): boolean;
  act(release: PointerInput): void;
  /** Runs when the press ends in any way, before `act`. */
  end?(): void;
}

/** The press of each slot. The gesture's token is the armed button itself. */
type ButtonGestures = Readonly<Record<ButtonSlot, UiButtonGesture<Button>>>;

export const createButtonGestures = (): ButtonGestures =>
  Object.fromEntries(BUTTON_SLOTS.map((slot) => [slot, createUiButtonGesture<Button>()])) as ButtonGestures;

export const capturePointer = ({ page }: Shell, event: PointerEvent): void => captureOnCanvas(page.canvas, event);

/** Arms the button for the press's pointer, captures that and requests a frame. Returns false when the slot is taken. */
export function armButton(shell: Shell, { event }: PointerInput, slot: ButtonSlot, button: Button): boolean {
  const rule: SlotRule = SLOT_RULES[slot];
  if (rule.keepsFirstPointer && isPressed(shell, slot)) return false;
  dropButton(shell, slot);
  shell.input.buttons[slot].press(event.pointerId, button);
  capturePointer(shell, event);
  shell.links.redraw();
  return true;
}

export const isPressed = ({ input }: Shell, slot: ButtonSlot): boolean => input.buttons[slot].token !== null;

export const pressedToken = ({ input }: Shell, slot: ButtonSlot = "momentary"): string | null =>
  input.buttons[slot].token?.token ?? null;

/** Ends a press without acting: that of this pointer, or of any. Returns whether there was one. */
export function dropButton({ input }: Shell, slot: ButtonSlot, pointerId?: number): boolean {
  const armed = input.buttons[slot].token;
  if (!input.buttons[slot].cancel(pointerId)) return false;
  armed?.end?.();
  return true;
}

/** Ends this pointer's press, and acts if it ends over the button. Returns whether the release was the button's. */
export function releaseButton(shell: Shell, slot: ButtonSlot, release: PointerInput): boolean {
  const { otherRelease }: SlotRule = SLOT_RULES[slot];
  const gesture = shell.input.buttons[slot];
  const armed = gesture.token;
  if (!armed || (!isPrimary(release) && otherRelease === "ignored")) return false;
  const isOver = (isPrimary(release) || otherRelease === "acts") && armed.isOver(release.x, release.y);
  const clicked = gesture.release(release.event.pointerId, isOver ? armed : null);
  // Still armed: the release was another pointer's.
  if (gesture.token) return false;
  armed.end?.();
  clicked?.act(release);
  return true;
}
