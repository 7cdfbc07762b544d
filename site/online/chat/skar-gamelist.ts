/** The chat server's list of open games, which the lobby shows when it has no realm session to ask. */
import { CHAT_REPLIES, CHAT_REQUESTS, SID, skrnPacket } from "../../engine/packets/chat-messages.ts";
import { joinBytes } from "../../lib/record.ts";

const GAME_LIST_ID = SID.GETADVLISTEX;
/** How often an open join panel asks for its list again. */
export const GAME_REFRESH_MS = 15_000;

const GAMES_WANTED = 25;
const DIGIT_ZERO = 0x30;
/** Difficulties from this one up are those of hardcore games. */
const FIRST_HARDCORE = 3;
const PROGRESSION_MASK = 0x1f;
const PROGRESSION_PER_DIFFICULTY = 5;

export interface GameListEntry {
  readonly name: string;
  /** Whether the game has one. */
  readonly password: boolean;
  readonly difficulty: number;
  readonly description: string;
  readonly status: number;
  readonly uptime: number;
  readonly address: string;
}

export const getGamesPacket = (count = GAMES_WANTED): Uint8Array =>
  skrnPacket(GAME_LIST_ID, CHAT_REQUESTS.gameList.compose({ count: count & 0xff }));

/** A reply that is cut short gives its complete games. */
export function parseGameList(body: Uint8Array): GameListEntry[] {
  const { gameList, game } = CHAT_REPLIES;
  return game
    .readList(body.subarray(gameList.headSize), gameList.read(body)?.count ?? 0)
    .map(({ name, password, statstring, status, uptime, ip }) => ({
      name,
      password: password !== "",
      difficulty: statstring === "" ? 0 : statstring.charCodeAt(0) - DIGIT_ZERO,
      description: statstring.slice(1),
      status,
      uptime,
      address: ip.join("."),
    }));
}

/** The games that the character's progress lets it see. */
export function filterGames(
  games: readonly GameListEntry[],
  { progression = 0, hardcore = false } = {},
): GameListEntry[] {
  const reach = Math.floor((progression & PROGRESSION_MASK) / PROGRESSION_PER_DIFFICULTY) + 1;
  return games.filter(({ difficulty }) =>
    hardcore ? difficulty >= FIRST_HARDCORE && difficulty <= FIRST_HARDCORE + reach : difficulty <= reach,
  );
}

interface ListedGame {
  readonly name: string;
  readonly password?: string;
  readonly difficulty?: number;
  readonly description?: string;
}

/** A reply body, for a fake server. */
export function encodeGameList(games: readonly ListedGame[]): Uint8Array {
  const entries = games.map(({ name, password = "", difficulty = 0, description = "" }, index) =>
    CHAT_REPLIES.game.compose({
      type: 1,
      language: 0x409,
      family: 2,
      ip: Uint8Array.of(127, 0, 0, index + 1),
      name,
      password,
      statstring: String.fromCharCode(DIGIT_ZERO + difficulty) + description,
    }),
  );
  return joinBytes([CHAT_REPLIES.gameList.compose({ count: games.length }), ...entries]);
}
