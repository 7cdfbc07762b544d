/** What the buttons are called on each family of controllers. */

export type PadLayout = "xbox" | "playstation" | "switch";

const DPAD = ["D-pad Up", "D-pad Down", "D-pad Left", "D-pad Right"];

/** By standard button index. */
const GLYPHS: Readonly<Record<PadLayout, readonly string[]>> = {
  xbox: ["A", "B", "X", "Y", "LB", "RB", "LT", "RT", "View", "Menu", "LS", "RS", ...DPAD],
  playstation: [
    "Cross",
    "Circle",
    "Square",
    "Triangle",
    "L1",
    "R1",
    "L2",
    "R2",
    "Create",
    "Options",
    "L3",
    "R3",
    ...DPAD,
  ],
  switch: ["B", "A", "Y", "X", "L", "R", "ZL", "ZR", "-", "+", "L-Stick", "R-Stick", ...DPAD],
};

/** The family, from the vendor number or the name in the pad's id. */
export function padLayout(id: string): PadLayout {
  if (/054c|sony|playstation|dualshock|dualsense|ps[345]/i.test(id)) return "playstation";
  return /057e|nintendo|switch|joy-con|pro controller/i.test(id) ? "switch" : "xbox";
}

const glyph = (layout: PadLayout, button: number): string => GLYPHS[layout][button] ?? `Button ${button}`;

export const hintLine = (layout: PadLayout, pairs: readonly (readonly [button: number, verb: string])[]): string =>
  pairs.map(([button, verb]) => `${glyph(layout, button)} ${verb}`).join("   ");
