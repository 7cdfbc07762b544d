/**
 * The client side of a joined game: applies the server's packets to the client state. A delivery is discarded unless
 * the hero, his act and his room are known by its end.
 */

import { cutPackets } from "../../site/engine/packets/packet-run.ts";
import { measureServerPacket, SERVER_PACKET_BY_OPCODE } from "../../site/engine/packets/server-packets.ts";
import type { GameData } from "../files/game-data.ts";
import { arrive, carryOn } from "./actions.ts";
import { EVENT_HANDLERS } from "./event-handlers.ts";
import { HERO_HANDLERS } from "./hero-handlers.ts";
import { ITEM_HANDLERS } from "./item-handlers.ts";
import { animateObject } from "./map-object-animation.ts";
import { moveUnit } from "./motion.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import { PEOPLE_HANDLERS } from "./pet-and-roster-handlers.ts";
import { flyMissiles } from "./skill-effects.ts";
import { type ClientState, isRevealed, newClient } from "./state.ts";
import { loadStaticData, type StaticData } from "./static-data.ts";
import { UNIT_HANDLERS } from "./unit-handlers.ts";
import { WORLD_HANDLERS } from "./world-handlers.ts";

const changesNothing = (): void => {};

/** Packets that the client's state holds nothing of. The page reads most of them itself, and the connection the first three. */
const NOT_IN_THE_STATE = {
  loading: changesNothing,
  logonAccepted: changesNothing,
  refuse: changesNothing,
  chat: changesNothing,
  hireListBegins: changesNothing,
  hireOffer: changesNothing,
  hotkey: changesNothing,
  party: changesNothing,
  partyState: changesNothing,
  questNotice: changesNothing,
  speech: changesNothing,
  swapWeapons: changesNothing,
  tradeGold: changesNothing,
  tradePartner: changesNothing,
  waypoints: changesNothing,
} satisfies PacketHandlers;

/** One for every packet: a new one doesn't compile until it has a handler, or an entry in the list above. */
const HANDLERS: Required<PacketHandlers> = {
  ...NOT_IN_THE_STATE,
  ...WORLD_HANDLERS,
  ...UNIT_HANDLERS,
  ...HERO_HANDLERS,
  ...ITEM_HANDLERS,
  ...PEOPLE_HANDLERS,
  ...EVENT_HANDLERS,
};

/** The game's archives hold no world to load. */
const NO_WORLD = -5;

export function createJoinedGame(data: GameData) {
  let known: StaticData | undefined;
  let difficulty = 0;
  let joined: ClientState | undefined;
  const blank = (): ClientState => {
    if (known?.tables !== data.rows) known = loadStaticData(data);
    return newClient(known, difficulty);
  };
  const current = (): ClientState => {
    joined ??= blank();
    return joined;
  };

  return {
    /** The online game that the page has last asked to join. */
    asked: { name: "", password: "" },
    get client() {
      return current();
    },
    /** Applies whole packets; returns their number, or an error code. */
    receive(delivery: Uint8Array): number {
      if (current().hero) return receive(current(), delivery);
      const newcomer = blank();
      const received = receive(newcomer, delivery);
      if (newcomer.world.act !== null && newcomer.staticData.ground.levels.size === 0) return NO_WORLD;
      if (!newcomer.hero || newcomer.world.act === null || !isRevealed(newcomer, newcomer.hero.at)) return 0;
      joined = newcomer;
      return received;
    },
    /** 40 ms of the client's own clock. */
    tick: () => tick(current()),
    /** Resets everything except the difficulty. */
    reset() {
      joined = undefined;
    },
    setDifficulty(chosen: number) {
      difficulty = chosen;
      current().difficulty = chosen;
    },
  };
}
export type JoinedGame = ReturnType<typeof createJoinedGame>;

/** Applies a delivery's packets, stopping at bytes that aren't a whole packet. */
function receive(client: ClientState, delivery: Uint8Array): number {
  const { packets } = cutPackets(delivery, measureServerPacket);
  for (const { bytes } of packets) {
    const known = SERVER_PACKET_BY_OPCODE.get(bytes[0] as number);
    if (!known) continue;
    const handler = HANDLERS[known.name] as (client: ClientState, packet: unknown) => void;
    handler(client, known.packet.read(bytes));
  }
  return packets.length;
}

function tick(client: ClientState): void {
  client.tick++;
  runPending(client);
  carryOn(client);
  for (const player of client.players.values()) moveUnit(client, player);
  for (const monster of client.monsters.values()) moveUnit(client, monster);
  for (const object of client.objects.values()) animateObject(client, object);
  flyMissiles(client);
  arrive(client);
  const roof = client.hero ? client.staticData.tiles.liftedRoofAt(client.hero.at) : client.liftedRoof;
  if (roof === client.liftedRoof) return;
  client.liftedRoof = roof;
  client.world.revision++;
}

function runPending(client: ClientState): void {
  const due = client.pending.filter(({ tick: at }) => at <= client.tick);
  if (due.length === 0) return;
  client.pending = client.pending.filter(({ tick: at }) => at > client.tick);
  for (const { run } of due) run();
}
