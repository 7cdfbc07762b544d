/** Returns the physical key of an event. On-screen keyboards and scripts may send Escape without one. */
export const keyCode = ({ code, key }: KeyboardEvent): string => code || (key === "Escape" ? "Escape" : "");
