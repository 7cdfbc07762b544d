/** Test helper: a server and its clients side by side, so that their states can be compared. */
import assert from "node:assert/strict";
import { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import { cutPackets } from "../../site/engine/packets/packet-run.ts";
import { measureServerPacket } from "../../site/engine/packets/server-packets.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { Roster } from "../../site/social/skar-roster.ts";
import { startUse, takeSends } from "../client/actions.ts";
import { createJoinedGame } from "../client/client.ts";
import type { GameData } from "../files/game-data.ts";
import type { Hero } from "../server/game.ts";
import type { GameServer } from "../server/server.ts";
import { clientPacket, type PacketName, type PacketValues } from "./client-packet.ts";
import { logonOf } from "./player.ts";

const GREETING = 2;

/** Before these packets the page has its client start the use. */
export const USES: ReadonlySet<PacketName> = new Set(["interact", "pickUp"]);

export function playBothSides(data: GameData, server: GameServer, hero: Hero) {
  const connection = server.connect(() => hero);
  const joined = createJoinedGame(data);
  /** What the page's party screen shows. */
  const roster = new Roster();
  roster.myId = hero.guid;
  const greeting = connection.take();
  const take = () => {
    const chunks: Uint8Array[] = [];
    for (let chunk = connection.take(); chunk.length > 0; chunk = connection.take()) chunks.push(chunk);
    const bytes = joinBytes(chunks);
    for (const packet of cutPackets(bytes, measureServerPacket).packets) roster.feed(packet.bytes);
    return bytes;
  };

  const player = {
    hero,
    connection,
    joined,
    roster,
    /** Whether the last delivery had anything in it. */
    hasHeard: false,
    get client() {
      return joined.client;
    },
    /** Delivers all the server's queued packets to the client. */
    listen(): void {
      const bytes = take();
      player.hasHeard = bytes.length > 0;
      joined.receive(bytes);
    },
    send<Name extends PacketName>(name: Name, values: PacketValues<Name>): number {
      if (USES.has(name)) startUse(joined.client);
      const taken = connection.receive(clientPacket(name, values));
      player.listen();
      return taken;
    },
  };

  joined.receive(greeting);
  connection.receive(clientPacket("logon", logonOf(hero)));
  connection.receive(CLIENT_PACKETS.enterGame.compose({}));
  assert.ok(joined.receive(take()) > GREETING, "the client takes the join in");
  return player;
}

export type BothSides = ReturnType<typeof playBothSides>;

/** The server's tick, then each client's, as the page runs them. */
export function run(server: GameServer, players: readonly BothSides[], ticks: number, eachTick = () => {}): void {
  for (let i = 0; i < ticks; i++) {
    server.tick();
    for (const player of players) {
      player.listen();
      player.joined.tick();
    }
    for (const { client, connection } of players) takeSends(client).forEach(connection.receive);
    for (const player of players) player.listen();
    eachTick();
  }
}
