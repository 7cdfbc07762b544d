/** Gives the game canvas the keyboard without moving the page under the pointer in the middle of a press. */
export function installScrollSafeCanvasFocus(canvas: HTMLCanvasElement): void {
  canvas.addEventListener("pointerdown", () => canvas.focus({ preventScroll: true }), true);
}
