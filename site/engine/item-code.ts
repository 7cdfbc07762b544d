/** The code of a kind of item: up to four characters, which the engine passes as one number. */

export const GOLD_CODE = "gld";
export const CUBE_CODE = "box";

/** Four characters as a number, the first one lowest; blanks fill a short code. */
export function codeNumber(code: string): number {
  const [a = 32, b = 32, c = 32, d = 32] = Array.from(code, (character) => character.charCodeAt(0));
  return (a | (b << 8) | (c << 16) | (d << 24)) >>> 0;
}

/** An item's code without padding. As a number it holds four characters, the first in the low byte. */
export function codeText(code: string | number): string {
  const letters =
    typeof code === "string" ? code : String.fromCharCode(...[0, 8, 16, 24].map((shift) => (code >>> shift) & 0xff));
  return letters.replaceAll("\0", "").trim();
}
