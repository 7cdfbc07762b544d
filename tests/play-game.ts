/**
 * Plays a game as the page does: through its connection, its protocol object, its models of the game and the engine's
 * exports alone. It stands in for the page's clock and the player's hands.
 */
import assert from "node:assert/strict";
import { createEngine, type EngineModule } from "../site/engine/engine.ts";
import { cutPackets } from "../site/engine/packets/packet-run.ts";
import { ITEM_ACTION, SERVER_PACKETS } from "../site/engine/packets/server-packets.ts";
import { createMpqAssetReader } from "../site/files/mpq-assets.ts";
import { createBeltAndHotkeys } from "../site/joined/belt-and-hotkeys.ts";
import { packets } from "../site/joined/packets.ts";
import { bindDeathRules, PLAYER_DEAD } from "../site/joined/realm-death.ts";
import { createRealmHud } from "../site/joined/realm-hud-state.ts";
import { createExperienceTable, createSkillTable, createWaypointTable } from "../site/joined/realm-hud-tables.ts";
import { createRealmTables } from "../site/joined/realm-tables.ts";
import { createRealmWorld } from "../site/joined/realm-world.ts";
import { createSendPath } from "../site/joined/send-gate.ts";
import { q9gsJoin } from "../site/online/game-join.ts";
import { startQ9gsSyncReceive } from "../site/online/game-receive.ts";
import { bindEngineProtocol } from "../site/online/protocol/engine-protocol.ts";
import { openLocalRealm } from "../site/online/realm-local.ts";

const TICK_MS = 40;

/** No further than this at a time. */
const LEG = 30;
const clamp = (distance: number) => Math.max(-LEG, Math.min(LEG, distance));

export interface Place {
  readonly x: number;
  readonly y: number;
}

/** Joins the session that the engine runs. */
export async function playGame(module: EngineModule) {
  const engine = createEngine(module);
  const protocol = bindEngineProtocol(module);
  const { local } = openLocalRealm(module, protocol);
  const { character, game, ticket } = local.joined;
  const transport = local.connect();
  await transport.ready();

  const read = createMpqAssetReader(module);
  const tables = createRealmTables(read);
  const hud = createRealmHud({
    experience: createExperienceTable(read),
    waypoints: createWaypointTable(read),
    skills: createSkillTable(read, () => 0),
  });
  const world = createRealmWorld({
    items: tables.items,
    heldItems: protocol.q9gsClientItems,
    groundItems: protocol.q9gsClientGroundItems,
    heroStat: protocol.q9gsClientHeroStat,
  });

  const clock = setInterval(() => transport.tick(), TICK_MS);
  const join = await q9gsJoin(transport, protocol, {
    character: character.name,
    charClass: character.charClass,
    gameToken: ticket.token,
    gameHash: ticket.hash,
    difficulty: game.difficulty,
    expansion: character.flags !== 0,
  }).finally(() => clearInterval(clock));

  /** Bits of the wares that shops have shown, by guid. */
  const wares = new Map<number, Uint8Array>();

  function learn(delivery: Uint8Array): void {
    hud.feed(delivery, protocol.q9gsPacketSize);
    world.feed(delivery, protocol.q9gsPacketSize);
    const run = cutPackets(delivery, protocol.q9gsPacketSize);
    assert.ok(!run.broken && run.end === delivery.length, "a delivery holds whole packets");
    for (const { bytes } of run.packets) {
      if (bytes[0] !== SERVER_PACKETS.item.opcode) continue;
      const { action, guid, bits } = SERVER_PACKETS.item.read(bytes);
      if (action === ITEM_ACTION.stockShop) wares.set(guid, bits.slice());
    }
  }

  for (const model of [hud, world]) model.setOwner(join.playerState.guid);
  learn(join.headBytes);
  const receiver = startQ9gsSyncReceive(join.readFrameNow, transport, {
    onFrame(_info, delivery) {
      const applied = protocol.q9gsClientPlayerFeed(delivery);
      assert.ok(applied >= 0, `the client refused a delivery (${applied})`);
      learn(delivery);
    },
    onClose: () => {},
  });
  receiver.drain();

  const hero = () => {
    const player = protocol.q9gsClientPlayerState();
    assert.ok(player, "the client holds a hero");
    return player;
  };

  const mode = () => hero().motion?.mode;

  let time = 0;
  const deathRules = bindDeathRules(engine);
  const sendPath = createSendPath({
    transmit: transport.send,
    now: () => time,
    playerMode: mode,
    rules: deathRules,
  });

  const belt = createBeltAndHotkeys({
    emit: sendPath.emit,
    now: () => time,
    scene: () => ({
      playerMode: mode() ?? PLAYER_DEAD,
      cursorId: world.cursorId,
      items: world.itemViews(),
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

  /** Sends what the hero does, and hears what the server says to it at once. */
  function act(packet: Uint8Array, what = "act"): boolean {
    const sent = sendPath.emit(packet, what);
    receiver.drain();
    return sent;
  }

  const stands = () => engine.call("q9_realm_client_local_action_done") === 1;
  const distanceTo = ({ x, y }: Place) => Math.max(Math.abs(hero().x - x), Math.abs(hero().y - y));

  /** Runs there, in legs as long as the client finds a way. */
  function runTo(place: Place, near = 2): void {
    for (let legs = 0; distanceTo(place) > near; legs++) {
      const { x, y } = hero();
      assert.ok(legs < 40, `no way from ${x}, ${y} to ${place.x}, ${place.y}`);
      const leg = { x: x + clamp(place.x - x), y: y + clamp(place.y - y) };
      if (engine.call("q9_realm_client_local_move", leg.x, leg.y, 1) === 1) act(packets.runTo(leg.x, leg.y));
      wait(1);
      waitFor("the hero stops", stands);
    }
  }

  return {
    engine,
    protocol,
    deathRules,
    belt,
    hud,
    world,
    wares,
    hero,
    mode,
    distanceTo,
    wait,
    /** Waits until something holds; fails after so many ticks. */
    waitFor,
    act,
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
