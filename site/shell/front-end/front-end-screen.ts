/**
 * A screen between page start and a game, as the clocks, the frame and the pointer see it. Each screen
 * is one module of this folder that exports one of these; the list in `front-end-screens.ts` names them.
 */
import type { FrontEndControl } from "../../front-end/front-end-control.ts";
import type { KeyPress } from "../keyboard.ts";
import type { Lazy } from "../lazy.ts";
import type { Shell } from "../shell.ts";
import { drawMessage } from "../texts.ts";

export interface FrontEndScreen {
  /** Builds what is missing and moves what follows the wall clock: run by both clocks, in a hidden tab too. */
  step(shell: Shell): void;
  /** What only the 60 Hz update does. */
  update?(shell: Shell): void;
  /** Draws on a black canvas and answers the status text. */
  draw(shell: Shell, width: number, height: number): string;
  /** Who owns a gesture of the pointer now. */
  control(shell: Shell): FrontEndControl | null;
  /** The screen draws the game's own hand at the pointer; else the browser's pointer shows. */
  readonly drawsHand: boolean;
  /** Who follows the pointer now. */
  hoverControl?(shell: Shell): FrontEndControl | null;
  /** Takes a key, or leaves it. */
  key?(shell: Shell, press: KeyPress): boolean;
  /** Canvas points of its controls, by group. */
  targets?(shell: Shell, width: number, height: number): Readonly<Record<string, unknown>>;
}

/** Draws the screen, or in its place why it isn't there; answers the status text. */
export function drawSlot<T>(shell: Shell, slot: Lazy<T>, name: string, draw: (screen: T) => void): string {
  if (slot.object) draw(slot.object);
  else drawMessage(shell, slot.error || "loading…");
  return slot.error && `${name}: ${slot.error}`;
}
