/** The addresses of a region's three servers, which differ only in their last path segment. */
import { type Transport, webSocketTransport } from "./transport.ts";

/** The chat server, the realm and the game server. */
export type RealmService = "skrn" | "mcp" | "q9gs";

const CHAT_SERVER_PATH = /\/skrn\/?$/;

/** `base` is the region's configured endpoint, the chat server's. */
export function realmServiceUrl(base: string, service: RealmService): string {
  const url = URL.canParse(base) ? new URL(base) : null;
  if (!url || !["ws:", "wss:"].includes(url.protocol) || !CHAT_SERVER_PATH.test(url.pathname)) {
    throw new Error("configured WebSocket endpoint must use ws(s) and end in /skrn");
  }
  url.pathname = url.pathname.replace(CHAT_SERVER_PATH, `/${service}`);
  return url.href;
}

/** Begins to dial one of a region's three servers. */
export function serviceTransport({ ws }: { readonly ws?: string }, service: RealmService): Transport {
  if (!ws) throw new Error("selected region has no browser WebSocket transport");
  return webSocketTransport(realmServiceUrl(ws, service));
}
