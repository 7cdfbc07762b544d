/** What the black page says while a film, or the title, is still on its way. */

const NOTICE = "The film is loading. Click to skip it.";
/** Most films open sooner, and would only flicker. */
const DELAY_MS = 2000;
/** The page's own text has the first colour. Frames without a film are brightened, which turns the second into it. */
const COLOUR = "#c9bfae";
const BRIGHTENED_LATER = "#827c70";

/** Returns whether the wait is long enough for a notice. */
export function drawFilmNotice(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  waitedMs: number,
): boolean {
  if (waitedMs < DELAY_MS) return false;
  drawNotice(context, width, height, NOTICE, COLOUR);
  return true;
}

/** Needs none of the game's own fonts, which may still be on their way: to read one would hold up the page. */
export function drawNotice(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  text: string,
  colour = BRIGHTENED_LATER,
): void {
  context.save();
  context.font = `${Math.round(height / 30)}px Georgia, "Times New Roman", serif`;
  context.fillStyle = colour;
  context.textAlign = "center";
  context.fillText(text, width / 2, height / 2, width);
  context.restore();
}
