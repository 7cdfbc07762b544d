/** How far beside a control a finger may land and still press it, in CSS pixels: the same distance on every screen. */
export const FINGER_REACH_CSS = 16;
