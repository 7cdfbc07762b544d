/** What the rows of a Talk box say, and which quest a line belongs to. */

// biome-ignore format: one line an act
const QUEST_MESSAGE_RANGES: readonly (readonly [first: number, last: number, act: number, quest: number])[] = [
  [64, 80, 1, 1], [81, 96, 1, 2], [97, 126, 1, 4], [127, 145, 1, 5], [146, 165, 1, 3], [166, 184, 1, 6],
  [304, 334, 2, 1], [335, 339, 2, 2], [340, 372, 2, 3], [373, 407, 2, 4], [408, 429, 2, 5], [430, 452, 2, 6],
  [527, 542, 3, 4], [543, 548, 3, 2], [549, 570, 3, 1], [571, 593, 3, 3], [594, 627, 3, 5], [628, 663, 3, 6],
  [670, 677, 4, 1], [678, 680, 4, 3], [681, 685, 4, 2], [20000, 20001, 4, 2],
  [20077, 20095, 5, 1], [20096, 20115, 5, 2], [20116, 20136, 5, 3], [20137, 20152, 5, 4], [20153, 20168, 5, 5],
  [20169, 20180, 5, 6],
];

/** `quest` is the place of its word among those of the act. */
export function questOfMessage(stringId: number): { readonly act: number; readonly quest: number } | null {
  const range = QUEST_MESSAGE_RANGES.find(([first, last]) => stringId >= first && stringId <= last);
  return range ? { act: range[2], quest: range[3] } : null;
}

interface TalkLines {
  /** The line of a topic. */
  readonly stringId: number;
  /** The line that the engine selects for this person and hero; negative for none. */
  readonly retail?: number;
  /** Stand-ins for an introduction: the person's plain line, and the one heard first. */
  readonly plain?: number;
  readonly said?: number;
}

/** Returns the line that a row speaks, as a string index; null when it has none. */
export function talkSpeechId(
  action: "topic" | "intro" | "gossip",
  { stringId, retail = -1, plain, said }: TalkLines,
): number | null {
  if (action === "topic") return stringId;
  if (retail >= 0) return retail;
  return action === "intro" ? (plain ?? said ?? null) : null;
}
