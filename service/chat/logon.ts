/** An account's logon and its end. Each account has one at a time, so a second browser ends the stay of the first. */
import { getRandomValues } from "node:crypto";
import type { WebSocket } from "ws";
import type { RateLimit } from "../../engine/server/rate-limit.ts";
import type { Logon, World } from "../shared-state.ts";
import { type ChatUser, leaveChannel } from "./channels.ts";

const TICKET_WORDS = 12;

/** A connection to the chat server. */
export interface Session {
  readonly world: World;
  readonly socket: WebSocket;
  readonly address: string;
  /** Proofs are checked with this token, so one that was recorded on another connection is useless. */
  readonly serverToken: number;
  logon: Logon | null;
  user: ChatUser | null;
  /** Limits what others in a channel hear of this user. */
  readonly mayTalk: RateLimit;
  /** A request waits for its turn, or is being handled. */
  isInTurn: boolean;
}

export type LoggedOn = Session & { readonly logon: Logon };

export const isLoggedOn = (session: Session): session is LoggedOn => session.logon !== null;

/** A new logon ends the account's previous one, whose connection may be dead without anyone knowing yet. */
export function logOn(session: Session, account: string): void {
  const { logons, loggedOn } = session.world;
  logOff(session);
  loggedOn.add(session.socket);
  logons.get(account)?.end();
  session.logon = {
    account,
    realmTicket: [...getRandomValues(new Uint32Array(TICKET_WORDS))],
    end() {
      logOff(session);
      session.socket.terminate();
    },
  };
  logons.set(account, session.logon);
}

export function logOff(session: Session): void {
  exitChat(session);
  if (session.logon) session.world.logons.delete(session.logon.account);
  session.logon = null;
}

export function exitChat(session: Session): void {
  const { world, user } = session;
  if (!user) return;
  leaveChannel(world.chatUsers, user);
  world.chatUsers.delete(user);
  session.user = null;
}

/** Closes all of an account's connections, on every leg. */
export function disconnectAccount({ logons, realmAccounts, games }: World, account: string): void {
  logons.get(account)?.end();
  for (const [socket, owner] of realmAccounts) if (owner === account) socket.terminate();
  games.evict(account);
}
