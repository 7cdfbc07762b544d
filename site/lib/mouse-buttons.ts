/** The values of `button` in a pointer event. */

export const LEFT_BUTTON = 0;
export const RIGHT_BUTTON = 2;

/** The bit in `buttons` for each value of `button`: the middle and the right button are swapped there. */
const BITS: readonly number[] = [1, 4, 2, 8, 16];

/** Whether the button is among the `buttons` of a pointer event. */
export const isDown = (buttons: number, button: number): boolean => (buttons & (BITS[button] ?? 0)) !== 0;
