/** What the lobby needs from the shell, and the records that pass between them. */
import type { SlashState } from "../../../online/chat/skar-slash.ts";
import type { LadderEntry } from "../../../online/realm/realm-ladder.ts";
import type { SceneArt } from "../../scene-kit.ts";
import type { StringTable } from "../online-screen.ts";
import type { LobbyFigure } from "./skar-lobby-figure.ts";

export interface LobbyCharacter {
  readonly name: string;
  readonly charClass: number;
  readonly level: number;
  readonly expansion: boolean;
  readonly hardcore: boolean;
  readonly dead: boolean;
  readonly ladder: boolean;
  readonly progression: number;
}

/** A row of the join panel. */
export interface LobbyGame {
  readonly name: string;
  readonly description?: string;
  readonly players?: number;
  readonly difficulty?: number;
}

export interface JoinGameRequest {
  readonly gameName: string;
  readonly gamePassword: string;
  readonly difficulty: number;
}

export interface CreateGameRequest extends JoinGameRequest {
  readonly maxPlayers: number;
  /** 0xFF for no limit. */
  readonly levelDifference: number;
  readonly description: string;
}

export interface LobbyOptions extends SceneArt {
  readonly string: StringTable;
  readonly figure: LobbyFigure;
  readonly character: LobbyCharacter;
  readonly slash: SlashState;
  /** The realm is being dialled again. Until it answers, the lobby can only be left. */
  isReturning(): boolean;
  charTitle(charClass: number, progression: number, hardcore: boolean, expansion: boolean): string;
  onRefreshGames(): void;
  /** CANCEL is to make these two reject at once. */
  onCreateGame(game: CreateGameRequest, cancel: AbortSignal): Promise<unknown>;
  onJoinGame(game: JoinGameRequest, cancel: AbortSignal): Promise<unknown>;
  /** Absent when the server gives no details of a game. */
  readonly onSelectGame?: ((gameName: string) => void) | undefined;
  onEnterChat(): void;
  onJoinChannel(channel: string): void;
  onRefreshChannels(): void;
  /** Returns true when the line was sent or queued. */
  onSendChat(text: string): boolean;
  /** 0 standard, 1 hardcore, 2 expansion, 3 expansion hardcore. */
  onLadder(kind: number): Promise<readonly LadderEntry[]>;
  onQuit(): void;
}
