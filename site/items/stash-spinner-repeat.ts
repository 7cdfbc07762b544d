/** Turns a held arrow of the gold dialog into steps that grow the longer it is held. */

const CHECK_MS = 70;

/** Returns a function to call once per drawn frame, which returns that frame's step; 0 for none. */
export function startSpinnerRepeat(pressedAt: number): (now: number) => number {
  let lastCheckAt = pressedAt;
  let heldFrames = 0;
  return (now) => {
    heldFrames++;
    if (now - lastCheckAt < CHECK_MS) return 0;
    lastCheckAt = now;
    const held = now - pressedAt;
    if (held > 4096) return Math.floor(held / 2048) * heldFrames;
    if (held > 3000) return heldFrames >> 2;
    if (held > 2000) return heldFrames >> 4;
    return held > 1000 ? heldFrames >> 5 : 1;
  };
}
