/**
 * The password hash for accounts and logon proofs. It is an old variant of SHA-1 that the game's servers expect, too
 * weak to protect a valuable password.
 */
import { joinBytes, viewOf } from "../lib/record.ts";

export const SHA1_INITIAL_STATE = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0] as const;
const BLOCK = 64;
const MOST_PASSWORD = 255;

export const rotateLeft = (word: number, by: number) => (word << by) | (word >>> (32 - by));

type Mix = (b: number, c: number, d: number) => number;
/** Twenty steps each. */
const ROUNDS: readonly (readonly [Mix, number])[] = [
  [(b, c, d) => (b & c) | (~b & d), 0x5a827999],
  [(b, c, d) => b ^ c ^ d, 0x6ed9eba1],
  [(b, c, d) => (b & c) | (b & d) | (c & d), 0x8f1bbcdc],
  [(b, c, d) => b ^ c ^ d, 0xca62c1d6],
];

/** Nothing marks the input's end, so trailing zeros of a block change nothing. */
export function bsha1(input: Uint8Array): Uint8Array {
  let state: readonly number[] = SHA1_INITIAL_STATE;
  for (let start = 0; start < input.length; start += BLOCK) {
    // Every block is filled from the input's beginning; the servers' hash has it so.
    const block = new Uint8Array(BLOCK);
    block.set(input.subarray(0, Math.min(BLOCK, input.length - start)));
    state = mixed(state, block);
  }
  const hash = new Uint8Array(SHA1_INITIAL_STATE.length * 4);
  state.forEach((word, i) => viewOf(hash).setUint32(i * 4, word, true));
  return hash;
}

function mixed(state: readonly number[], block: Uint8Array): readonly number[] {
  const words = new Int32Array(80);
  for (let i = 0; i < 16; i++) words[i] = viewOf(block).getInt32(i * 4, true);
  for (let i = 16; i < words.length; i++) {
    words[i] = rotateLeft(1, (words[i - 3]! ^ words[i - 8]! ^ words[i - 14]! ^ words[i - 16]!) & 31);
  }
  return sha1Rounds(state, words);
}

/** The eighty steps that add one block to the state. They are the same in standard SHA-1; the `words` are not. */
export function sha1Rounds(state: readonly number[], words: Int32Array): readonly number[] {
  let [a = 0, b = 0, c = 0, d = 0, e = 0] = state;
  words.forEach((word, i) => {
    const [mix, constant] = ROUNDS[Math.floor(i / 20)]!;
    const next = (rotateLeft(a, 5) + mix(b, c, d) + e + constant + word) | 0;
    [a, b, c, d, e] = [next, a, rotateLeft(b, 30), c, d];
  });
  return [a, b, c, d, e].map((word, i) => (word + (state[i] ?? 0)) | 0);
}

/** What a server keeps of an account. */
export const passwordHash = (password: string): Uint8Array =>
  bsha1(new TextEncoder().encode(password.toLowerCase()).subarray(0, MOST_PASSWORD));

/** Proves knowledge of the password without sending its hash. */
export function passwordProof(clientToken: number, serverToken: number, hash: Uint8Array): Uint8Array {
  const tokens = new Uint8Array(8);
  viewOf(tokens).setUint32(0, clientToken, true);
  viewOf(tokens).setUint32(4, serverToken, true);
  return bsha1(joinBytes([tokens, hash]));
}
