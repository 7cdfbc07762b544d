/** Presses the game's functions through the keys that the player has bound to them. */
import { key, tapKey } from "../input/input-common.ts";
import type { KeyStroke } from "./pad-menus.ts";
import { isTyping } from "./text-grids.ts";

/** Each function's name in the table of key bindings, and its default key. */
const FN = {
  belt1: ["Use Belt 1", "Digit1"],
  belt2: ["Use Belt 2", "Digit2"],
  belt3: ["Use Belt 3", "Digit3"],
  belt4: ["Use Belt 4", "Digit4"],
  inventory: ["Inventory Screen", "KeyI"],
  character: ["Character Screen", "KeyC"],
  skillTree: ["Skill Tree", "KeyT"],
  quest: ["Quest Log", "KeyQ"],
  message: ["Message Log", "KeyM"],
  hireling: ["Hireling Screen", "KeyO"],
  help: ["Help Screen", "KeyH"],
  swap: ["Swap Weapons", "KeyW"],
  rightSkill: ["Skill Speed Bar", "KeyS"],
  showBelt: ["Show Belt", "Backquote"],
  chat: ["Chat", "Enter"],
  clear: ["Clear Screen", "Space"],
  automap: ["Automap", "Tab"],
  run: ["Toggle Run/Walk", "KeyR"],
  showItems: ["Show Items", "AltLeft"],
  party: ["Party Screen", "KeyP"],
  skill1: ["Skill 1", "F1"],
  skill2: ["Skill 2", "F2"],
  skill3: ["Skill 3", "F3"],
  skill4: ["Skill 4", "F4"],
  skill5: ["Skill 5", "F5"],
  skill6: ["Skill 6", "F6"],
  skill7: ["Skill 7", "F7"],
  skill8: ["Skill 8", "F8"],
} as const;

export type GameFunction = keyof typeof FN;

const KEY_NAMES: Readonly<Record<string, string>> = { Space: " ", Backquote: "`", Minus: "-", Equal: "=" };

/** Returns the `key` of a keyboard event for its `code`; empty for the modifiers and the numeric keypad. */
function keyNameForCode(code: string): string {
  if (/^(Key[A-Z]|Digit\d)$/.test(code)) return code.slice(-1).toLowerCase();
  if (/^(F\d\d?|Enter|Tab|Backspace|Escape)$/.test(code)) return code;
  return KEY_NAMES[code] ?? "";
}

function boundKey(name: GameFunction): KeyStroke {
  const [label, defaultCode] = FN[name];
  const code = window.__q9Shell?.controlCodeFor(label) ?? defaultCode;
  return [code, name === "showItems" && code === defaultCode ? "Alt" : keyNameForCode(code)];
}

/** Taps the function's key, unless it has no name or would be typed: only a game has functions. */
export function fnKey(name: GameFunction): void {
  const [code, keyName] = boundKey(name);
  const shell = window.__q9Shell;
  const isCharacter = keyName.length === 1;
  if (keyName && shell?.screen === "game" && !(isCharacter && isTyping(shell))) tapKey(code, keyName);
}

export function keyHold(name: GameFunction, down: boolean): void {
  key(...boundKey(name), down);
}
