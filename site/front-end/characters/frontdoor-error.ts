/** The error line over character selection and over a game: an alert element, lettered in the game's font. */
import { setOverlayText } from "../../drawing/overlay-text.ts";

const WRAP_PX = 760;

/** Hides the element when there is no message. Cheap to call on every frame. */
export function setFrontdoorError(element: HTMLElement, subject: string, message: string): void {
  const text = message.trim();
  if (text === "" && element.hidden) return;
  setOverlayText(element, text && `${subject}: ${text}`, { wrap: WRAP_PX });
  element.hidden = text === "";
}
