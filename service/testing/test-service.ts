/** A service on a temporary folder, for tests and benchmarks. */
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sampleGameData } from "../../engine/testing/sample-game.ts";
import { NO_LEVEL_DIFFERENCE } from "../../site/engine/packets/realm-messages.ts";
import { MAX_PLAYERS } from "../../site/engine/values.ts";
import type { TicketCode } from "../game/running-games.ts";
import { attachService } from "../service.ts";

export const ORIGIN = "http://localhost:8080";

export type TestService = Awaited<ReturnType<typeof attachTestService>>;

/** Attaches a service to a server that listens on this machine. */
export async function attachTestService(server: Server, pageOrigin = ORIGIN) {
  const base = mkdtempSync(join(tmpdir(), "ashloom-service-"));
  const folder = join(base, "data");
  const options = { data: await sampleGameData(), folder, keyFile: join(base, "key"), origins: [pageOrigin, ORIGIN] };
  let service = attachService(server, options);

  return {
    /** The base URL, to which a leg's name is appended: "ws://127.0.0.1:8090/". */
    address: `ws://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    options,
    world: () => service.world,

    /** Drops all connections and starts again from what is on disk, at the same address. */
    restart(): void {
      service.stop();
      service = attachService(server, options);
    },

    /** A shortcut past the chat server and the realm. It creates the character and the game where they are missing. */
    ticketFor(name: string, playerClass: number, gameName = "Test"): TicketCode {
      const { characters, games } = service.world;
      const kind = { hardcore: false, expansion: true };
      const character =
        characters.get(name) ?? games.newCharacter({ name, playerClass, ...kind }, { account: name, ladder: false });
      characters.set(name, character);
      const limits = {
        maxPlayers: MAX_PLAYERS,
        level: 1,
        levelDifference: NO_LEVEL_DIFFERENCE,
        ladder: null,
        owner: name,
      };
      const game =
        games.find(gameName) ??
        games.create({ name: gameName, password: "", description: "", difficulty: 0, ...kind, ...limits });
      if (!game) throw new Error("there are too many games");
      return games.issueTicket(game, character);
    },

    stop(): void {
      service.stop();
      server.close();
      rmSync(base, { recursive: true, force: true });
    },
  };
}

/** A service on a port of its own, without a page. */
export async function startTestService(): Promise<TestService> {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  return attachTestService(server);
}
