/** The running games, and the tickets that admit a character to one. */
import { randomInt } from "node:crypto";
import type { GameData } from "../../engine/files/game-data.ts";
import type { HeroIdentity } from "../../engine/server/new-hero.ts";
import { createGameServer, type GameServer } from "../../engine/server/server.ts";
import { TICK_MS } from "../../site/lib/game-tick.ts";
import { type Character, type Characters, characterOf } from "../store/characters.ts";
import { nameKey } from "../store/table.ts";
import { type GameSettings, type HostedGame, isEmpty, isStore, saveGame } from "./hosted-game.ts";

const MAX_GAMES = 32;
const MAX_GAMES_OF_ACCOUNT = 4;
const LAST_ID = 0xffff;
const TICKET_MS = 60_000;
/** How long a game waits for a player when nobody is in it and nothing was dropped there. */
const EMPTY_GAME_MS = 60_000;
const AUTOSAVE_TICKS = 10_000 / TICK_MS;

/** What a client shows to the game server. */
export interface TicketCode {
  readonly token: number;
  readonly hash: number;
}

interface Ticket extends TicketCode {
  readonly game: HostedGame;
  readonly account: string;
  readonly expiresAt: number;
}

export type Games = ReturnType<typeof createGames>;

export function createGames(data: GameData, characters: Characters) {
  const games = new Map<string, HostedGame>();
  /** By character: a new ticket replaces the previous one. */
  const tickets = new Map<string, Ticket>();
  let lastId = 0;
  /** A game that never runs, in which new heroes are made. */
  let workshop: GameServer | undefined;

  const newServer = (difficulty: number) => createGameServer({ data, seed: randomInt(1, 2 ** 32), difficulty });
  const find = (name: string) => games.get(nameKey(name));
  const isOpen = (game: HostedGame) => find(game.settings.name) === game;
  const allPlayers = () => [...games.values()].flatMap(({ players }) => [...players]);

  const playerOf = (name: string) => allPlayers().find(({ character }) => nameKey(character.name) === nameKey(name));

  const close = (game: HostedGame) => void games.delete(nameKey(game.settings.name));

  /** Closes a game in which there is neither a player nor anything that one has dropped. */
  function closeIfUnused(game: HostedGame): void {
    if (isOpen(game) && isEmpty(game) && !isStore(game)) close(game);
  }

  function closeLongestEmpty(): void {
    const [longest] = [...games.values()].filter(isEmpty).sort((a, b) => a.lastUsedAt - b.lastUsedAt);
    if (longest) close(longest);
  }

  /**
   * Who makes one game after another leaves empty ones behind, which are closed when he reaches the limit. Those that
   * hold something stay, and don't count, until there are too many games in all.
   */
  function makeRoomFor(account: string): boolean {
    const own = () => [...games.values()].filter((game) => game.settings.owner === account && !isStore(game));
    if (own().length >= MAX_GAMES_OF_ACCOUNT) own().forEach(closeIfUnused);
    if (own().length >= MAX_GAMES_OF_ACCOUNT) return false;
    if (games.size >= MAX_GAMES) closeLongestEmpty();
    return games.size < MAX_GAMES;
  }

  function run(game: HostedGame): void {
    try {
      game.server.tick();
      game.bot?.();
      for (const player of game.players) player.flush();
      if (game.server.game.tick % AUTOSAVE_TICKS === 0) saveGame(game, characters);
    } catch (error) {
      // One broken game must not take the others with it.
      console.error("A game failed:", error);
      for (const player of game.players) player.hangUp();
    }
  }

  return {
    find,
    isOpen,
    closeIfUnused,
    /** The games without a password. */
    listed: () => [...games.values()].filter(({ settings }) => settings.password === ""),

    isPlaying: (name: string) => playerOf(name) !== undefined,

    /** Disconnects the hero's player if his line has died: he may be at the door again before the service notices. */
    async releaseIfDead(name: string): Promise<void> {
      const player = playerOf(name);
      if (player && !(await player.answers())) player.hangUp();
    },

    /** Whether there is no place for a hero of the account. Who else has a ticket and is on his way has one already. */
    isFull(game: HostedGame, account: string): boolean {
      const isComing = (ticket: Ticket) =>
        ticket.game === game && ticket.account !== account && performance.now() <= ticket.expiresAt;
      // Who turns back may come with another hero, and has a ticket for each.
      const coming = new Set([...tickets.values()].filter(isComing).map((ticket) => ticket.account));
      return game.server.game.heroes.size + coming.size >= game.settings.maxPlayers;
    },

    /** Returns null when there are too many games, or too many of this account. */
    create(settings: GameSettings): HostedGame | null {
      if (!makeRoomFor(settings.owner)) return null;
      lastId = (lastId % LAST_ID) + 1;
      const server = newServer(settings.difficulty);
      const now = performance.now();
      const game: HostedGame = {
        id: lastId,
        settings,
        server,
        players: new Set(),
        createdAt: now,
        lastUsedAt: now,
        bot: null,
      };
      games.set(nameKey(settings.name), game);
      return game;
    },

    newCharacter(identity: HeroIdentity, owner: Pick<Character, "account" | "ladder">): Character {
      workshop ??= newServer(0);
      const hero = workshop.createHero(identity);
      const character = characterOf(workshop, hero, owner);
      workshop.removeHero(hero);
      return character;
    },

    issueTicket(game: HostedGame, { name, account }: Character): TicketCode {
      const code = { token: randomInt(1, 2 ** 16), hash: randomInt(1, 2 ** 32) };
      game.lastUsedAt = performance.now();
      tickets.set(nameKey(name), { ...code, game, account, expiresAt: performance.now() + TICKET_MS });
      return code;
    },

    /** Uses up a ticket. Returns null when it is unknown, used, expired or another character's. */
    redeemTicket(name: string, { token, hash }: TicketCode): { game: HostedGame; character: Character } | null {
      const ticket = tickets.get(nameKey(name));
      if (ticket?.token !== token || ticket.hash !== hash) return null;
      tickets.delete(nameKey(name));
      // The character may have been deleted since, and his name taken by somebody else.
      const character = characters.get(name);
      if (character?.account !== ticket.account || performance.now() > ticket.expiresAt) return null;
      return { game: ticket.game, character };
    },

    /** Advances every game that has players by one tick. */
    tick(): void {
      // An unused ticket would keep its game in memory after that has closed.
      for (const [name, { expiresAt }] of tickets) if (performance.now() > expiresAt) tickets.delete(name);
      for (const game of games.values()) {
        if (game.players.size > 0) run(game);
        else if (performance.now() - game.lastUsedAt > EMPTY_GAME_MS) closeIfUnused(game);
      }
    },

    /** Withdraws an account's tickets, and saves and disconnects its characters. */
    evict(account: string): void {
      for (const [name, ticket] of tickets) if (ticket.account === account) tickets.delete(name);
      for (const player of allPlayers()) if (player.character.account === account) player.hangUp();
    },

    /** Saves and disconnects everybody. */
    stop(): void {
      for (const player of allPlayers()) player.hangUp();
    },
  };
}
