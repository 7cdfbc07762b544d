/** What stands in for a film that is still on its way, and may have many megabytes. */

const NOTICE = "The film is loading. Click to skip it.";
/** Most films open sooner, and would only flicker. */
const DELAY_MS = 2000;

/** Returns whether the wait is long enough for a notice. */
export function drawFilmNotice(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  waitedMs: number,
): boolean {
  if (waitedMs < DELAY_MS) return false;
  context.save();
  // The game's own fonts may still be on their way.
  context.font = `${Math.round(height / 30)}px Georgia, "Times New Roman", serif`;
  context.fillStyle = "#c9bfae";
  context.textAlign = "center";
  context.fillText(NOTICE, width / 2, height / 2);
  context.restore();
  return true;
}
