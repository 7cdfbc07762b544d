/**
 * The client's side of the service's password-proof logon: a variant of SRP-3 over SHA-1, with little-endian numbers
 * and the protocol's customary one-letter names. The page logs on with `skrnLogin` instead.
 *
 * Send `accountLogonPacket` with the value of `srpPublic`, pass the reply's salt and B to `srpClient` with the same
 * private exponent, and send `logonProofPacket`. The logon has succeeded only when the server's M2 equals the computed
 * one.
 */
import { SID, skrnPacket } from "../../engine/packets/chat-messages.ts";
import { stringBytes } from "../../engine/packets/message.ts";
import { SKRN_HEADER } from "../../engine/records/connection.ts";
import { joinBytes, raw, record, u32, viewOf } from "../../lib/record.ts";
import { sha1 } from "./sha1.ts";
import { SRP_G, SRP_N } from "./srp-group.ts";

const NUMBER_BYTES = 32;
/** Whole frames, with their header. */
const ACCOUNT_LOGON_REPLY = record(72, { status: u32(4), salt: raw(8, 32), B: raw(40, NUMBER_BYTES) });
const LOGON_PROOF_REPLY = record(28, { status: u32(4), M2: raw(8, 20) });

const asciiUpper = (text: string): string => text.replace(/[a-z]/g, (letter) => letter.toUpperCase());

export const leToBig = (bytes: Uint8Array): bigint => bytes.reduceRight((n, byte) => (n << 8n) | BigInt(byte), 0n);

export const bigToLe = (n: bigint, length: number): Uint8Array =>
  Uint8Array.from({ length }, (_, i) => Number((n >> BigInt(8 * i)) & 0xffn));

export function modPow(base: bigint, exponent: bigint, modulus: bigint): bigint {
  let result = 1n % modulus;
  let square = ((base % modulus) + modulus) % modulus;
  for (let rest = exponent; rest > 0n; rest >>= 1n) {
    if (rest & 1n) result = (result * square) % modulus;
    square = (square * square) % modulus;
  }
  return result;
}

const hash = (...parts: readonly Uint8Array[]) => sha1(joinBytes(parts));
const hashUpper = (text: string) => sha1(new TextEncoder().encode(asciiUpper(text)));

const generatorHash = sha1(bigToLe(SRP_G, 1));
const SRP_I: Uint8Array = sha1(bigToLe(SRP_N, NUMBER_BYTES)).map((byte, i) => byte ^ generatorHash[i]!);

/** A, the client's public value, which is sent first. */
export const srpPublic = (a: bigint): Uint8Array => bigToLe(modPow(SRP_G, a, SRP_N), NUMBER_BYTES);

/** The password's exponent. */
const srpX = (salt: Uint8Array, user: string, password: string): bigint =>
  leToBig(hash(salt, hashUpper(`${user}:${password}`)));

/** The scrambler. */
const srpU = (B: Uint8Array): number => viewOf(sha1(B)).getUint32(0);

/** The shared value. */
const srpS = (a: bigint, B: Uint8Array, x: bigint, u: number): Uint8Array =>
  bigToLe(modPow(leToBig(B) - modPow(SRP_G, x, SRP_N), a + BigInt(u) * x, SRP_N), NUMBER_BYTES);

/** The shared key: the digests of the even and of the odd bytes of S, interleaved. */
function srpK(S: Uint8Array): Uint8Array {
  const even = sha1(S.filter((_, i) => i % 2 === 0));
  const odd = sha1(S.filter((_, i) => i % 2 === 1));
  return Uint8Array.from([...even].flatMap((byte, i) => [byte, odd[i]!]));
}

/** The client's proof. */
const srpM1 = (user: string, salt: Uint8Array, A: Uint8Array, B: Uint8Array, K: Uint8Array): Uint8Array =>
  hash(SRP_I, hashUpper(user), salt, A, B, K);

/** The server's proof. */
const srpM2 = (A: Uint8Array, M1: Uint8Array, K: Uint8Array): Uint8Array => hash(A, M1, K);

export interface SrpLogon {
  readonly user: string;
  readonly password: string;
  /** The private exponent: 32 new random bytes for every logon. */
  readonly a: bigint;
  readonly salt: Uint8Array;
  readonly B: Uint8Array;
}

export function srpClient({ user, password, a, salt, B }: SrpLogon): Record<"A" | "M1" | "K" | "M2", Uint8Array> {
  // A server that sends this could test guesses of the password against the proof.
  if (leToBig(B) % SRP_N === 0n) throw new Error("the server's public value is 0");
  const A = srpPublic(a);
  const K = srpK(srpS(a, B, srpX(salt, user, password), srpU(B)));
  const M1 = srpM1(user, salt, A, B, K);
  return { A, M1, K, M2: srpM2(A, M1, K) };
}

export const accountLogonPacket = (A: Uint8Array, user: string): Uint8Array =>
  skrnPacket(SID.AUTH_ACCOUNTLOGON, joinBytes([A, stringBytes(user)]));

export const logonProofPacket = (M1: Uint8Array): Uint8Array => skrnPacket(SID.AUTH_ACCOUNTLOGONPROOF, M1);

export const parseAccountLogonReply = (packet: Uint8Array) =>
  ACCOUNT_LOGON_REPLY.read(checkedFrame(packet, "AUTH_ACCOUNTLOGON", ACCOUNT_LOGON_REPLY.size));

export const parseLogonProofReply = (packet: Uint8Array) =>
  LOGON_PROOF_REPLY.read(checkedFrame(packet, "AUTH_ACCOUNTLOGONPROOF", LOGON_PROOF_REPLY.size));

function checkedFrame(packet: Uint8Array, name: keyof typeof SID, size: number): DataView {
  const view = viewOf(packet);
  const header = SKRN_HEADER.matches(view) ? SKRN_HEADER.read(view) : null;
  if (header?.id !== SID[name]) throw new Error(`not a SID_${name} reply`);
  if (header.length !== size || packet.length !== size) {
    throw new Error(`bad 0x${header.id.toString(16)} reply length ${header.length}`);
  }
  return view;
}
