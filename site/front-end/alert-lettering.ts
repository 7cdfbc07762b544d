/** The error line over character selection and over a game: an alert element, lettered in the game's font. */
import { setOverlayText } from "../drawing/overlay-text.ts";

/** Character selection has room for it only between the buttons at its bottom; a game has it along the top. */
const WRAP_PX = { low: 400, high: 760 } as const;

/** Hides the element when there is no message. Cheap to call on every frame. */
export function setFrontdoorError(
  element: HTMLElement,
  subject: string,
  message: string,
  place: keyof typeof WRAP_PX,
): void {
  const text = message.trim();
  if (text === "" && element.hidden) return;
  setOverlayText(element, text && [subject, text].filter(Boolean).join(": "), { wrap: WRAP_PX[place] });
  element.classList.toggle("low", place === "low");
  element.hidden = text === "";
}
