/** Online play from the title menu to the lobby: its screens, and what outlives a single game's connection. */

import type { OnDelete } from "../../../front-end/characters/delete-confirm-flow.ts";
import type { NewCharacter } from "../../../front-end/creation/charcreate.ts";
import type { SkarLobbyScreen } from "../../../front-end/online/lobby/skar-lobby.ts";
import type { SkarLoginScreen } from "../../../front-end/online/login/skar-login.ts";
import type { SkarConnectingPopup } from "../../../front-end/online/skar-connecting.ts";
import type { SkarInput } from "../../../input/skar-input.ts";
import { createLatest } from "../../../lib/latest.ts";
import type { ChatUser } from "../../../online/chat/skar-chat.ts";
import { createSlashState } from "../../../online/chat/skar-slash.ts";
import type { McpCharacter } from "../../../online/realm/roster.ts";
import type { Transport } from "../../../online/transport.ts";
import { clear, lazy, none } from "../lazy.ts";
import type { Shell } from "../shell.ts";
import type { RealmServer } from "./connection-state.ts";

/** What the rest of the shell may ask of `site/shell/online/`. */
export interface OnlineFlows {
  showConfiguredRealmLogin(shell: Shell, server: RealmServer, skrn: Transport): void;
  leaveRealmLogin(shell: Shell): void;
  createRealmCharacter(shell: Shell, character: NewCharacter): Promise<void>;
  cancelRealmCreation(shell: Shell): void;
  deleteRealmCharacterFromSelect(shell: Shell, name: string): ReturnType<OnDelete>;
  enterSkarLobby(shell: Shell, name: string): void;
  lobbyChatUser(shell: Shell, name: string): ChatUser;
  leaveRealmGame(shell: Shell, noticeString?: number | null): Promise<void>;
}

export const createOnlineState = () => ({
  /** Both are null until the first dial has loaded the online code. */
  flows: none<OnlineFlows>(),
  skarInput: none<SkarInput>(),
  /** The dial that is under way, and its popup. */
  latestDial: createLatest(),
  skarConnecting: none<SkarConnectingPopup>(),
  skarLogin: lazy<SkarLoginScreen>(),
  skarLobby: lazy<SkarLobbyScreen>(),
  latestLobby: createLatest(),
  /** New with each logon. */
  slash: createSlashState(),
  realmCharacters: [] as readonly McpCharacter[],
  /** The lower-case names of the hardcore heroes who died in this page. */
  realmDeadNames: new Set<string>(),
  /** The way back from a game, while it is under way. */
  lobbyReturn: none<Promise<void>>(),
});

export type OnlineState = ReturnType<typeof createOnlineState>;

/** Drops the lobby, and what was asked for in it. */
export function dropLobby({ online }: Shell): void {
  online.latestLobby.end();
  clear(online.skarLobby);
}
