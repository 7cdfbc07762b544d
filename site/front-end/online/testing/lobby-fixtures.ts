/** A lobby's options and its chat events, for tests and the benchmark. */
import { CHAT_EVENT } from "../../../engine/packets/chat-messages.ts";
import { CHARACTER_BLOCK } from "../../../engine/packets/realm-messages.ts";
import type { ChatEvent } from "../../../online/chat/chat-events.ts";
import { createSlashState } from "../../../online/chat/skar-slash.ts";
import type { SceneArt } from "../../scene-kit.ts";
import type { LobbyOptions } from "../lobby/lobby-options.ts";
import { createLobbyFigure } from "../lobby/skar-lobby-figure.ts";

export const chatEvent = (event: number, username: string, text = ""): ChatEvent => ({
  ...{ event, username, text, flags: 0, ping: 0 },
  raw: new Uint8Array(0),
});

/** A user who is in the channel, with a character of the same name. */
export function userPresent(name: string, classId: number, level: number, flags = 0): ChatEvent {
  const head = new TextEncoder().encode(`PX9QLocal,${name},`);
  const block = new Uint8Array(CHARACTER_BLOCK.size).fill(0xff);
  const { fields } = CHARACTER_BLOCK;
  block[fields.classByte.offset] = classId + 1;
  block[fields.level.offset] = level;
  block[fields.flags.offset] = flags;
  return { ...chatEvent(CHAT_EVENT.userPresent, name), raw: Uint8Array.of(...head, ...block) };
}

/** The callbacks do nothing, and their promises never settle. */
export function idleLobbyOptions(art: SceneArt): LobbyOptions {
  const nothing = () => {};
  const never = () => new Promise<never>(nothing);
  return {
    ...art,
    string: (index) => `#${index}`,
    figure: createLobbyFigure({ ...art, componentToken: () => "" }),
    character: {
      ...{ name: "Ama", charClass: 1, level: 12, progression: 0 },
      ...{ expansion: true, hardcore: false, dead: false, ladder: true },
    },
    slash: createSlashState(),
    isReturning: () => false,
    charTitle: () => "",
    onRefreshGames: nothing,
    onCreateGame: never,
    onJoinGame: never,
    onEnterChat: nothing,
    onJoinChannel: nothing,
    onRefreshChannels: nothing,
    onSendChat: () => true,
    onLadder: never,
    onQuit: nothing,
  };
}
