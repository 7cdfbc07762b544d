/** The key binding panel in the page. While it is open it takes every key and every press. */
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { type ConfigureControls, createConfigureControls } from "../../panels/controls/configure-controls.ts";
import { type ControlBindings, saveControlBindings } from "../../panels/controls/control-bindings.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { onlyFromCache } from "../files/fetchers.ts";
import { armButton, capturePointer } from "../state/buttons.ts";
import { ensure } from "../state/lazy.ts";
import {
  type ControlAt,
  isPrimary,
  type KeyPress,
  type KeyResult,
  type PointerInput,
  type Press,
} from "../state/owners.ts";
import { canvasSize, readerOf, type Shell } from "../state/shell.ts";
import { shownControls } from "../state/slices/menus-state.ts";

export function ensureConfigureControls(shell: Shell): ConfigureControls | null {
  const { page, input, game } = shell;
  const build = () =>
    createConfigureControls({
      read: readerOf(shell),
      documentObject: page.document,
      act: () => game.snapshot.act,
      now: page.now,
      bindings: () => input.controlBindings,
      onAccept: (bindings) => acceptBindings(shell, bindings),
    });
  return ensure(shell.menus.configureControls, () => onlyFromCache(shell, build));
}

function acceptBindings({ input, page }: Shell, bindings: ControlBindings): void {
  input.controlBindings = bindings;
  saveControlBindings(page.storage, bindings);
}

export function drawControls(shell: Shell, { ctx, w, h }: GameFrame): void {
  const panel = shownControls(shell);
  if (!panel) return;
  const began = perfT0();
  panel.draw(ctx, w, h);
  perfT("controls", began);
}

export function controlsKey(shell: Shell, { code }: KeyPress): KeyResult {
  const panel = shownControls(shell);
  panel?.key(code);
  return panel ? "used" : "free";
}

export const controlsControlAt: ControlAt = (shell, x, y) => {
  const hit = shownControls(shell)?.hitAt(x, y, ...canvasSize(shell));
  return hit ? JSON.stringify(hit) : null;
};

export function pressControls(shell: Shell, press: Press): boolean {
  const panel = shownControls(shell);
  if (!panel) return false;
  const { event, x, y, record } = press;
  record.spent = "configureControls";
  const hit = panel.pointerDown([x, y, ...canvasSize(shell)], event.pointerId, event.button);
  if (hit?.scroll && isPrimary(press)) capturePointer(shell, event);
  if (hit?.button && isPrimary(press)) {
    armButton(shell, press, "momentary", {
      isOver: (x, y) => panel.hitAt(x, y, ...canvasSize(shell))?.button === hit.button,
      act: (release) => void panel.click(release.x, release.y, ...canvasSize(shell)),
    });
  }
  shell.links.redraw();
  return true;
}

export const releaseControls = (shell: Shell, { event }: PointerInput): boolean =>
  shownControls(shell)?.pointerUp(event.pointerId, event.button) ?? false;

export const hoverControls = (shell: Shell, { event, x, y }: PointerInput): void =>
  shownControls(shell)?.pointerMove([x, y, ...canvasSize(shell)], event.pointerId, event.buttons);

export const cancelControlsPress = ({ menus }: Shell, pointerId?: number): boolean =>
  menus.configureControls.object?.pointerCancel(pointerId) ?? false;
