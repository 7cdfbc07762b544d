/** A connection to the realm, once it has shown the ticket of a logon. */
import type { WebSocket } from "ws";
import { mcpPacket } from "../../site/engine/packets/realm-messages.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { send } from "../connection.ts";
import type { HostedGame } from "../game/hosted-game.ts";
import { ownCharacter, type World } from "../shared-state.ts";
import type { Character } from "../store/characters.ts";

export interface RealmSession {
  readonly world: World;
  readonly socket: WebSocket;
  readonly account: string;
  /** The name of the character that is logged on; empty before that. */
  character: string;
  /** The game that this connection created last. */
  created: HostedGame | null;
}

export const reply = ({ socket }: Pick<RealmSession, "socket">, op: number, ...parts: Uint8Array[]): void =>
  send(socket, mcpPacket(op, joinBytes(parts)));

export const currentCharacter = ({ world, account, character }: RealmSession): Character | null =>
  ownCharacter(world, account, character);
