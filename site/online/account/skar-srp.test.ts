import assert from "node:assert/strict";
import { checkPrimeSync, createHash } from "node:crypto";
import { test } from "node:test";
import { bytes } from "../testing/scripted-peer.ts";
import { sha1 } from "./sha1.ts";
import {
  accountLogonPacket,
  bigToLe,
  leToBig,
  logonProofPacket,
  modPow,
  parseAccountLogonReply,
  parseLogonProofReply,
  srpClient,
  srpPublic,
} from "./skar-srp.ts";
import { SRP_G, SRP_N } from "./srp-group.ts";

const digest = (...parts: readonly (Uint8Array | string)[]) =>
  new Uint8Array(parts.reduce((hash, part) => hash.update(part), createHash("sha1")).digest());

test("sha1 agrees with the platform's at every length around the block size", () => {
  for (let length = 0; length < 300; length++) {
    const input = Uint8Array.from({ length }, (_, i) => i * 7 + length);
    assert.deepEqual(sha1(input), digest(input));
  }
});

test("the modulus is a safe prime, and the generator spans its whole group", () => {
  assert.ok(checkPrimeSync(SRP_N) && checkPrimeSync(SRP_N / 2n));
  assert.equal(modPow(SRP_G, SRP_N / 2n, SRP_N), SRP_N - 1n);
});

test("a server that holds only the verifier arrives at the same proofs", () => {
  const salt = bytes("5a".repeat(32));
  const verifier = modPow(SRP_G, leToBig(digest(salt, digest("JON:Sé"))), SRP_N);
  const b = 3n ** 150n;
  const B = bigToLe((verifier + modPow(SRP_G, b, SRP_N)) % SRP_N, 32);
  const logon = { user: "Jon", password: "sé", a: 5n ** 100n, salt, B };
  const A = srpPublic(logon.a);
  const { M1, M2 } = srpClient(logon);

  const u = BigInt(Buffer.from(digest(B)).readUInt32BE());
  const S = bigToLe(modPow(leToBig(A) * modPow(verifier, u, SRP_N), b, SRP_N), 32);
  const halves = [0, 1].map((parity) => digest(S.filter((_, i) => i % 2 === parity)));
  const K = Uint8Array.from({ length: 40 }, (_, i) => halves[i % 2]![i >> 1]!);
  const I = digest(bigToLe(SRP_N, 32)).map((byte, i) => byte ^ digest(bigToLe(SRP_G, 1))[i]!);
  assert.deepEqual(M1, digest(I, digest("JON"), salt, A, B, K));
  assert.deepEqual(M2, digest(A, M1, K));

  for (const zero of [0n, SRP_N])
    assert.throws(() => srpClient({ ...logon, B: bigToLe(zero, 32) }), /public value is 0/);
});

test("the two messages and their replies", () => {
  const [first, second, proof] = ["11".repeat(32), "22".repeat(32), "33".repeat(20)];
  assert.deepEqual(accountLogonPacket(bytes(first), "Jon"), bytes(`ff532800 ${first} 'Jon' 00`));
  assert.deepEqual(logonProofPacket(bytes(proof)), bytes(`ff541800 ${proof}`));

  const reply = bytes(`ff534800 00000000 ${first} ${second}`);
  assert.deepEqual(parseAccountLogonReply(reply), { status: 0, salt: bytes(first), B: bytes(second) });
  assert.deepEqual(parseLogonProofReply(bytes(`ff541c00 02000000 ${proof}`)), { status: 2, M2: bytes(proof) });
  assert.throws(() => parseAccountLogonReply(reply.subarray(0, 40)), /bad 0x53 reply length 72/);
  assert.throws(() => parseLogonProofReply(reply), /not a SID_AUTH_ACCOUNTLOGONPROOF reply/);
});
