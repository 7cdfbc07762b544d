/**
 * The life of one joined game on the client's side: its phase, why it ends, the countdown that keeps the reason on
 * screen, and the ways a player leaves. Sending and the teardown are the owner's.
 */
import { CLIENT_PACKETS, WINDOW_BUTTON, windowButtonPacket } from "../engine/packets/client-packets.ts";
import { cutPackets, type PacketSizer } from "../engine/packets/packet-run.ts";
import { SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import {
  q9gsDenyReason,
  REASON_DISCONNECTED,
  REASON_HOST_LEFT,
  REASON_TIMEOUT,
  REASON_UNKNOWN,
  reasonString,
} from "./game-end-reasons.ts";
import { closeQuietly, sendQuietly, type Transport } from "./transport.ts";

/** How long the reason for a game's end is shown before the game is left. */
export const EXIT_TICKS = 600;
const JOIN_TIMEOUT_MS = 30_000;
const LOADING_TIMEOUT_MS = 180_000;
/** The wait between cancelling a trade and leaving. */
const LEAVE_WAIT_MS = 30_000;
/** The reason of a leave that the player chose; it has no notice. */
export const REASON_CHOSEN = 0;
const LAST_REASON = 0x1c;

const SAVE_AND_EXIT_PACKET = CLIENT_PACKETS.leaveGame.compose({});
const LEAVE_CANCEL_PACKET = windowButtonPacket(WINDOW_BUTTON.cancelTrade);
const LEAVE_WAIT_CANCEL_PACKET = windowButtonPacket(WINDOW_BUTTON.withdrawAccept);

export type GamePhase = "joining" | "loading" | "ingame";

export interface GameLifeOptions {
  readonly now?: () => number;
  /** Some notices are worded differently for an expansion character. */
  readonly expansion?: boolean;
  /** An exit countdown has begun; `stringId` is its text in the string tables. */
  readonly onNotice?: (stringId: number, reason: number) => void;
  /** Tears the game down; called at most once. */
  readonly onLeave?: (reason: number) => void;
  readonly onSend?: (packet: Uint8Array) => void;
}

export type GameLife = ReturnType<typeof createGameLife>;

/** Operations that end the game return false when it is ending already: the first reason wins. */
export function createGameLife(options: GameLifeOptions = {}) {
  const { now = Date.now, expansion = false, onNotice, onLeave, onSend } = options;
  let phase: GamePhase = "joining";
  let phaseAt = now();
  let countdown: { readonly reason: number; remaining: number } | null = null;
  /** When the leave wait began; null while there is none. */
  let leaveAt: number | null = null;
  let left = false;

  const noticeOf = (reason: number) => reasonString(reason, expansion) ?? 0;
  const isEnding = () => left || countdown !== null;
  const waitIsOver = () => leaveAt !== null && now() - leaveAt > LEAVE_WAIT_MS;

  function enter(next: GamePhase): void {
    phase = next;
    phaseAt = now();
  }

  /** Starts the exit countdown. */
  function fail(code: number): boolean {
    if (isEnding() || leaveAt !== null) return false;
    const reason = code > LAST_REASON ? REASON_UNKNOWN : code;
    countdown = { reason, remaining: EXIT_TICKS };
    onNotice?.(noticeOf(reason), reason);
    return true;
  }

  function saveAndExit(): boolean {
    if (isEnding()) return false;
    left = true;
    onSend?.(SAVE_AND_EXIT_PACKET);
    onLeave?.(REASON_CHOSEN);
    return true;
  }

  return {
    loading: () => enter("loading"),
    inGame: () => enter("ingame"),
    fail,
    /** The same for the code of a server's refusal. */
    deny: (wireCode: number) => fail(q9gsDenyReason(wireCode) ?? REASON_UNKNOWN),
    /** Starts the countdown only for a hero who is in the game. */
    connectionLost: () => phase === "ingame" && fail(REASON_DISCONNECTED),
    hostLeft: () => fail(REASON_HOST_LEFT),
    saveAndExit,
    /** Cancels the trade, and leaves after a wait. */
    leaveGame(): boolean {
      if (isEnding()) return false;
      leaveAt = now();
      onSend?.(LEAVE_CANCEL_PACKET);
      return true;
    },
    /** Whether an item action may go ahead. One that comes during the wait cancels the wait instead. */
    itemAction(): boolean {
      if (leaveAt === null || isEnding()) return true;
      if (waitIsOver()) saveAndExit();
      else {
        leaveAt = null;
        onSend?.(LEAVE_WAIT_CANCEL_PACKET);
      }
      return false;
    },
    /** The packets to send as the page closes. */
    unload(): Uint8Array[] {
      if (isEnding()) return [];
      left = true;
      return [SAVE_AND_EXIT_PACKET];
    },
    checkTimers(): void {
      const inPhase = now() - phaseAt;
      if (waitIsOver()) saveAndExit();
      else if (phase === "loading" && inPhase > LOADING_TIMEOUT_MS) fail(REASON_DISCONNECTED);
      else if (phase === "joining" && inPhase > JOIN_TIMEOUT_MS) fail(REASON_TIMEOUT);
    },
    /** One tick of the countdown; true on the tick that leaves. */
    tick(): boolean {
      if (!countdown || left) return false;
      countdown.remaining--;
      if (countdown.remaining > 0) return false;
      left = true;
      onLeave?.(countdown.reason);
      return true;
    },
    get phase() {
      return phase;
    },
    get exiting() {
      return countdown !== null;
    },
    get leaving() {
      return leaveAt !== null;
    },
    get reason() {
      return countdown?.reason ?? 0;
    },
    /** The text of that reason in the string tables; 0 for none. */
    get notice() {
      return countdown ? noticeOf(countdown.reason) : 0;
    },
    get remaining() {
      return countdown?.remaining ?? 0;
    },
  };
}

export type JoinDeadline = ReturnType<typeof joinDeadline>;

/** The timeout of a whole join, over all its attempts. */
export function joinDeadline({ expansion = false, ms = JOIN_TIMEOUT_MS, now = Date.now } = {}) {
  const startedAt = now();
  let expired = false;
  let timer: ReturnType<typeof setTimeout>;
  const promise = new Promise<never>((_, reject) => {
    const check = () => {
      expired = now() - startedAt > ms;
      if (!expired) timer = setTimeout(check, 1);
      else {
        const noticeString = reasonString(REASON_TIMEOUT, expansion);
        reject(Object.assign(new Error("the game did not start in time"), { noticeString }));
      }
    };
    timer = setTimeout(check, ms);
  });
  // A deadline that nobody waits for any more is no unhandled rejection.
  promise.catch(() => {});
  return {
    /** Never resolves. Its error carries `noticeString`, the text that the player reads. */
    promise,
    get expired() {
      return expired;
    },
    cancel: () => clearTimeout(timer),
  };
}

const PHASE_OF_OPCODE = new Map<number | undefined, "loading" | "ingame">([
  [SERVER_PACKETS.unloadComplete.opcode, "loading"],
  [SERVER_PACKETS.loadComplete.opcode, "ingame"],
]);

/** The phase that a delivery leaves the game in; null when it doesn't change it. */
export function lifePhaseFromFrame(bytes: Uint8Array, sizeOf: PacketSizer): "loading" | "ingame" | null {
  const { packets, end } = cutPackets(bytes, sizeOf);
  const last = [...packets, { at: end }].findLast(({ at }) => PHASE_OF_OPCODE.has(bytes[at]));
  return (last && PHASE_OF_OPCODE.get(bytes[last.at])) ?? null;
}

/** Tells the server to save the hero as the page closes; returns the packets that went out. */
export function flushUnloadLeave(
  life: GameLife | null | undefined,
  transport: Pick<Transport, "send" | "close"> | null | undefined,
): Uint8Array[] {
  if (!life || !transport) return [];
  const sent = life.unload().filter((packet) => sendQuietly(transport, packet));
  if (sent.length > 0) closeQuietly(transport);
  return sent;
}
