/** Limits how many sprites one frame may decode. */
import type { Shell } from "../state/shell.ts";

const BUDGET_MS = 8;

/**
 * Whether a sprite may be decoded for the first time now. A town brings a crowd of them at once, which
 * is spread over several frames: the first always runs, the others while its time lasts.
 */
export function mayLoadSprite({ loop, page }: Pick<Shell, "loop" | "page">): boolean {
  // A frame that a script or an event has asked for is drawn whole.
  if (!loop.liveFrame || page.automated) return true;
  const now = page.now();
  if (loop.spriteLoadUntil === 0) loop.spriteLoadUntil = now + BUDGET_MS;
  if (now < loop.spriteLoadUntil) return true;
  loop.hasMoved = true;
  return false;
}
