/** What a held button does over time: it repeats, or it acts once after a while. */

/** How long the d-pad or the stick is held before the highlight moves on, and the time from one step to the next. */
const REPEAT_FIRST_MS = 300;
const REPEAT_EVERY_MS = 150;
/** The first repeat of a direction in menus and text grids, where a step too many costs more than in an item grid. */
export const MENU_REPEAT_FIRST_MS = 400;
export const STAT_HOLD_FIRST_MS = 400;
export const STAT_HOLD_EVERY_MS = 150;
/** How long a button is held to act on an item in another way than by a press. */
const HOLD_MS = 400;

export type Repeater = (pressed: boolean, now: number, hold?: number) => boolean;

/** Returns a step that is true at the press, again after `hold` ms (`first` unless given), and then every `every` ms. */
export function makeRepeater(first = REPEAT_FIRST_MS, every = REPEAT_EVERY_MS): Repeater {
  let pressedAt: number | null = null;
  let firedAt = 0;
  return (pressed, now, hold = first) => {
    if (!pressed) {
      pressedAt = null;
      return false;
    }
    if (pressedAt !== null && (now - pressedAt < hold || now - firedAt < every)) return false;
    pressedAt ??= now;
    firedAt = now;
    return true;
  };
}

/** Returns a step that gives back the key that a press began on, once, when the press has lasted `ms`. */
export function makeHold(ms = HOLD_MS): (pressed: boolean, now: number, key: string) => string | null {
  let press: { readonly at: number; key: string | null } | null = null;
  return (pressed, now, key) => {
    press = pressed ? (press ?? { at: now, key }) : null;
    if (!press || now - press.at < ms) return null;
    const heldOn = press.key;
    press.key = null;
    return heldOn;
  };
}
