/** Keys that do nothing in a game unless a function is bound to them: they reach neither the queue nor the browser. */
export const DROPPED_GAMEPLAY_KEYS: ReadonlySet<string> = new Set([
  ...["KeyD", "KeyE", "KeyR", "KeyW", "KeyA", "KeyS", "KeyT", "KeyV", "Space", "Tab"],
  ...["F1", "F2", "F3", "F4", "F5", "F6", "F7", "F8", "F9", "F10", "F11", "F12"],
  ...["Digit1", "Digit2", "Digit3", "Digit4", "ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight"],
]);
