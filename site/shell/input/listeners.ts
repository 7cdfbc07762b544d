/** Registers the page's listeners for keys and pointers, once; none is ever removed. */

import { canvasPoint } from "../../input/canvas-point.ts";
import { typedCharacter } from "../../input/key-code.ts";
import { isDown } from "../../lib/mouse-buttons.ts";
import { createControlBindEngine } from "../../panels/controls/control-bind-engine.ts";
import { setControlBindEngine } from "../../panels/controls/control-bindings.ts";
import { askBeforeClosing } from "../saves/closing-tab.ts";
import type { PointerInput } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import { keyDown, keyUp } from "./keyboard.ts";
import { captureLost, focusLost, pageHidden, pointerCancelled } from "./lost-pointer.ts";
import { pointerLeft, pointerMoved, wheelTurned } from "./move.ts";
import { pointerPressed } from "./press.ts";
import { releasedAnywhere, releasedOnCanvas } from "./release.ts";

/** A browser reports only a mouse's first press and last release as such; the buttons in between come as moves. */
function changeButton(shell: Shell, change: PointerInput): void {
  if (isDown(change.event.buttons, change.event.button)) {
    pointerPressed(shell, change);
    return;
  }
  releasedOnCanvas(shell, change);
  releasedAnywhere(shell, change);
}

/**
 * The key after a dead one, such as ^, types the accented letter or both characters. Only `keypress` events have these,
 * one for each character; the `keydown` has the bare letter. Chat gets the typed characters. An account's name and
 * password get the bare letter, as not every browser knows the accent.
 */
export function listenToKeysDown(shell: Shell, target: Pick<Window, "addEventListener">): void {
  let followsDeadKey = false;
  let isTypedLater = false;
  target.addEventListener("keydown", (event) => {
    const isDead = event.key === "Dead";
    const isTyping = shell.screen === SCREEN.SKAR_LOBBY || shell.messages.chat !== null;
    isTypedLater = followsDeadKey && isTyping && (isDead || typedCharacter(event) !== "");
    followsDeadKey = isDead || (followsDeadKey && event.key === "Shift");
    if (!isTypedLater) keyDown(shell, event);
  });
  target.addEventListener("keypress", (event) => {
    if (isTypedLater) keyDown(shell, event);
  });
}

const INPUT_EVENTS = ["pointermove", "pointerdown", "pointerup", "pointerleave", "wheel", "keydown", "keyup"];

/** Whatever the player does may change the picture, also that of a paused game. */
export function listenToInput({ loop, frame }: Shell): void {
  const note = () => {
    loop.hasMoved = true;
    frame.paused = null;
  };
  for (const type of INPUT_EVENTS) window.addEventListener(type, note, { capture: true, passive: true });
}

export function listenToKeys(shell: Shell): void {
  const { document } = shell.page;
  setControlBindEngine(
    createControlBindEngine(
      () => engineIsReady(shell),
      () => engineOf(shell),
    ),
  );
  listenToKeysDown(shell, window);
  window.addEventListener("keyup", (event) => keyUp(shell, event));
  window.addEventListener("blur", () => focusLost(shell));
  askBeforeClosing(shell);
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState !== "visible") pageHidden(shell);
  });
}

export function listenToPointer(shell: Shell): void {
  const { canvas } = shell.page;
  const at = (event: PointerEvent): PointerInput => {
    const [x, y] = canvasPoint(canvas, event);
    return { event, x, y };
  };

  canvas.addEventListener("wheel", (event) => wheelTurned(shell, event), { passive: false });
  canvas.addEventListener("pointermove", (event) => {
    const move = at(event);
    // A script's move has button 0 unless the script sets it, and would look like a press.
    if (event.isTrusted && event.button >= 0) changeButton(shell, move);
    pointerMoved(shell, move);
  });
  canvas.addEventListener("pointerleave", (event) => pointerLeft(shell, event));
  canvas.addEventListener("pointerdown", (event) => pointerPressed(shell, at(event)));
  window.addEventListener("pointerup", (event) => releasedAnywhere(shell, at(event)));
  canvas.addEventListener("pointerup", (event) => releasedOnCanvas(shell, at(event)));
  canvas.addEventListener("pointercancel", (event) => pointerCancelled(shell, event));
  canvas.addEventListener("lostpointercapture", (event) => captureLost(shell, event));
  // On Windows it comes with the right button's release, which may lie beside the canvas or the window.
  window.addEventListener("contextmenu", (event) => {
    if (event.target === canvas || shell.screen === SCREEN.GAME) event.preventDefault();
  });
}
