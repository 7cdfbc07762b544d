/** Tells phones and tablets from desktops. */
import { orNull } from "./errors.ts";

/** The primary pointer is a finger. */
export const isCoarsePointer = (windowObject: Window): boolean =>
  orNull(() => windowObject.matchMedia("(pointer: coarse)").matches) === true;
