/**
 * The client's end of a joined game. Deliveries change its state packet by packet; before the server has
 * named a hero, with his act and the room that he stands in, a delivery leaves nothing behind.
 */

import { cutPackets } from "../../site/engine/packets/packet-run.ts";
import { measureServerPacket, SERVER_PACKET_BY_OPCODE } from "../../site/engine/packets/server-packets.ts";
import type { GameData } from "../files/game-data.ts";
import { arrive, carryOn } from "./actions.ts";
import type { Hearing } from "./hearing.ts";
import { HERO_HEARING } from "./hero-hearing.ts";
import { ITEM_HEARING } from "./item-hearing.ts";
import { type Knowledge, loadKnowledge } from "./knowledge.ts";
import { moveUnit } from "./motion.ts";
import { NEWS_HEARING } from "./news-hearing.ts";
import { PEOPLE_HEARING } from "./people-hearing.ts";
import { flyMissiles } from "./skills.ts";
import { isRevealed, newClient, type RealmClient } from "./state.ts";
import { moveThing } from "./things.ts";
import { UNIT_HEARING } from "./unit-hearing.ts";
import { WORLD_HEARING } from "./world-hearing.ts";

const HEARING: Hearing = {
  ...WORLD_HEARING,
  ...UNIT_HEARING,
  ...HERO_HEARING,
  ...ITEM_HEARING,
  ...PEOPLE_HEARING,
  ...NEWS_HEARING,
};

/** The game's archives hold no world to load. */
const NO_WORLD = -5;

export interface JoinedGame {
  readonly client: RealmClient;
  /** Takes in whole packets; answers how many, or why none can be taken. */
  hear(delivery: Uint8Array): number;
  /** 40 ms of the client's own clock. */
  tick(): void;
  /** Forgets the game, but for its difficulty. */
  reset(): void;
  setDifficulty(difficulty: number): void;
}

export function createJoinedGame(data: GameData): JoinedGame {
  let known: Knowledge | undefined;
  const knowledge = () => {
    if (known?.tables !== data.rows) known = loadKnowledge(data);
    return known as Knowledge;
  };
  let difficulty = 0;
  let client: RealmClient | undefined;

  const game: JoinedGame = {
    get client() {
      client ??= newClient(knowledge(), difficulty);
      return client;
    },
    hear(delivery) {
      if (game.client.hero) return hear(game.client, delivery);
      const newcomer = newClient(knowledge(), difficulty);
      const heard = hear(newcomer, delivery);
      if (newcomer.world.act !== null && newcomer.knows.ground.levels.size === 0) return NO_WORLD;
      if (!newcomer.hero || newcomer.world.act === null || !isRevealed(newcomer, newcomer.hero.at)) return 0;
      client = newcomer;
      return heard;
    },
    tick: () => tick(game.client),
    reset() {
      client = undefined;
    },
    setDifficulty(chosen) {
      difficulty = chosen;
      game.client.difficulty = chosen;
    },
  };
  return game;
}

/** What can't be cut into packets ends the delivery. */
function hear(client: RealmClient, delivery: Uint8Array): number {
  const { packets } = cutPackets(delivery, measureServerPacket);
  for (const { bytes } of packets) {
    const known = SERVER_PACKET_BY_OPCODE.get(bytes[0] as number);
    const listen = known && (HEARING[known.name] as ((client: RealmClient, packet: unknown) => void) | undefined);
    listen?.(client, known?.packet.read(bytes));
  }
  return packets.length;
}

function tick(client: RealmClient): void {
  client.tick++;
  runPending(client);
  carryOn(client);
  for (const player of client.players.values()) moveUnit(client, player);
  for (const monster of client.monsters.values()) moveUnit(client, monster);
  for (const thing of client.objects.values()) moveThing(client, thing);
  flyMissiles(client);
  arrive(client);
  const house = client.hero ? client.knows.tiles.houseAt(client.hero.at) : client.house;
  if (house === client.house) return;
  client.house = house;
  client.world.revision++;
}

function runPending(client: RealmClient): void {
  const due = client.pending.filter(({ tick: at }) => at <= client.tick);
  if (due.length === 0) return;
  client.pending = client.pending.filter(({ tick: at }) => at > client.tick);
  for (const { run } of due) run();
}
