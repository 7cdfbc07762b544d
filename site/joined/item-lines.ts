/** Lines of an item's text, and how each is coloured. */

/** A `TEXT_COLOUR`, or "v": a white label with blue numbers. */
export type LineColour = number | "v";

export interface ItemLines {
  readonly lines: readonly string[];
  readonly colours: readonly LineColour[];
}

const MARK = "\u0001";

/** The engine begins a coloured line with a mark and one character for the colour. */
export function parseItemLines(rawLines: readonly string[]): ItemLines {
  const isMarked = (line: string) => line.startsWith(MARK);
  return {
    lines: rawLines.map((line) => (isMarked(line) ? line.slice(2) : line)),
    colours: rawLines.map((line) => {
      if (!isMarked(line)) return 0;
      return line[1] === "v" ? "v" : Number(line[1]) || 0;
    }),
  };
}
