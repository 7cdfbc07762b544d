/** The game server behind a WebSocket: one world for everybody who comes, 25 ticks a second. */
import type { RawData, WebSocket } from "ws";
import type { GameData } from "../engine/files/game-data.ts";
import { type Logon, REFUSAL } from "../engine/server/connections.ts";
import type { Hero } from "../engine/server/game.ts";
import { createGameServer } from "../engine/server/server.ts";
import { EDITION, MAX_CLIENT_PACKET, measureClientPacket } from "../site/engine/packets/client-packets.ts";
import { TICK_MS } from "../site/lib/game-tick.ts";
import { joinBytes } from "../site/lib/record.ts";

const NORMAL = 0;
const MOST_PLAYERS = 8;
/** Most bytes buffered for a client that doesn't read before it is disconnected. */
const MOST_WAITING = 4 * 1024 * 1024;

const NAME = /^[A-Za-z]+(?:[-_][A-Za-z]+)?$/;
const HARDCORE = false;

export interface GameLeg {
  meet(socket: WebSocket): void;
  stop(): void;
}

export function startGame(data: GameData): GameLeg {
  const server = createGameServer({ readFile: data.read, seed: Date.now() >>> 0, difficulty: NORMAL });
  /** Heroes who have left, by name, for as long as the service runs. */
  const saved = new Map<string, { readonly playerClass: number; readonly file: Uint8Array }>();
  const players = new Set<{ frame(): void }>();

  /** Until there is a realm with characters of its own, anyone may play any hero by name. */
  function admit({ name, charClass, edition }: Logon): Hero | number {
    const isPlaying = [...server.game.heroes].some((hero) => hero.name.toLowerCase() === name.toLowerCase());
    if (!NAME.test(name) || isPlaying || data.rows.classes[charClass] === undefined) return REFUSAL.unknown;
    if (server.game.heroes.size >= MOST_PLAYERS) return REFUSAL.full;
    const known = saved.get(name.toLowerCase());
    if (known) return known.playerClass === charClass ? server.loadHero(known.file) : REFUSAL.unknown;
    const expansion = edition === EDITION.expansion;
    return server.createHero({ name, playerClass: charClass, hardcore: HARDCORE, expansion });
  }

  function meet(socket: WebSocket): void {
    const connection = server.connect(admit);
    let unread: Uint8Array = new Uint8Array();

    /** Handles packets one at a time, so a flood costs no more memory than its own bytes. */
    function onMessage(message: RawData): void {
      unread = joinBytes([unread, new Uint8Array(message as Buffer)]);
      let size = measureClientPacket(unread);
      for (; size > 0; size = measureClientPacket(unread)) {
        connection.receive(unread.subarray(0, size));
        unread = unread.subarray(size);
      }
      if (size < 0 || unread.length > MAX_CLIENT_PACKET) socket.terminate();
    }

    /** One message per tick: the page expects certain packets at the start of a message. */
    function frame(): void {
      const bytes = connection.take();
      if (bytes.length > 0) socket.send(bytes);
      if (socket.bufferedAmount > MOST_WAITING) socket.terminate();
      else if (bytes.length === 0 && !connection.isOpen) {
        leave();
        socket.close();
      }
    }

    /** Saves the hero and removes him from the world before his player can reconnect. */
    function leave(): void {
      if (!players.delete(player)) return;
      connection.close();
      const { hero } = connection;
      if (!hero) return;
      saved.set(hero.name.toLowerCase(), { playerClass: hero.playerClass, file: server.saveHero(hero) });
      server.removeHero(hero);
    }

    const player = { frame };
    players.add(player);
    frame();
    socket.on("message", onMessage);
    // The socket closes by itself after an error.
    socket.on("error", () => {});
    socket.on("close", leave);
  }

  const clock = setInterval(() => {
    if (players.size === 0) return;
    server.tick();
    for (const player of players) player.frame();
  }, TICK_MS);
  return { meet, stop: () => clearInterval(clock) };
}
