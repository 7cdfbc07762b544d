/** Pointer events on a canvas: where they lie, and keeping them there during a drag. */

/** Returns where the event lies, in the canvas's own pixels and not rounded. */
export function canvasPoint(
  canvas: HTMLCanvasElement,
  event: { readonly clientX: number; readonly clientY: number },
): readonly [x: number, y: number] {
  const box = canvas.getBoundingClientRect();
  return [
    ((event.clientX - box.left) * canvas.width) / box.width,
    ((event.clientY - box.top) * canvas.height) / box.height,
  ];
}

/** Sends the pointer's further events to the canvas, wherever it moves. */
export function captureOnCanvas(canvas: HTMLCanvasElement, { pointerId }: PointerEvent): void {
  try {
    canvas.setPointerCapture(pointerId);
  } catch {
    // A made-up pointer can't be captured, and needn't be.
  }
}
