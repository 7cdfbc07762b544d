/** Deletes a realm character for the character selection, which treats a refusal as an outcome and not as an error. */
import { failureFields } from "../failure.ts";
import { mcpDeleteCharacter } from "./characters.ts";
import type { McpCharacter } from "./roster.ts";
import type { McpSession } from "./session.ts";

export interface RealmDeletion<Card> {
  /** The confirmation closes, also after a refusal. */
  readonly status: "deleted";
  /** The realm's code; 0 when the character is gone. */
  readonly refused: number;
  readonly characters: Card[];
}

/** Rejects when the connection is lost or the realm is silent. */
export async function deleteRealmCharacter<Card>(
  session: McpSession,
  name: string,
  toCard: (character: McpCharacter) => Card,
  { send = mcpDeleteCharacter } = {},
): Promise<RealmDeletion<Card>> {
  let refused = 0;
  try {
    await send(session, name);
  } catch (error) {
    const { result } = failureFields(error);
    if (result === undefined) throw error;
    refused = result;
  }
  return { status: "deleted", refused, characters: session.list.characters.map((character) => toCard(character)) };
}
