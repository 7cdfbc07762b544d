/** The frame of a button's sheet: the one after its base while it is held, when the sheet has it. */
export function q9winHeldFrame(frames: readonly unknown[], baseFrame = 0, pressed = false, enabled = true): number {
  return pressed && enabled && baseFrame + 1 < frames.length ? baseFrame + 1 : baseFrame;
}
