/**
 * How long a player's ping takes while strangers create accounts without end and his seven friends in the game send as
 * many chat lines and pings as they can, compared with his ping in peace.
 */
import { fork } from "node:child_process";
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { setTimeout as sleep } from "node:timers/promises";
import { WebSocket } from "ws";
import { sampleGameData } from "../../engine/testing/sample-game.ts";
import { joinRemoteGame, type RemotePlayer } from "../../service/testing/remote-player.ts";
import { ORIGIN } from "../../service/testing/test-service.ts";
import { CHAT_REQUESTS, SID, SKRN_SELECTOR, skrnPacket } from "../../site/engine/packets/chat-messages.ts";
import { CHAT_KIND } from "../../site/engine/packets/server-packets.ts";
import { MAX_PLAYERS } from "../../site/engine/values.ts";
import { TICK_MS } from "../../site/lib/game-tick.ts";
import { joinBytes } from "../../site/lib/record.ts";
import type { Benchmark } from "./benchmark.ts";

const MEASURED_MS = 5000;
const STRANGERS = 40;
const ACCOUNTS_AT_ONCE = 50;
/** Of chat lines, and of pings. */
const SENT_A_TICK = 12;
const LINE = { kind: CHAT_KIND.said, language: 0, text: "!".repeat(255), name: "" };
const PING = { tick: 0, roundTrip: 0, moduleWord: 0 };

export const serviceCrowd: Benchmark = {
  name: "service ping in a crowd",
  unit: "× that in peace",
  aim: 3,
  async measure() {
    const service = fork(new URL("service-process.ts", import.meta.url), { execArgv: ["--import", "tsx"] });
    const timers: NodeJS.Timeout[] = [];
    try {
      const [address] = await once(service, "message");
      const options = { data: await sampleGameData() };
      let onPong = () => {};
      async function join(name: string): Promise<RemotePlayer> {
        service.send(name);
        const [ticket] = await once(service, "message");
        const handlers = { pong: () => onPong() };
        return joinRemoteGame({ service: { address, options }, ticket, name, charClass: 0, handlers });
      }

      const player = await join("Honest");
      const ping = () =>
        new Promise<void>((resolve) => {
          onPong = resolve;
          player.send("ping", PING);
        });
      const inPeace = await meanTime(ping);
      for (let i = 1; i < MAX_PLAYERS; i++) timers.push(flood(await join(`Friend${i}`)));
      for (let i = 0; i < STRANGERS; i++) timers.push(createAccounts(address));
      const inCrowd = await meanTime(ping);
      return { value: inCrowd / inPeace, remark: `${inCrowd.toFixed(0)} ms` };
    } finally {
      for (const timer of timers) clearInterval(timer);
      service.disconnect();
    }
  },
};

/** The mean over the time that passes, so that a long wait counts for as long as it lasts. */
async function meanTime(work: () => Promise<void>): Promise<number> {
  let [total, weighted] = [0, 0];
  while (total < MEASURED_MS) {
    const start = performance.now();
    await work();
    const took = performance.now() - start;
    total += took;
    weighted += took * took;
    // Out of step with the ticks.
    await sleep(Math.random() * TICK_MS);
  }
  return weighted / total;
}

const flood = (friend: RemotePlayer): NodeJS.Timeout =>
  setInterval(() => {
    for (let i = 0; i < SENT_A_TICK; i++) {
      friend.send("chat", LINE);
      friend.send("ping", PING);
    }
  }, TICK_MS);

/** Asks for as many accounts as one connection may, and again on a new one once that is answered or closed. */
function createAccounts(address: string): NodeJS.Timeout {
  let socket: WebSocket | undefined;
  return setInterval(() => {
    if (socket && socket.readyState !== WebSocket.CLOSED) return;
    socket = new WebSocket(`${address}skrn`, { origin: ORIGIN });
    socket.on("error", () => {});
    socket.on("open", () => {
      const requests = Array.from({ length: ACCOUNTS_AT_ONCE }, () => {
        const wanted = { account: randomBytes(6).toString("hex"), hash: new Uint8Array(20) };
        return skrnPacket(SID.CREATEACCOUNT, CHAT_REQUESTS.createAccount.compose(wanted));
      });
      socket?.send(joinBytes([Uint8Array.of(SKRN_SELECTOR.chat), ...requests]));
      socket?.close();
    });
  }, TICK_MS);
}
