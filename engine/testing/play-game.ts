/**
 * Plays a game as the page does: through its connection, its protocol object and the engine's exports alone. It stands
 * in for the page's clock and hands, and serves tests that want a whole game.
 */
import assert from "node:assert/strict";
import { createEngine, type EngineModule } from "../../site/engine/engine.ts";
import { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import { cutPackets } from "../../site/engine/packets/packet-run.ts";
import { SERVER_PACKET_BY_OPCODE } from "../../site/engine/packets/server-packets.ts";
import { q9gsJoin } from "../../site/online/game-join.ts";
import { startQ9gsSyncReceive } from "../../site/online/game-receive.ts";
import { bindEngineProtocol } from "../../site/online/protocol/engine-protocol.ts";
import { openLocalRealm } from "../../site/online/realm-local.ts";

const TICK_MS = 40;

/** No further than this at a time. */
const LEG = 30;
const clamp = (distance: number) => Math.max(-LEG, Math.min(LEG, distance));

export interface Place {
  readonly x: number;
  readonly y: number;
}

type ClientName = keyof typeof CLIENT_PACKETS;

/** Joins the session that the engine runs. */
export async function playGame(module: EngineModule) {
  const engine = createEngine(module);
  const protocol = bindEngineProtocol(module);
  const { local } = openLocalRealm(module, protocol);
  const { character, game, ticket } = local.joined;
  const transport = local.connect();
  await transport.ready();

  const clock = setInterval(() => transport.tick(), TICK_MS);
  const join = await q9gsJoin(transport, protocol, {
    character: character.name,
    charClass: character.charClass,
    gameToken: ticket.token,
    gameHash: ticket.hash,
    difficulty: game.difficulty,
    expansion: character.flags !== 0,
  }).finally(() => clearInterval(clock));

  const heard: string[] = [];
  const receiver = startQ9gsSyncReceive(join.readFrameNow, transport, {
    onFrame(_info, delivery) {
      const run = cutPackets(delivery, protocol.q9gsPacketSize);
      assert.ok(!run.broken && run.end === delivery.length, "a delivery holds whole packets");
      for (const { bytes } of run.packets) heard.push(String(SERVER_PACKET_BY_OPCODE.get(bytes[0]!)?.name));
      const applied = protocol.q9gsClientPlayerFeed(delivery);
      assert.ok(applied >= 0, `the client refused a delivery (${applied})`);
    },
    onClose: () => {},
  });
  receiver.drain();

  const hero = () => {
    const player = protocol.q9gsClientPlayerState();
    assert.ok(player, "the client holds a hero");
    return player;
  };

  /** Ticks of server and client, in the page's order. */
  function wait(ticks: number): void {
    for (let i = 0; i < ticks; i++) {
      transport.tick();
      receiver.drain();
      protocol.q9gsClientMotionTick();
      const resync = protocol.q9gsTakeResync();
      if (resync) transport.send(resync);
    }
  }

  function waitFor(what: string, holds: () => boolean, ticks = 500): void {
    for (let i = 0; !holds(); i++) {
      assert.ok(i < ticks, `${what}: not within ${ticks} ticks`);
      wait(1);
    }
  }

  function send<Name extends ClientName>(name: Name, values: PacketOf<(typeof CLIENT_PACKETS)[Name]>): void {
    const packet = (CLIENT_PACKETS[name].compose as (all: unknown) => Uint8Array)(values);
    assert.ok(transport.send(packet), `${name} finds the line open`);
    receiver.drain();
  }

  const stands = () => engine.call("q9_realm_client_local_action_done") === 1;
  const distanceTo = ({ x, y }: Place) => Math.max(Math.abs(hero().x - x), Math.abs(hero().y - y));

  /** Runs there, in legs as long as the client finds a way. */
  function runTo(place: Place, near = 2): void {
    for (let legs = 0; distanceTo(place) > near; legs++) {
      const { x, y } = hero();
      assert.ok(legs < 40, `no way from ${x}, ${y} to ${place.x}, ${place.y}`);
      const leg = { x: x + clamp(place.x - x), y: y + clamp(place.y - y) };
      if (engine.call("q9_realm_client_local_move", leg.x, leg.y, 1) === 1) send("runTo", leg);
      wait(1);
      waitFor("the hero stops", stands);
    }
  }

  return {
    join,
    protocol,
    transport,
    /** Names of the packets that came since the join, the oldest first. */
    heard,
    hero,
    wait,
    /** Waits until something holds; fails after so many ticks. */
    waitFor,
    send,
    runTo,
    /** Lets go of the line; the engine's session lives on and can be saved. */
    leave(): void {
      receiver.stop();
      transport.close();
      protocol.q9gsClientPlayerReset();
      protocol.free();
    },
  };
}

export type PlayedGame = Awaited<ReturnType<typeof playGame>>;
