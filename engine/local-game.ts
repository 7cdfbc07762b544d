/**
 * A single-player game inside the engine: its own game server, the hero, and his connection. The game outlives the
 * connection, because the hero is saved after he has left.
 */
import type { GameData } from "./files/game-data.ts";
import { USUAL_REACH } from "./map/ground.ts";
import type { GridSize } from "./rules/tables.ts";
import type { Connection } from "./server/connections.ts";
import type { Hero } from "./server/game.ts";
import { mapSeedOf } from "./server/save.ts";
import { createGameServer, type GameServer } from "./server/server.ts";
import { travelTo } from "./server/travel.ts";
import { updateVisibleRooms } from "./server/visibility.ts";

export interface Session {
  readonly server: GameServer;
  readonly hero: Hero;
  /** Null while no client is connected. */
  connection: Connection | null;
}

interface NewGame {
  readonly seed: number;
  readonly difficulty: number;
  readonly playerClass: number;
  readonly level: number;
}

/** The name of a hero who was given none. */
const NAMELESS = "PLAYER";

export function createLocalGame(data: GameData) {
  const game = {
    /** Null while there is no game. */
    session: null as Session | null,
    /** Number of games created so far. */
    made: 0,
    /** What the next new hero is called, and of which kind he is. */
    heroName: "",
    heroKind: { hardcore: false, expansion: true },
    /** Whether the hero runs or walks; applies to local and online games. */
    runs: false,
    /** Size of the stash in single-player games; null uses the size in the tables. */
    stashGrid: null as GridSize | null,
    /** Rooms each way that the page's view shows. */
    reach: USUAL_REACH,
  };

  function begin(server: GameServer, hero: Hero): void {
    game.session = { server, hero, connection: null };
    game.made++;
    setStashGrid(game.stashGrid);
    setReach(game.reach);
  }

  function setStashGrid(grid: GridSize | null): void {
    game.stashGrid = grid;
    const running = game.session?.server.game;
    if (running) running.stashGrid = grid ?? running.tables.grids.stash;
  }

  function setReach(reach: number): void {
    game.reach = reach;
    if (!game.session) return;
    const { server, hero } = game.session;
    if (server.game.reach === reach) return;
    server.game.reach = reach;
    if (hero.client) updateVisibleRooms(server.game, hero.client);
  }

  return Object.assign(game, {
    setStashGrid,
    setReach,
    /** Creates a game with a new hero, who starts in the given level if it exists. */
    create({ seed, difficulty, playerClass, level }: NewGame): boolean {
      if (data.rows.levels.size === 0 || data.rows.classes[playerClass] === undefined) return false;
      const server = createGameServer({ data, seed, difficulty });
      const hero = server.createHero({ name: game.heroName || NAMELESS, playerClass, ...game.heroKind });
      if (level !== hero.room?.level) travelTo(server.game, hero, level);
      begin(server, hero);
      return true;
    },
    /** Creates a game from a save file; returns 0 or an error code. */
    restore(file: Uint8Array, difficulty: number): number {
      const server = createGameServer({ data, seed: mapSeedOf(file), difficulty });
      const hero = server.loadHero(file);
      if (typeof hero === "number") return hero;
      begin(server, hero);
      return 0;
    },
    end() {
      game.session = null;
    },
  });
}
export type LocalGame = ReturnType<typeof createLocalGame>;
