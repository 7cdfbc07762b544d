/**
 * The local online service. Each leg accepts the WebSockets whose path ends with its name. It listens on this machine
 * only, and accepts connections only from the page's origins.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Duplex } from "node:stream";
import { type WebSocket, WebSocketServer } from "ws";
import type { GameData } from "../engine/files/game-data.ts";
import { startGame } from "./game-leg.ts";

const LOOPBACK = "127.0.0.1";
/** The longest message accepted, in bytes. */
const LONGEST_MESSAGE = 65536;
/** How long a connection may take to reply to a ping before it counts as dead. */
const PING_TIMEOUT_MS = 5000;

export interface ServiceOptions {
  readonly data: GameData;
  /** 0 picks a free one. */
  readonly port: number;
  /** Where the page may come from, as browsers name it: "http://localhost:8080". */
  readonly origins: readonly string[];
}

export interface Service {
  /** The base URL, to which a leg's name is appended: "ws://127.0.0.1:8090/". */
  readonly address: string;
  stop(): void;
}

/** Resolves once it listens. */
export async function startService({ data, port, origins }: ServiceOptions): Promise<Service> {
  const server = createServer((_request, response) => response.writeHead(404).end());
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, LOOPBACK, resolve);
  });

  const game = startGame(data);
  const legs: Readonly<Record<string, (socket: WebSocket) => void>> = { q9gs: game.meet };
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LONGEST_MESSAGE, perMessageDeflate: false });
  const pings = hangUpDeadLines(sockets);
  server.on("upgrade", (request, stream, head) => {
    const leg = legs[(request.url ?? "").replace(/\?.*$/, "").split("/").at(-1) ?? ""];
    // Browsers always send the origin, and a page can't forge it.
    if (!origins.includes(request.headers.origin ?? "")) refuse(stream, "403 Forbidden");
    else if (!leg) refuse(stream, "404 Not Found");
    else sockets.handleUpgrade(request, stream, head, leg);
  });

  return {
    address: `ws://${LOOPBACK}:${(server.address() as AddressInfo).port}/`,
    stop() {
      game.stop();
      clearInterval(pings);
      for (const socket of sockets.clients) socket.terminate();
      server.close();
    },
  };
}

/** Closes dead connections, which would otherwise keep their hero in the game and lock his player out. */
function hangUpDeadLines(sockets: WebSocketServer): NodeJS.Timeout {
  const silent = new WeakSet<WebSocket>();
  return setInterval(() => {
    for (const socket of sockets.clients) {
      if (silent.has(socket)) {
        socket.terminate();
        continue;
      }
      silent.add(socket);
      socket.once("pong", () => silent.delete(socket));
      socket.ping();
    }
  }, PING_TIMEOUT_MS);
}

const refuse = (stream: Duplex, status: string) => stream.end(`HTTP/1.1 ${status}\r\nconnection: close\r\n\r\n`);
