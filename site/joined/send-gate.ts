/**
 * Filters the hero's outgoing packets: a dead hero's are blocked, and repeats of the last packet are throttled so that
 * a held button doesn't flood the server.
 */
import { CLIENT_PACKETS } from "../engine/packets/client-packets.ts";
import type { DeathRules } from "./realm-death.ts";

const USUAL_WINDOW = 200;
const SKILL_WINDOW = 50;

const isSkill = (opcode: number) => (opcode >= 0x05 && opcode <= 0x0a) || (opcode >= 0x0c && opcode <= 0x11);

/** How long an equal packet is held back, in ms. */
function sendWindow(opcode: number): number {
  if (opcode === CLIENT_PACKETS.addStat.opcode) return 0;
  return isSkill(opcode) ? SKILL_WINDOW : USUAL_WINDOW;
}

/** `transmit` returns false when the connection is closed. */
export function createSendGate(transmit: (packet: Uint8Array) => unknown) {
  let last: { readonly packet: Uint8Array; readonly time: number } | null = null;
  const equalsLast = (packet: Uint8Array) =>
    last?.packet.length === packet.length && last.packet.every((byte, i) => byte === packet[i]);
  return {
    /** False when the packet was held back, or when the connection is closed. */
    send(packet: Uint8Array, now: number): boolean {
      const time = Math.trunc(now) >>> 0;
      const isRecent = last !== null && (time - last.time) >>> 0 < sendWindow(packet[0]!);
      if (isRecent && equalsLast(packet)) return false;
      last = { packet: packet.slice(), time };
      return transmit(packet) !== false;
    },
  };
}

/** What automation reads of the packets. */
export interface SendEvidence {
  attempts: number;
  sent: number;
  last: {
    readonly what: string;
    readonly opcode: number;
    readonly sent: boolean;
    /** Refused because the hero is down. */
    readonly dead?: true;
    readonly packet: readonly number[];
  } | null;
}

/** Sends a packet under the name of what the hero does; returns whether it went out. */
export type Emit = (packet: Uint8Array, what: string) => boolean;

export interface SendPathOptions {
  readonly transmit: (packet: Uint8Array) => unknown;
  readonly now: () => number;
  /** The hero's mode; none while there is no scene. */
  readonly playerMode: () => number | null | undefined;
  readonly rules: Pick<DeathRules, "deathSendAllowed">;
}

export function createSendPath({ transmit, now, playerMode, rules }: SendPathOptions): {
  readonly emit: Emit;
  readonly evidence: SendEvidence;
} {
  const gate = createSendGate(transmit);
  const evidence: SendEvidence = { attempts: 0, sent: 0, last: null };
  return {
    evidence,
    emit(packet, what) {
      evidence.attempts++;
      const dead = !rules.deathSendAllowed(playerMode(), what);
      const sent = !dead && gate.send(packet, now());
      if (sent) evidence.sent++;
      evidence.last = { what, opcode: packet[0]!, sent, ...(dead && { dead }), packet: [...packet] };
      return sent;
    },
  };
}
