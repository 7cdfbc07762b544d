/** SHA-1 (FIPS 180-4), for callers that can't wait for the browser's asynchronous digest. The page doesn't use it. */

import { rotateLeft, SHA1_INITIAL_STATE, sha1Rounds } from "../../engine/password-hash.ts";
import { viewOf } from "../../lib/record.ts";

const BLOCK = 64;
const LENGTH_BYTES = 8;

export function sha1(bytes: Uint8Array): Uint8Array {
  const padded = new Uint8Array(Math.ceil((bytes.length + 1 + LENGTH_BYTES) / BLOCK) * BLOCK);
  const view = viewOf(padded);
  padded.set(bytes);
  padded[bytes.length] = 0x80;
  view.setBigUint64(padded.length - LENGTH_BYTES, BigInt(bytes.length) * 8n);

  let state: readonly number[] = SHA1_INITIAL_STATE;
  const words = new Int32Array(80);
  for (let start = 0; start < padded.length; start += BLOCK) {
    for (let i = 0; i < 16; i++) words[i] = view.getInt32(start + i * 4);
    for (let i = 16; i < words.length; i++) {
      words[i] = rotateLeft(words[i - 3]! ^ words[i - 8]! ^ words[i - 14]! ^ words[i - 16]!, 1);
    }
    state = sha1Rounds(state, words);
  }
  const digest = new Uint8Array(state.length * 4);
  state.forEach((word, i) => viewOf(digest).setInt32(i * 4, word));
  return digest;
}
