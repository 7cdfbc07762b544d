/** One running game: its settings, its server and the players who are connected to it. */
import type { Connection } from "../../engine/server/connections.ts";
import type { GameServer } from "../../engine/server/server.ts";
import { type Character, type Characters, characterOf } from "../store/characters.ts";

export interface GameSettings {
  readonly name: string;
  /** Empty for a public game. */
  readonly password: string;
  readonly description: string;
  readonly difficulty: number;
  readonly maxPlayers: number;
  /** The creator's level, from which `levelDifference` counts. */
  readonly level: number;
  readonly levelDifference: number;
  readonly hardcore: boolean;
  readonly expansion: boolean;
  /** Null admits both ladder characters and others. */
  readonly ladder: boolean | null;
  /** The account that created it. */
  readonly owner: string;
}

export interface Player {
  readonly connection: Connection;
  /** As he was when he joined. */
  readonly character: Character;
  /** Resolves to whether his page still replies. */
  answers(): Promise<boolean>;
  /** Sends what the last tick has queued for him. */
  flush(): void;
  /** Drops his connection. */
  hangUp(): void;
}

export interface HostedGame {
  /** From 1 to 0xFFFF. */
  readonly id: number;
  readonly settings: GameSettings;
  readonly server: GameServer;
  readonly players: Set<Player>;
  readonly createdAt: number;
  /** When it was created, a ticket was issued or a player left. */
  lastUsedAt: number;
  /** Runs a bot after each tick. A game with a bot is never closed. */
  bot: (() => void) | null;
}

export const isEmpty = ({ players, bot }: HostedGame): boolean => players.size === 0 && !bot;

/** Whether nobody is in the game, but something that a hero dropped there. */
export function isStore(game: HostedGame): boolean {
  if (!isEmpty(game)) return false;
  for (const unit of game.server.game.units.values()) if (unit.kind === "item" && !unit.isLoot) return true;
  return false;
}

/** In seconds. */
export const uptimeOf = ({ createdAt }: HostedGame): number => Math.floor((performance.now() - createdAt) / 1000);

/**
 * Saves all heroes of a game in one write, so that an item that changed hands is stored exactly once, whenever the
 * service is killed. Resolves once they are on disk, or to false when that failed.
 */
export async function saveGame({ server, players }: HostedGame, characters: Characters): Promise<boolean> {
  try {
    return await characters.update(
      [...players].flatMap(({ connection: { hero }, character }) =>
        hero ? [characterOf(server, hero, character)] : [],
      ),
    );
  } catch (error) {
    // Saving is the last step of a failed game and of a closed socket, where an error would end the process.
    console.error("A game was not saved:", error);
    return false;
  }
}
