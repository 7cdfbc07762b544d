/** The keys that can be bound: the name the player sees, the browser's codes, and the engine's virtual-key code. */

interface Key {
  readonly name: string;
  /** Left and right modifiers and the two Enter keys count as one key; the first code stands for it. */
  readonly codes: readonly string[];
  readonly vk: number;
}

const NO_KEY = 0xffff;

const key = (name: string, vk: number, ...codes: string[]): Key => ({ name, vk, codes });
const DIGITS = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9];

const KEYS: readonly Key[] = [
  ...[..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"].map((letter) => key(letter, letter.charCodeAt(0), `Key${letter}`)),
  ...DIGITS.map((n) => key(`${n}`, 0x30 + n, `Digit${n}`)),
  ...Array.from({ length: 12 }, (_, i) => key(`F${i + 1}`, 0x70 + i, `F${i + 1}`)),
  ...DIGITS.map((n) => key(`Num Pad ${n}`, 0x60 + n, `Numpad${n}`)),
  key("~", 0xc0, "Backquote"),
  key("Space", 0x20, "Space"),
  key("Tab", 0x09, "Tab"),
  key("Enter", 0x0d, "Enter", "NumpadEnter"),
  key("Print Screen", 0x2c, "PrintScreen"),
  key("Shift", 0x10, "ShiftLeft", "ShiftRight"),
  key("Ctrl", 0x11, "ControlLeft", "ControlRight"),
  key("Alt", 0x12, "AltLeft", "AltRight"),
];

const BY_NAME = new Map<unknown, Key>(KEYS.map((entry) => [entry.name, entry]));

export const isKeyName = (value: unknown): value is string => BY_NAME.has(value);

/** Returns null for a key that can't be bound, such as Escape and the arrows. */
export const keyName = (code: string): string | null => KEYS.find(({ codes }) => codes.includes(code))?.name ?? null;

export const keyNameCode = (name: string | null): string | null => BY_NAME.get(name)?.codes[0] ?? null;

export const keyNameVk = (name: string | null): number => BY_NAME.get(name)?.vk ?? NO_KEY;

export const vkKeyName = (vk: number): string | null => KEYS.find((entry) => entry.vk === vk)?.name ?? null;
