/** The error line over character selection: an alert element of the page, lettered in the game's font. */
import { setOverlayText } from "../../drawing/overlay-text.ts";

const WRAP_PX = 760;

/** Hides the element when there is no message. Cheap to call on every frame. */
export function setFrontdoorError(element: HTMLElement, message: string): void {
  const text = message.trim();
  if (text === "" && element.hidden) return;
  setOverlayText(element, text && `Character select: ${text}`, { wrap: WRAP_PX });
  element.hidden = text === "";
}
