/** The text of the lobby's notice for a game that could not be created or joined, or that has ended. */
import type { FailureFields } from "../../../online/failure.ts";
import type { StringTable } from "../online-screen.ts";
import type { LobbyCharacter } from "./lobby-options.ts";

type Character = Pick<LobbyCharacter, "name" | "expansion" | "ladder">;
type GameError = FailureFields & { readonly message?: string };

/** For each realm request, the string of each result and of any other. */
const refusalStrings = ({ expansion, ladder }: Character): Record<string, Record<number | string, number>> => ({
  charlogon: { 70: 5133, 123: 11145 },
  create: { 30: 5137, 31: 5138, 32: 5139, other: 5140 },
  join: {
    41: 5160,
    42: 5159,
    43: 5161,
    44: 5162,
    113: 5158,
    115: expansion ? 21794 : 5364,
    116: expansion ? 21793 : 5363,
    120: 10101,
    121: 10102,
    125: ladder ? 10929 : 10930,
    other: 5141,
  },
});

/** `error` may be a plain record. Its own message is shown when no string applies. */
export function gameErrorText(error: unknown, string: StringTable, character: Character): string {
  const { noticeString, mcpStage, mcpResult, message = String(error) } = Object(error) as GameError;
  if (noticeString) return string(noticeString) || message;
  const strings = mcpStage && refusalStrings(character)[mcpStage];
  const index = strings?.[mcpResult ?? "other"] ?? strings?.other;
  return (index && string(index).replace("%s", () => character.name)) || message;
}
