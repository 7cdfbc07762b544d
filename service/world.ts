/** The state that the three legs share. */
import type { GameData } from "../engine/files/game-data.ts";
import type { ChatUser } from "./chat/channels.ts";
import { createGames, type Games } from "./game/games.ts";
import { type Accounts, openAccounts } from "./store/accounts.ts";
import { type Character, type Characters, openCharacters } from "./store/characters.ts";

/** An account's stay, from its logon until its chat connection closes. */
export interface Logon {
  readonly account: string;
  /** Closes its chat connection. */
  end(): void;
}

export interface World {
  readonly accounts: Accounts;
  readonly characters: Characters;
  readonly games: Games;
  /** By account: each has one logon at a time. */
  readonly logons: Map<string, Logon>;
  /** By account: the random words that open the realm while it is logged on. They outlast a redial of the chat. */
  readonly realmTickets: Map<string, readonly number[]>;
  readonly chatUsers: Set<ChatUser>;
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
    realmTickets: new Map(),
    chatUsers: new Set(),
  };
}

/** The only way from a name that a client sent to a character. */
export function ownCharacter({ characters }: World, account: string, name: string): Character | null {
  const character = characters.get(name);
  return character?.account === account ? character : null;
}
