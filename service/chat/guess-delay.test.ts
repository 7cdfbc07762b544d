import assert from "node:assert/strict";
import { test } from "node:test";
import { createGuessDelay } from "./guess-delay.ts";

const MINUTE = 60_000;

/** Guesses for an hour from each address, over many connections that each wait for their answer. */
function attack(addresses: readonly string[], account: (i: number) => string) {
  let now = 0;
  const delay = createGuessDelay(() => now);
  delay.succeeded("Owner", "192.0.2.1");
  let guesses = 0;
  const connections = addresses.flatMap((address) => Array.from({ length: 10 }, () => ({ address, freeAt: 0 })));
  for (; now < 60 * MINUTE; now += 500) {
    for (const connection of connections) {
      if (connection.freeAt > now) continue;
      const wait = delay.next(account(guesses), connection.address);
      if (wait === null) continue;
      guesses++;
      connection.freeAt = now + wait;
    }
  }
  return { delay, guesses };
}

test("one address guesses slowly, whichever accounts it tries and however many connections it has", () => {
  for (const account of [() => "owner", (i: number) => `user${i}`]) {
    const { guesses } = attack(["198.51.100.7"], account);
    assert.ok(guesses < 400, `${guesses} guesses in an hour`);
  }
  const neighbours = Array.from({ length: 20 }, (_, i) => `2001:db8::${i}:1`);
  assert.ok(attack(neighbours, () => "owner").guesses < 600, "a whole IPv6 network counts as one");
});

test("an attack from many addresses never keeps the owner out", () => {
  const strangers = Array.from({ length: 50 }, (_, i) => `198.51.100.${i}`);
  const { delay } = attack(strangers, () => "Owner");
  assert.equal(delay.next("OWNER", "192.0.2.1"), 0);
  const elsewhere = delay.next("Owner", "192.0.2.99");
  assert.ok(elsewhere !== null && elsewhere > 0 && elsewhere <= 10_000, `${elsewhere} ms from a new address`);
});

test("guesses whose answer nobody awaits hold up their own address for no longer than half a minute", () => {
  let now = 0;
  const delay = createGuessDelay(() => now);
  for (let i = 0; i < 10_000; i++) delay.next("anna", "192.0.2.5");
  now += 31_000;
  assert.notEqual(delay.next("bert", "192.0.2.5"), null);
});

test("a server whose clock is put back keeps nobody out", ({ mock }) => {
  let now = Date.now();
  mock.method(Date, "now", () => now);
  const delay = createGuessDelay();
  delay.next("anna", "192.0.2.5");
  now -= 60 * MINUTE;
  for (const account of ["anna", "bert"]) assert.notEqual(delay.next(account, "192.0.2.5"), null, account);
});

test("a few typing errors cost nothing, and an account of one's own buys no more guesses", () => {
  const delay = createGuessDelay(() => 0);
  for (let i = 0; i < 5; i++) assert.equal(delay.next("anna", "192.0.2.5"), 0);
  assert.equal(delay.next("anna", "192.0.2.5"), 1000);
  delay.next("mine", "192.0.2.5");
  delay.succeeded("mine", "192.0.2.5");
  assert.ok(delay.next("anna", "192.0.2.5")! > 1000);
});
