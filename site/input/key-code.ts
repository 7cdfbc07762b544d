/** What a key event stands for: the physical key, and the character that it types. */
import { isEnterKey } from "../phone/touch-text-entry.ts";

/** Returns the physical key; both Enter keys are "Enter". On-screen keyboards and scripts may send these two without one. */
export function keyCode(event: KeyboardEvent): string {
  if (isEnterKey(event)) return "Enter";
  return event.code || (event.key === "Escape" ? "Escape" : "");
}

/** Whether the key is held with Ctrl or Meta. Some systems report AltGr, which types, as Ctrl and Alt. */
export const isCommand = (event: KeyboardEvent): boolean =>
  event.metaKey || (event.ctrlKey && !event.getModifierState("AltGraph"));

const LETTER_OR_DIGIT = /^[a-z\d]$/i;

/**
 * The character that a press types into a text box; "" when it types none. Every text box asks this. On a Mac, Option
 * makes another character of a key; a key that Alt leaves as it is opens a menu of the browser.
 */
export function typedCharacter(event: KeyboardEvent): string {
  const { key, altKey } = event;
  const opensMenu = altKey && !event.getModifierState("AltGraph") && LETTER_OR_DIGIT.test(key);
  return key.length === 1 && !isCommand(event) && !opensMenu ? key : "";
}
