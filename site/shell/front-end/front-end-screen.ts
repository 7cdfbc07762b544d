/**
 * A screen between page start and a game, as the clocks, the frame and the pointer see it. Each screen
 * is one module of this folder that exports one of these; the list in `front-end-screens.ts` names them.
 */

import { drawCentredMessage } from "../../drawing/centred-text.ts";
import { drawNotice } from "../../front-end/films/film-notice.ts";
import type { FrontEndControl } from "../../front-end/front-end-control.ts";
import { hoverFont } from "../display/label-fonts.ts";
import { haveCome, onlyFromCache } from "../files/fetchers.ts";
import { ensure, ensureAgain, type Lazy } from "../state/lazy.ts";
import type { KeyPress } from "../state/owners.ts";
import { engineIsReady, gameText, readerOf, type Shell } from "../state/shell.ts";

export interface FrontEndScreen {
  /** Builds the screen if it is missing. The menu entry that opens the screen calls this at once. */
  build?(shell: Shell): void;
  /** Builds what is missing and moves what follows the wall clock: run by both clocks, in a hidden tab too. */
  step(shell: Shell): void;
  /** What only the 60 Hz update does. Returns false where the picture stays the same. */
  update?(shell: Shell): unknown;
  /** Draws on a black canvas and returns the status text. */
  draw(shell: Shell, width: number, height: number): string;
  /** The control that has the pointer now. */
  control(shell: Shell): FrontEndControl | null;
  /** The one that hears where the pointer is, if that is another. */
  hoverControl?(shell: Shell): FrontEndControl | null;
  /** The screen draws the game's own hand at the pointer; else the browser's pointer shows. */
  readonly drawsHand: boolean;
  /** Takes a key, or leaves it. */
  key?(shell: Shell, press: KeyPress): boolean;
  /** Canvas points of its controls, by group. */
  targets?(shell: Shell, width: number, height: number): Readonly<Record<string, unknown>>;
}

/** Builds the screen once its files have come: to read them from the network would hold up the page. */
export function ensureScreen<T>(shell: Shell, slot: Lazy<T>, files: readonly string[], build: () => T): T | null {
  // A long game may have pushed out of the cache what came with the title.
  const buildFromCache = () => onlyFromCache(shell, build);
  return slot.object ?? (engineIsReady(shell) && haveCome(shell, files) ? ensure(slot, buildFromCache) : null);
}

/** Says why a screen isn't there. */
export function drawMissingScreen(shell: Shell, error: string): void {
  const { context, canvas } = shell.page;
  const { width, height } = canvas;
  // The font may be missing with the screen.
  if (error && drawCentredMessage(context, hoverFont(shell), error, width, height)) return;
  drawNotice(context, width, height, error || "loading…");
}

/** Draws the screen, or in its place why it isn't there; returns the status text. */
export function drawScreen<T>(shell: Shell, slot: Lazy<T>, name: string, draw: (screen: T) => void): string {
  const screen = ensureAgain(slot);
  if (screen) draw(screen);
  else drawMissingScreen(shell, slot.error);
  return slot.error && `${name}: ${slot.error}`;
}

/** What a screen is painted and lettered from. Some screens look their texts up by key, others by index. */
export const sceneSource = (shell: Shell) => ({
  read: readerOf(shell),
  string: (name: string | number) => gameText(shell, name),
  documentObject: shell.page.document,
});

interface SlotScreen extends FrontEndControl {
  draw(out: CanvasRenderingContext2D, width: number, height: number): void;
  targets(width: number, height: number): object;
}

interface SlotScreenOptions<T> {
  /** Its name in the status text. */
  readonly name: string;
  /** Its name among the targets. */
  readonly group: string;
  slotOf(shell: Shell): Lazy<T>;
  /** For a screen that is built once it is shown: from these files, apart from those that the title has. */
  files?(shell: Shell): readonly string[];
  build?(shell: Shell): T;
}

/** A screen that is drawn from a slot, and has the pointer for as long as it is shown. */
export function slotScreen<T extends SlotScreen>(options: SlotScreenOptions<T>) {
  const { name, group, slotOf, files, build } = options;
  const screenOf = (shell: Shell) => slotOf(shell).object;
  const ensureBuilt = (shell: Shell): T | null =>
    screenOf(shell) ?? (build ? ensureScreen(shell, slotOf(shell), files?.(shell) ?? [], () => build(shell)) : null);
  return {
    drawsHand: true,
    build: ensureBuilt,
    step: ensureBuilt,
    draw: (shell: Shell, width: number, height: number) =>
      drawScreen(shell, slotOf(shell), name, (screen) => screen.draw(shell.page.context, width, height)),
    control: screenOf,
    targets: (shell: Shell, width: number, height: number) => ({ [group]: screenOf(shell)?.targets(width, height) }),
  } satisfies FrontEndScreen;
}

/** The key of a screen on which Escape does this and no other key does anything. */
export const onEscape =
  (act: (shell: Shell) => void) =>
  (shell: Shell, { code, repeat }: KeyPress): boolean => {
    if (code !== "Escape" || repeat) return false;
    act(shell);
    return true;
  };

/** One that moves by the wall clock and knows itself what Escape does. `leave` is the way out while it isn't there. */
export function movingScreen<T extends SlotScreen & { step(): void; escape(): void }>(
  options: SlotScreenOptions<T>,
  leave: (shell: Shell) => void,
): FrontEndScreen {
  const screen = slotScreen(options);
  return {
    ...screen,
    step: (shell) => screen.step(shell)?.step(),
    key: onEscape((shell) => {
      const built = screen.control(shell);
      if (built) built.escape();
      else leave(shell);
    }),
  };
}
