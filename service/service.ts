/**
 * The local online service: chat server, realm and game server in one process. Each of these legs accepts the
 * WebSockets whose path ends with its name, and only from the page's origins.
 */
import type { IncomingMessage, Server } from "node:http";
import type { Duplex } from "node:stream";
import { TLSSocket } from "node:tls";
import { type WebSocket, WebSocketServer } from "ws";
import { TICK_MS } from "../site/lib/game-tick.ts";
import { serveChat } from "./chat/chat-leg.ts";
import { addCompanion } from "./companion.ts";
import { serveGame } from "./game/game-leg.ts";
import { serveRealm } from "./realm/realm-leg.ts";
import { openWorld, type World, type WorldOptions } from "./shared-state.ts";
import { lockFolder } from "./store/folder-lock.ts";

const LEGS = new Map([
  ["skrn", serveChat],
  ["mcp", serveRealm],
  ["q9gs", serveGame],
]);

/** The longest message accepted, in bytes. */
const LONGEST_MESSAGE = 65536;
/** How long a connection may stay without logging on. The page's login screen dials again. */
const LOGON_TIMEOUT_MS = 5 * 60_000;
/** How long a connection may take to reply to a ping before it counts as dead. A phone may be gone for some seconds. */
const PING_TIMEOUT_MS = 10_000;
/** After a longer standstill the games go on from where they were. */
const MOST_BEHIND_MS = 5 * TICK_MS;
/** How often a failed save is tried again when no game makes another. */
const SAVE_AGAIN_MS = 60_000;

export interface ServiceOptions extends WorldOptions {
  /** Where the page may come from, as browsers name it: "http://localhost:8080". */
  readonly origins: readonly string[];
}

export interface Service {
  readonly world: World;
  /** Saves the heroes and closes all connections. The HTTP server keeps running. */
  stop(): void;
}

/** Takes over the WebSocket requests of an HTTP server. Throws when the stored data is in use or can't be read. */
export function attachService(server: Server, options: ServiceOptions): Service {
  const { world, unlock } = openLockedWorld(options);
  addCompanion(world);

  const sockets = new WebSocketServer({ noServer: true, maxPayload: LONGEST_MESSAGE, perMessageDeflate: false });
  const timers = [
    hangUpDeadLines(sockets),
    runGames(world),
    setInterval(() => world.characters.isSaved(), SAVE_AGAIN_MS),
  ];

  function onUpgrade(request: IncomingMessage, stream: Duplex, head: Buffer): void {
    // A stream or socket closes by itself after an error, but one without a listener would end the process.
    stream.on("error", () => {});
    const serve = LEGS.get((request.url ?? "").replace(/\?.*$/, "").split("/").at(-1) ?? "");
    if (!isFromPage(request, options.origins)) refuse(stream, "403 Forbidden");
    else if (!serve) refuse(stream, "404 Not Found");
    else
      sockets.handleUpgrade(request, stream, head, (socket) => {
        socket.on("error", () => {});
        hangUpStranger(world, socket);
        serve(world, socket, request.socket.remoteAddress ?? "");
      });
  }
  server.on("upgrade", onUpgrade);

  return {
    world,
    stop() {
      server.off("upgrade", onUpgrade);
      for (const timer of timers) clearInterval(timer);
      world.games.stop();
      for (const socket of sockets.clients) socket.terminate();
      world.accounts.close();
      world.characters.close();
      unlock();
    },
  };
}

/** A repeating timer is a little late each time, and the games would fall behind their players. */
function runGames({ games }: World): NodeJS.Timeout {
  let due = performance.now();
  return setInterval(() => {
    const now = performance.now();
    due = Math.max(due, now - MOST_BEHIND_MS);
    for (; due < now - TICK_MS / 2; due += TICK_MS) games.tick();
  }, TICK_MS);
}

function openLockedWorld(options: WorldOptions) {
  const unlock = lockFolder(options.folder);
  try {
    return { world: openWorld(options), unlock };
  } catch (error) {
    unlock();
    throw error;
  }
}

/**
 * Browsers always send the origin, and a page can't forge it. Over TLS the server's own page is accepted under any name,
 * since the browser has checked that name against the certificate. Without TLS any site could point its name here.
 */
function isFromPage({ headers: { origin = "", host }, socket }: IncomingMessage, origins: readonly string[]): boolean {
  return origins.includes(origin) || (socket instanceof TLSSocket && origin === `https://${host}`);
}

function hangUpStranger({ loggedOn }: World, socket: WebSocket): void {
  const timer = setTimeout(() => loggedOn.has(socket) || socket.terminate(), LOGON_TIMEOUT_MS);
  timer.unref();
  socket.once("close", () => clearTimeout(timer));
}

/** Closes dead connections, which would otherwise leave their hero standing in the game. */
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

/** Ends the connection from this side too: the client may never do it. */
function refuse(stream: Duplex, status: string): void {
  stream.once("finish", () => stream.destroy());
  stream.end(`HTTP/1.1 ${status}\r\nconnection: close\r\n\r\n`);
}
