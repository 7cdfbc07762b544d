/** The films that open the page, in their order, each with the phase of the title that shows it. */
export const BOOT_MOVIES = Object.freeze([
  { phase: "vrelmark", path: "data\\local\\video\\New_Vrel640x480.bik" },
  { phase: "vrelholt", path: "data\\local\\video\\Vrelholt640x480.bik" },
] as const);
export type BootMovie = (typeof BOOT_MOVIES)[number];
