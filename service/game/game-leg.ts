/** The game server, `/q9gs`. Its logon must show a ticket from the realm, which names the game and the character. */
import type { WebSocket } from "ws";
import { type Logon, REFUSAL, UNFRAMED } from "../../engine/server/connections.ts";
import { CLIENT_PACKETS, measureClientPacket } from "../../site/engine/packets/client-packets.ts";
import { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { answers, guarded, rateLimited, receiveFrames, send } from "../connection.ts";
import type { World } from "../shared-state.ts";
import { type Character, fileOf, headerOf, kindOf } from "../store/characters.ts";
import { type HostedGame, type Player, saveGame } from "./hosted-game.ts";

/** Returns where a logon leads, or a `REFUSAL`. */
function admit({ games }: World, { name, charClass, gameToken, gameHash }: Logon) {
  const admitted = games.redeemTicket(name, { token: gameToken, hash: gameHash });
  if (!admitted || games.isPlaying(name)) return REFUSAL.unknown;
  const { game, character } = admitted;
  const { hardcore, expansion, isDeadForGood } = kindOf(character);
  // Checked again, since the character may have died or been made anew after the ticket was issued.
  const fits = !isDeadForGood && hardcore === game.settings.hardcore && expansion === game.settings.expansion;
  if (!fits || headerOf(character).playerClass !== charClass) return REFUSAL.unknown;
  if (!games.isOpen(game)) return REFUSAL.gameGone;
  return games.isFull(game, character.account) ? REFUSAL.full : admitted;
}

function seatPlayer({ characters }: World, socket: WebSocket, game: HostedGame, character: Character): Player {
  const { server, players } = game;
  const connection = server.connect(() => {
    const hero = server.loadHero(fileOf(character));
    return typeof hero === "number" ? REFUSAL.unknown : hero;
  });
  // The greeting went out before the logon named this game.
  connection.take();

  /** Saves the hero and removes him from the world, even after a fault. Resolves to whether he is on disk. */
  async function leave(): Promise<boolean> {
    if (!players.has(player)) return true;
    try {
      connection.close();
      return saveGame(game, characters);
    } finally {
      players.delete(player);
      game.lastUsedAt = performance.now();
      if (connection.hero) server.removeHero(connection.hero);
    }
  }
  const leaveQuietly = () => guarded(socket, leave);

  const player: Player = {
    connection,
    character,
    answers: () => answers(socket),
    flush() {
      // Each piece is a message of its own: the page expects certain packets at the start of one.
      for (let bytes = connection.take(); bytes.length > 0; bytes = connection.take()) send(socket, bytes);
      // An orderly close confirms the save.
      if (!connection.isOpen) void guarded(socket, async () => ((await leave()) ? socket.close() : socket.terminate()));
    },
    hangUp() {
      void leaveQuietly();
      socket.terminate();
    },
  };
  players.add(player);
  socket.on("close", leaveQuietly);
  return player;
}

export function serveGame(world: World, socket: WebSocket): void {
  let player: Player | null = null;

  function logOn(packet: Uint8Array): void {
    if (packet[0] !== CLIENT_PACKETS.logon.opcode) return;
    const admitted = admit(world, CLIENT_PACKETS.logon.read(packet));
    if (typeof admitted === "number") {
      send(socket, SERVER_PACKETS.refuse.compose({ code: admitted }));
      socket.close();
      return;
    }
    world.loggedOn.add(socket);
    player = seatPlayer(world, socket, admitted.game, admitted.character);
    player.connection.receive(packet);
  }

  const measure = measureClientPacket;
  const stranger = rateLimited(socket, { measure, handle: logOn });
  // A game has a pace of its own.
  const guest = { measure, handle: (packet: Uint8Array) => player?.connection.receive(packet) };
  receiveFrames(socket, () => (player ? guest : stranger));
  send(socket, UNFRAMED);
}
