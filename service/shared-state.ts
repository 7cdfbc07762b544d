/** The state that the three legs share. */
import type { WebSocket } from "ws";
import type { GameData } from "../engine/files/game-data.ts";
import type { RateLimit } from "../engine/server/rate-limit.ts";
import { createAccountLimit } from "./chat/account-limit.ts";
import type { ChatUser } from "./chat/channels.ts";
import { createGuessDelay, type GuessDelay } from "./chat/guess-delay.ts";
import { createGames, type Games } from "./game/running-games.ts";
import { type Accounts, openAccounts } from "./store/accounts.ts";
import { type Character, type Characters, openCharacters } from "./store/characters.ts";

/** An account's stay, from its logon until its chat connection closes. */
export interface Logon {
  readonly account: string;
  /** The random words that open the realm while this logon lasts. */
  readonly realmTicket: readonly number[];
  /** Closes its chat connection. */
  end(): void;
}

export interface World {
  readonly accounts: Accounts;
  readonly characters: Characters;
  readonly games: Games;
  /** By account: each has one logon at a time. */
  readonly logons: Map<string, Logon>;
  /** The account of each open realm connection. These outlast their logon, so that the chat can be redialled. */
  readonly realmAccounts: Map<WebSocket, string>;
  /** How often each account may still make a request that takes long. */
  readonly costlyRequests: Map<string, RateLimit>;
  readonly chatUsers: Set<ChatUser>;
  readonly guessDelay: GuessDelay;
  /** The same for new accounts; one that could not be made counts as a wrong guess. */
  readonly accountDelay: GuessDelay;
  /** Counts an account that an address wants, and returns whether it may have it. */
  readonly mayMakeAccount: (address: string) => boolean;
  /** The connections that have shown a password or a ticket. */
  readonly loggedOn: WeakSet<WebSocket>;
}

export interface WorldOptions {
  readonly data: GameData;
  /** Where accounts and characters are stored. */
  readonly folder: string;
  /** The key that encrypts the password hashes; it is created when missing. Keep it outside `folder`. */
  readonly keyFile: string;
}

export function openWorld({ data, folder, keyFile }: WorldOptions): World {
  const accounts = openAccounts(folder, keyFile);
  const characters = openCharacters(folder);
  return {
    accounts,
    characters,
    games: createGames(data, characters),
    logons: new Map(),
    realmAccounts: new Map(),
    costlyRequests: new Map(),
    chatUsers: new Set(),
    guessDelay: createGuessDelay(),
    accountDelay: createGuessDelay(),
    mayMakeAccount: createAccountLimit(),
    loggedOn: new WeakSet(),
  };
}

/** The only way from a name that a client sent to a character. */
export function ownCharacter({ characters }: World, account: string, name: string): Character | null {
  const character = characters.get(name);
  return character?.account === account ? character : null;
}
