/** The lobby. */
import type { ChatEvent, ChatLine } from "../../../online/chat/chat-events.ts";
import type { OnlineScreen } from "../online-screen.ts";
import type { LobbyGame, LobbyOptions } from "./lobby-options.ts";

export interface SkarLobbyScreen extends OnlineScreen {
  setGames(list: readonly LobbyGame[]): void;
  setGameInfo(lines: readonly string[], colours?: readonly number[]): void;
  listRefused(): void;
  setQueue(place: number): void;
  setChannels(list: readonly string[]): void;
  setNews(lines: readonly ChatLine[]): void;
  setMotd(text: string): void;
  chatEvent(event: ChatEvent): boolean;
  chatLine(line: ChatLine): void;
  chatLive(on: boolean): void;
  fail(error: unknown): void;
  readonly evidence: object;
}

export function createSkarLobbyScreen(_options: LobbyOptions): SkarLobbyScreen {
  throw new Error("TODO(lobby)");
}
