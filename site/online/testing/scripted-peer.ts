/** Test helpers: a server that a test plays by hand, a clock that it moves, and a protocol object without an engine. */
import assert from "node:assert/strict";
import type { TestContext } from "node:test";
import { CHAT_REQUESTS, skrnPacket } from "../../engine/packets/chat-messages.ts";
import { mcpPacket, REALM_REQUESTS } from "../../engine/packets/realm-messages.ts";
import { joinBytes } from "../../lib/record.ts";
import type { SkrnProtocol } from "../account/prelude.ts";
import type { McpProtocol } from "../realm/session.ts";
import { type ByteList, loopbackTransport, type Transport } from "../transport.ts";

/** Bytes from hex pairs and 'quoted text': `bytes("ff 0a 'Ama' 00")`. */
export const bytes = (source: string): Uint8Array =>
  joinBytes(
    Array.from(source.matchAll(/'([^']*)'|[0-9a-f]{2}/gi), ([pair, text]) =>
      text === undefined ? Uint8Array.of(Number.parseInt(pair, 16)) : new TextEncoder().encode(text),
    ),
  );

/** Lets every pending promise callback run. */
export const settle = (): Promise<void> => new Promise((resolve) => setImmediate(resolve));

export type Peer = ReturnType<typeof scriptedPeer>;

/** `reply` answers each message of the client at once. */
export function scriptedPeer(reply: (message: Uint8Array) => ByteList | undefined = () => undefined) {
  const sent: Uint8Array[] = [];
  const pipe = loopbackTransport((message) => {
    sent.push(message);
    return reply(message);
  });
  let open = true;
  const transport: Transport = {
    ...pipe,
    send: (message) => open && pipe.send(message),
    get isOpen() {
      return open;
    },
    close() {
      open = false;
      pipe.close();
    },
  };
  return {
    transport,
    sent,
    /** Sends the parts as one delivery, and lets the client handle them. */
    say(...parts: readonly Uint8Array[]): Promise<void> {
      pipe.serverSay(joinBytes(parts));
      return settle();
    },
    hangUp(): Promise<void> {
      transport.close();
      return settle();
    },
  };
}

/** Replaces the timers and `Date.now` for one test, which fails if it leaves a timer running. */
export function fakeClock(t: TestContext) {
  const timers = new Map<number, { due: number; run: () => void; every: number | null }>();
  let now = 0;
  let lastId = 0;
  const start = (repeats: boolean) => (run: () => void, ms: number) => {
    timers.set(++lastId, { due: now + ms, run, every: repeats ? ms : null });
    return lastId;
  };
  const clear = (id: number) => timers.delete(id);
  const fakes = { setTimeout: start(false), setInterval: start(true), clearTimeout: clear, clearInterval: clear };
  for (const name of Object.keys(fakes) as (keyof typeof fakes)[]) t.mock.method(globalThis, name, fakes[name]);
  t.mock.method(Date, "now", () => now);
  t.after(() => assert.equal(timers.size, 0, "timers left running"));

  const firstDue = (end: number) =>
    [...timers].filter(([, { due }]) => due <= end).sort(([, a], [, b]) => a.due - b.due)[0];
  return {
    async advance(ms: number): Promise<void> {
      const end = now + ms;
      await settle();
      for (let next = firstDue(end); next; next = firstDue(end)) {
        const [id, timer] = next;
        now = timer.due;
        if (timer.every === null) timers.delete(id);
        else timer.due += timer.every;
        timer.run();
        await settle();
      }
      now = end;
    },
  };
}

/** Watches a promise without waiting for it. `error` holds the error's text and fields. */
export function watch<T>(promise: Promise<T>) {
  const outcome: { value?: T; error?: { readonly message: string } } = {};
  promise.then(
    (value) => Object.assign(outcome, { value }),
    (error: Error) => Object.assign(outcome, { error: { ...error, message: error.message } }),
  );
  return outcome;
}

/** Composes the bodies without their proofs. */
export const PLAIN_PROTOCOL: SkrnProtocol & McpProtocol = {
  tickCount: () => 7,
  realmToken: () => 1,
  skrnSelector: () => Uint8Array.of(1),
  skrnFrame: skrnPacket,
  skrnAuthInfo: (product) => CHAT_REQUESTS.authInfo.compose({ product }),
  skrnLogon: CHAT_REQUESTS.logon.compose,
  skrnQueryRealms: () => new Uint8Array(0),
  skrnRealmEx: CHAT_REQUESTS.realmLogon.compose,
  mcpSelector: () => Uint8Array.of(1),
  mcpFrame: mcpPacket,
  mcpStartup: (handoff) => handoff,
  mcpCharlist: () => REALM_REQUESTS.characterList.compose({ count: 8 }),
  mcpCharlogon: (name) => REALM_REQUESTS.characterLogon.compose({ name }),
  mcpCreateGame: REALM_REQUESTS.createGame.compose,
  mcpJoinGame: REALM_REQUESTS.joinGame.compose,
};
