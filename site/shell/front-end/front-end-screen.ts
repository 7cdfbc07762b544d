/**
 * A screen between page start and a game, as the clocks, the frame and the pointer see it. Each screen
 * is one module of this folder that exports one of these; the list in `front-end-screens.ts` names them.
 */

import { drawNotice } from "../../front-end/films/film-notice.ts";
import type { FrontEndControl } from "../../front-end/front-end-control.ts";
import type { TargetMap } from "../../lib/scene.ts";
import { drawMessage } from "../display/texts.ts";
import { haveCome } from "../files/fetchers.ts";
import { ensure, ensureAgain, type Lazy } from "../state/lazy.ts";
import type { KeyPress } from "../state/owners.ts";
import { engineIsReady, gameText, readerOf, type Shell } from "../state/shell.ts";

export interface FrontEndScreen {
  /** Builds the screen if it is missing. The menu entry that opens the screen calls this at once. */
  build?(shell: Shell): void;
  /** Builds what is missing and moves what follows the wall clock: run by both clocks, in a hidden tab too. */
  step(shell: Shell): void;
  /** What only the 60 Hz update does. */
  update?(shell: Shell): void;
  /** Draws on a black canvas and returns the status text. */
  draw(shell: Shell, width: number, height: number): string;
  /** The control that takes pointer gestures now. */
  control(shell: Shell): FrontEndControl | null;
  /** The screen draws the game's own hand at the pointer; else the browser's pointer shows. */
  readonly drawsHand: boolean;
  /** The control that takes hover now. */
  hoverControl?(shell: Shell): FrontEndControl | null;
  /** Takes a key, or leaves it. */
  key?(shell: Shell, press: KeyPress): boolean;
  /** Canvas points of its controls, by group. */
  targets?(shell: Shell, width: number, height: number): Readonly<Record<string, unknown>>;
}

/** Builds the screen once its files have come: to read them from the network would hold up the page. */
export function ensureScreen<T>(shell: Shell, slot: Lazy<T>, files: readonly string[], build: () => T): T | null {
  const buildOnceAllIsHere = () => {
    // After a failure it is built anew, and the line may have just come back.
    if (!haveCome(shell, files)) throw new Error("");
    return build();
  };
  return slot.object ?? (engineIsReady(shell) && haveCome(shell, files) ? ensure(slot, buildOnceAllIsHere) : null);
}

/** Says why a screen isn't there. */
export function drawMissingScreen(shell: Shell, error: string): void {
  const { context, canvas } = shell.page;
  if (error) drawMessage(shell, error);
  else drawNotice(context, canvas.width, canvas.height, "loading…");
}

/** Draws the screen, or in its place why it isn't there; returns the status text. */
export function drawScreen<T>(shell: Shell, slot: Lazy<T>, name: string, draw: (screen: T) => void): string {
  const screen = ensureAgain(slot);
  if (screen) draw(screen);
  else drawMissingScreen(shell, slot.error);
  return slot.error && `${name}: ${slot.error}`;
}

/** What a screen is painted and lettered from. */
export const sceneSource = (shell: Shell) => ({
  read: readerOf(shell),
  string: (key: string) => gameText(shell, key),
  documentObject: shell.page.document,
});

/** The same for a screen that looks its texts up by index. */
export const indexedSceneSource = (shell: Shell) => ({
  ...sceneSource(shell),
  string: (index: number) => gameText(shell, index),
});

interface SlotScreen extends FrontEndControl {
  step(): void;
  draw(out: CanvasRenderingContext2D, width: number, height: number): void;
  escape(): void;
  targets(width: number, height: number): TargetMap;
}

interface SlotScreenOptions<T extends SlotScreen> {
  /** Its name in the status text. */
  readonly name: string;
  /** Its name among the targets. */
  readonly group: string;
  /** What it is built from, apart from what the title has. */
  readonly files: readonly string[];
  slotOf(shell: Shell): Lazy<T>;
  build(shell: Shell): T;
  /** The way out while the screen isn't there to decide it. */
  leave(shell: Shell): void;
}

/** A screen that owns the pointer for as long as it is shown, and knows itself what Escape does. */
export function slotScreen<T extends SlotScreen>(options: SlotScreenOptions<T>): FrontEndScreen {
  const { name, group, files, slotOf, build, leave } = options;
  const screenOf = (shell: Shell) => slotOf(shell).object;
  const ensureBuilt = (shell: Shell) => ensureScreen(shell, slotOf(shell), files, () => build(shell));
  return {
    drawsHand: true,
    build: ensureBuilt,
    step: (shell) => ensureBuilt(shell)?.step(),
    draw: (shell, width, height) =>
      drawScreen(shell, slotOf(shell), name, (screen) => screen.draw(shell.page.context, width, height)),
    control: screenOf,
    hoverControl: screenOf,
    key(shell, { code, repeat }) {
      if (code !== "Escape" || repeat) return false;
      const screen = screenOf(shell);
      if (screen) screen.escape();
      else leave(shell);
      return true;
    },
    targets: (shell, width, height) => ({ [group]: screenOf(shell)?.targets(width, height) }),
  };
}
