/** Test helper: the page's models of a joined game, fed with every delivery, and the sender of the hero's commands. */
import assert from "node:assert/strict";
import { createEngine, type EngineModule } from "../site/engine/engine.ts";
import { cutPackets } from "../site/engine/packets/packet-run.ts";
import { ITEM_FLAG } from "../site/engine/values.ts";
import { createMpqAssetReader } from "../site/files/mpq-assets.ts";
import { createRealmHud } from "../site/joined/hero-progress.ts";
import { createExperienceTable, createSkillTable, createWaypointTable } from "../site/joined/hero-progress-tables.ts";
import { bindDeathRules } from "../site/joined/realm-death.ts";
import { createRealmWorld, type RealmWorld } from "../site/joined/realm-items.ts";
import { createRealmTables } from "../site/joined/realm-tables.ts";
import { createSendPath } from "../site/joined/send-gate.ts";
import type { GameJoin } from "../site/online/game-join.ts";
import type { EngineProtocol } from "../site/online/protocol/engine-protocol.ts";
import type { Transport } from "../site/online/transport.ts";

export interface JoinedGameOptions {
  readonly module: EngineModule;
  readonly protocol: EngineProtocol;
  readonly transport: Transport;
  readonly join: GameJoin;
  readonly now: () => number;
  /** Called with every packet, in addition to the models. */
  readonly take: (packet: Uint8Array) => void;
}

/** By id. Only the engine knows whether the hero meets an item's requirements. */
const itemsOf = (world: RealmWorld) =>
  new Map(
    world.itemViews().map((item) => [item.id, { ...item, itemFlags: item.itemFlags & ~ITEM_FLAG.requirementsNotMet }]),
  );

export function followGame({ module, protocol, transport, join, now, take }: JoinedGameOptions) {
  const engine = createEngine(module);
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

  /** The fall-back for engines without item exports, which must get the same result from packets alone. */
  const packetWorld = createRealmWorld({ items: tables.items });
  const models = [hud, world, packetWorld];

  function learn(delivery: Uint8Array): void {
    for (const model of models) model.feed(delivery, protocol.q9gsPacketSize);
    assert.deepEqual(itemsOf(packetWorld), itemsOf(world));
    const run = cutPackets(delivery, protocol.q9gsPacketSize);
    assert.ok(!run.broken && run.end === delivery.length, "a delivery holds whole packets");
    for (const { bytes } of run.packets) take(bytes);
  }
  for (const model of models) model.setOwner(join.playerState.guid);
  learn(join.headBytes);

  const hero = () => {
    const player = protocol.q9gsClientPlayerState();
    assert.ok(player, "the client holds a hero");
    return player;
  };
  const mode = () => hero().motion?.mode;
  const deathRules = bindDeathRules(engine);
  const { emit } = createSendPath({ transmit: transport.send, now, playerMode: mode, rules: deathRules });

  return {
    engine,
    protocol,
    tables,
    hud,
    world,
    deathRules,
    hero,
    mode,
    emit,
    receive(delivery: Uint8Array): void {
      const applied = protocol.q9gsClientPlayerFeed(delivery);
      assert.ok(applied >= 0, `the client refused a delivery (${applied})`);
      learn(delivery);
    },
  };
}
