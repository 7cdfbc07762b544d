/**
 * Test helper: plays a local game as the page does, through its connection, protocol object, models and the engine's
 * exports alone. It replaces the page's clock and the player's input.
 */
import assert from "node:assert/strict";
import type { EngineModule } from "../site/engine/engine.ts";
import { onPacket, packetDispatcher } from "../site/engine/packets/packet-dispatcher.ts";
import { ITEM_ACTION, SERVER_PACKETS } from "../site/engine/packets/server-packets.ts";
import { createBeltAndHotkeys } from "../site/joined/belt-and-hotkeys.ts";
import { packets } from "../site/joined/packets.ts";
import { PLAYER_DEAD } from "../site/joined/realm-death.ts";
import { TICK_MS } from "../site/lib/game-tick.ts";
import { chebyshev, clamp } from "../site/lib/numbers.ts";
import type { Xy } from "../site/lib/scene.ts";
import { q9gsJoin } from "../site/online/game-join.ts";
import { startQ9gsSyncReceive } from "../site/online/game-receive.ts";
import { bindEngineProtocol } from "../site/online/protocol/engine-protocol.ts";
import { openLocalRealm } from "../site/online/realm-local.ts";
import { followGame } from "./joined-game.ts";

/** The longest single move, in subtiles. */
const LEG = 30;

/** Joins the session that the engine runs. */
export async function playGame(module: EngineModule) {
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

  let time = 0;
  const now = () => time;
  /** Bits of the wares that shops have shown, by guid. */
  const wares = new Map<number, Uint8Array>();
  const take = packetDispatcher(
    onPacket(SERVER_PACKETS.item, ({ action, guid, bits }) => {
      if (action === ITEM_ACTION.stockShop) wares.set(guid, bits);
    }),
  );
  const joined = followGame({ module, protocol, transport, join, now, take });
  const { engine, tables, world, hero, mode, emit } = joined;
  const receiver = startQ9gsSyncReceive(join.readFrameNow, transport, {
    onFrame: (_info, delivery) => joined.receive(delivery),
    onClose: () => {},
  });
  receiver.drain();

  const belt = createBeltAndHotkeys({
    emit,
    now,
    scene: () => ({
      playerMode: mode() ?? PLAYER_DEAD,
      belongings: () => ({ items: world.itemViews(), held: world.cursorId || null }),
      itemRow: tables.items.byClass,
    }),
  });

  /** Ticks of server and client, in the page's order. */
  function wait(ticks: number): void {
    for (let i = 0; i < ticks; i++) {
      time += TICK_MS;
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

  /** Sends a command and applies the server's immediate reply. */
  function act(packet: Uint8Array, what = "act"): boolean {
    const sent = emit(packet, what);
    receiver.drain();
    return sent;
  }

  const stands = () => engine.call("q9_realm_client_local_action_done") === 1;
  const distanceTo = (place: Xy) => chebyshev(place, hero());

  /** Runs to a place, in stages short enough for the client's path search. */
  function runTo(place: Xy, near = 2): void {
    for (let legs = 0; distanceTo(place) > near; legs++) {
      const { x, y } = hero();
      assert.ok(legs < 40, `no way from ${x}, ${y} to ${place.x}, ${place.y}`);
      const leg = { x: clamp(place.x, x - LEG, x + LEG), y: clamp(place.y, y - LEG, y + LEG) };
      if (engine.call("q9_realm_client_local_move", leg.x, leg.y, 1) === 1) act(packets.runTo(leg.x, leg.y));
      wait(1);
      waitFor("the hero stops", stands);
    }
  }

  return {
    ...joined,
    belt,
    wares,
    distanceTo,
    wait,
    /** Waits until something holds; fails after so many ticks. */
    waitFor,
    act,
    runTo,
    /** Closes the connection; the engine's session lives on and can be saved. */
    leave(): void {
      receiver.stop();
      transport.close();
      protocol.q9gsClientPlayerReset();
      protocol.free();
    },
  };
}

export type PlayedGame = Awaited<ReturnType<typeof playGame>>;
