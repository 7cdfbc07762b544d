/**
 * The functions that keys can be bound to, in the order of the Configure Controls list. An engine that keeps the keys
 * itself and the tables that players have stored know a function by its line here, so none changes its place. With a
 * new line, or a function on an empty one, `control-bindings.ts` would take every stored table for damaged, and players
 * would lose their own keys.
 */

/** A function with its two default keys; null is an empty line of the list. */
export const CONFIGURE_CONTROLS_SLOTS = Object.freeze([
  ["Character Screen", "A", "C"],
  ["Inventory Screen", "I", "B"],
  ["Party Screen", "P", null],
  ["Hireling Screen", "O", null],
  ["Message Log", "M", null],
  ["Quest Log", "Q", null],
  ["Help Screen", "H", null],
  null,
  ["Skill Tree", "T", null],
  ["Skill Speed Bar", "S", null],
  ["Skill 1", "F1", null],
  ["Skill 2", "F2", null],
  ["Skill 3", "F3", null],
  ["Skill 4", "F4", null],
  ["Skill 5", "F5", null],
  ["Skill 6", "F6", null],
  ["Skill 7", "F7", null],
  ["Skill 8", "F8", null],
  ["Skill 9", null, null],
  ["Skill 10", null, null],
  ["Skill 11", null, null],
  ["Skill 12", null, null],
  ["Skill 13", null, null],
  ["Skill 14", null, null],
  ["Skill 15", null, null],
  ["Skill 16", null, null],
  ["Select Previous Skill", null, null],
  ["Select Next Skill", null, null],
  null,
  ["Show Belt", "~", null],
  ["Use Belt 1", "1", null],
  ["Use Belt 2", "2", null],
  ["Use Belt 3", "3", null],
  ["Use Belt 4", "4", null],
  ["Swap Weapons", "W", null],
  null,
  ["Chat", "Enter", null],
  ["Run", "Ctrl", null],
  ["Toggle Run/Walk", "R", null],
  ["Stand Still", "Shift", null],
  ["Show Items", "Alt", null],
  ["Show Portraits", "Z", null],
  null,
  ["Automap", "Tab", null],
  ["Center Automap", "F9", null],
  ["Fade Automap", "F10", null],
  ["Party on Automap", "F11", null],
  ["Names on Automap", "F12", null],
  ["Toggle MiniMap", "V", null],
  null,
  ["Say 'Help'", "Num Pad 0", null],
  ["Say 'Follow me'", "Num Pad 1", null],
  ["Say 'This is for you'", "Num Pad 2", null],
  ["Say 'Thanks'", "Num Pad 3", null],
  ["Say 'Sorry'", "Num Pad 4", null],
  ["Say 'Bye'", "Num Pad 5", null],
  ["Say 'Now you die'", "Num Pad 6", null],
  ["Say 'Retreat'", "Num Pad 7", null],
  null,
  ["Screen Shot", "Print Screen", null],
  ["Clear Screen", "Space", null],
  ["Clear Messages", "N", null],
] as const);

export type ControlFunction = NonNullable<(typeof CONFIGURE_CONTROLS_SLOTS)[number]>[0];

/** Returns -1 for an unknown name. */
export const slotOfFunction = (name: string): number =>
  CONFIGURE_CONTROLS_SLOTS.findIndex((slot) => slot?.[0] === name);
