/**
 * Test helper: plays a game of the local service as the page does, over a real WebSocket. The connection can be cut
 * on demand or after a number of bytes.
 */
import assert from "node:assert/strict";
import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { WebSocket as NodeSocket } from "ws";
import { ORIGIN, type TestService } from "../service/testing/test-service.ts";
import type { EngineModule } from "../site/engine/engine.ts";
import { CLIENT_PACKETS, WINDOW_BUTTON } from "../site/engine/packets/client-packets.ts";
import { onPacket, packetDispatcher } from "../site/engine/packets/packet-dispatcher.ts";
import { SERVER_PACKETS, WINDOW_CODE } from "../site/engine/packets/server-packets.ts";
import { packets } from "../site/joined/packets.ts";
import { TICK_MS } from "../site/lib/game-tick.ts";
import { until } from "../site/lib/testing/until.ts";
import { q9gsJoin } from "../site/online/game-join.ts";
import { closeAfterSave } from "../site/online/game-keep-alive.ts";
import { startQ9gsReceiveLoop } from "../site/online/game-receive.ts";
import { bindEngineProtocol } from "../site/online/protocol/engine-protocol.ts";
import { webSocketTransport } from "../site/online/transport.ts";
import { followGame } from "./joined-game.ts";

const LOOPBACK = "127.0.0.1";

/** Node's WebSocket sends no Origin header by itself. */
export const PageSocket = class extends NodeSocket {
  constructor(url: string) {
    super(url, { origin: ORIGIN });
  }
} as unknown as typeof WebSocket;

/** A proxy to the service that breaks after forwarding `most` bytes from it. */
async function lineTo(service: string, most: number) {
  const ends: Socket[] = [];
  let left = most;
  const cut = () => {
    relay.close();
    for (const end of ends) end.destroy();
  };
  const relay = createServer((page) => {
    const far = connect(Number(new URL(service).port), LOOPBACK);
    ends.push(page, far);
    for (const end of ends) end.on("error", cut).on("close", cut);
    page.pipe(far);
    far.on("data", (bytes) => {
      page.write(bytes.subarray(0, left));
      left = Math.max(0, left - bytes.length);
      if (left === 0) page.end(cut);
    });
  });
  await new Promise<void>((resolve) => relay.listen(0, LOOPBACK, resolve));
  return {
    url: `ws://${LOOPBACK}:${(relay.address() as AddressInfo).port}/q9gs`,
    cut,
    deafen: () => ends[1]?.pause(),
  };
}

export interface OnlineHero {
  readonly module: EngineModule;
  readonly service: TestService;
  readonly character: string;
  readonly charClass: number;
}

/** Makes one attempt to join, as the page does; the connection breaks after `most` bytes from the service. */
export async function playOnline(hero: OnlineHero, most = Number.POSITIVE_INFINITY) {
  const { module, service, character, charClass } = hero;
  const line = await lineTo(service.address, most);
  const protocol = bindEngineProtocol(module);
  const transport = webSocketTransport(line.url, PageSocket);
  const { token, hash } = service.ticketFor(character, charClass);
  const logon = { character, charClass, gameToken: token, gameHash: hash, expansion: true };
  const join = await transport
    .ready()
    .then(() => q9gsJoin(transport, protocol, logon))
    .catch((error) => {
      line.cut();
      protocol.free();
      throw error;
    });

  const press = (button: number) =>
    transport.send(CLIENT_PACKETS.button.compose({ button, amountHigh: 0, amountLow: 0 }));
  const windows = new Set<number>();
  let pong = 0;
  const take = packetDispatcher(
    onPacket(SERVER_PACKETS.window, ({ code }) => {
      windows.add(code);
      if (code === WINDOW_CODE.tradeChanged) press(WINDOW_BUTTON.offerGold);
    }),
    onPacket(SERVER_PACKETS.pong, ({ tick }) => (pong = tick)),
  );
  const game = followGame({ module, protocol, transport, join, now: Date.now, take });
  let end: unknown = null;
  const receiver = startQ9gsReceiveLoop(join.readFrame, {
    onFrame: (_info, delivery) => game.receive(delivery),
    onClose: (error) => (end = error),
  });
  const clock = setInterval(() => {
    protocol.q9gsClientMotionTick();
    for (const { op, type, guid } of protocol.q9gsClientLocalSends?.() ?? []) {
      const isUse = op === CLIENT_PACKETS.interact.opcode;
      transport.send(isUse ? packets.interact(type, guid) : packets.runToUnit(type, guid));
    }
    const resync = protocol.q9gsTakeResync();
    if (resync) transport.send(resync);
  }, TICK_MS);
  // The timer must not keep the process alive after a failed test.
  clock.unref();

  async function letGo(): Promise<void> {
    await receiver.done;
    assert.match(String(end), /^Error: transport closed after/);
    clearInterval(clock);
    protocol.q9gsClientPlayerReset();
    protocol.free();
  }

  return {
    ...game,
    /** The window codes received so far. */
    windows,
    press,
    /** His items, once everything that the service has sent so far has arrived. */
    async items(): Promise<string[]> {
      const tick = pong + 1;
      transport.send(CLIENT_PACKETS.ping.compose({ tick, roundTrip: 0, moduleWord: 0 }));
      await until("the service answers", () => pong === tick);
      const own = game.world.itemViews().filter(({ landed }) => !landed);
      return own.map(({ itemCode }) => itemCode).sort();
    },
    /** Drops everything from the service, while his own packets still get through. */
    deafen: line.deafen,
    async loseLine(): Promise<void> {
      line.cut();
      await letGo();
    },
    /** Save and Exit. */
    async leave(): Promise<void> {
      transport.send(CLIENT_PACKETS.leaveGame.compose({}));
      assert.equal(await closeAfterSave(transport), "closed");
      await letGo();
    },
  };
}

export type OnlinePlayer = Awaited<ReturnType<typeof playOnline>>;

/** The refusal code for a hero whose previous connection the service still takes to be open. */
const STILL_THERE = 1;

export async function playOnlineAgain(hero: OnlineHero): Promise<OnlinePlayer> {
  for (let attempt = 0; ; attempt++) {
    try {
      return await playOnline(hero);
    } catch (error) {
      const isRefused = (error as { q9gsDeny?: number }).q9gsDeny === STILL_THERE;
      assert.ok(isRefused && attempt < 100, String(error));
    }
  }
}
