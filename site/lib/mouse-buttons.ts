/** The values of `button` in a pointer event. */

export const LEFT_BUTTON = 0;
export const RIGHT_BUTTON = 2;
