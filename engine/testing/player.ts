/** A test player who acts through packets alone and records what the server sends him. */
import assert from "node:assert/strict";
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { EDITION, LOGON_VERSION, WINDOW_BUTTON } from "../../site/engine/packets/client-packets.ts";
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import { cutPackets } from "../../site/engine/packets/packet-run.ts";
import {
  measureServerPacket,
  SERVER_PACKET_BY_OPCODE,
  type SERVER_PACKETS,
  STAT,
} from "../../site/engine/packets/server-packets.ts";
import { ITEM_PAGE, UNIT_TYPE } from "../../site/engine/values.ts";
import type { Hero, Item, Monster, Unit } from "../server/game.ts";
import { updateDerivedStats } from "../server/heroes.ts";
import { freePlace, receiveItem } from "../server/items/inventory.ts";
import { makeItem, plainItem } from "../server/items/item-generation.ts";
import type { HeroIdentity } from "../server/new-hero.ts";
import { openSpot } from "../server/populate.ts";
import type { GameServer } from "../server/server.ts";
import { travel } from "../server/travel.ts";
import { clientPacket, type PacketName, type PacketValues } from "./client-packet.ts";

type ServerName = keyof typeof SERVER_PACKETS;
export interface Received<Name extends ServerName = ServerName> {
  readonly name: Name;
  readonly packet: PacketOf<(typeof SERVER_PACKETS)[Name]>;
}

/** Splits a delivery into packets; leftover bytes fail the test. */
function cut(bytes: Uint8Array): Received[] {
  const { packets, end } = cutPackets(bytes, measureServerPacket);
  assert.equal(end, bytes.length, `no packet begins with ${bytes.subarray(end, end + 8)}`);
  return packets.map((one) => {
    const { name, packet } = SERVER_PACKET_BY_OPCODE.get(one.bytes[0]!)!;
    return { name, packet: packet.read(one.bytes) as Received["packet"] };
  });
}

/** What a local game's client logs on with. */
export const logonOf = ({ playerClass, name }: Hero) => ({
  gameHash: 0,
  gameToken: 0,
  charClass: playerClass,
  version: LOGON_VERSION,
  edition: EDITION.expansion,
  language: 0,
  name,
});

/** Connects to the game as this hero. */
export function joinGame(server: GameServer, hero: Hero) {
  const connection = server.connect(({ name, charClass }) =>
    name === hero.name && charClass === hero.playerClass ? hero : 1,
  );
  assert.deepEqual([...connection.take()], [0xaf, 0x00]);

  const player = {
    hero,
    connection,
    /** Sends a packet and returns what the game did with it. */
    send: <Name extends PacketName>(name: Name, values: PacketValues<Name>): number =>
      connection.receive(clientPacket(name, values)),
    /** Returns the packets received since the last call. */
    receive(): Received[] {
      const received: Received[] = [];
      for (let bytes = connection.take(); bytes.length > 0; bytes = connection.take()) received.push(...cut(bytes));
      return received;
    },
    /** The same, but only packets of one kind. */
    receiveOnly: <Name extends ServerName>(name: Name): Received<Name>["packet"][] =>
      player
        .receive()
        .filter((received): received is Received<Name> => received.name === name)
        .map(({ packet }) => packet),
    /** Runs the game for some ticks and returns the packets received meanwhile. */
    wait(ticks: number): Received[] {
      for (let i = 0; i < ticks; i++) server.tick();
      return player.receive();
    },
  };
  player.send("logon", logonOf(hero));
  return player;
}

export type Player = ReturnType<typeof joinGame>;

/** Accepts a trade in which he gives this much gold. As the page does, he first answers each change of the offers. */
export function acceptOffer({ hero, send }: Player, gold = 0): void {
  const press = (button: number) => send("button", { button, amountHigh: 0, amountLow: gold });
  while (hero.social.trade?.unseen) press(WINDOW_BUTTON.offerGold);
  press(WINDOW_BUTTON.acceptOffer);
}

/** The packets' names in order, with consecutive repeats collapsed. */
export const namesOf = (received: readonly Received[]): readonly string[] =>
  received.map(({ name }) => name).filter((name, i, all) => name !== all[i - 1]);

/** A new hero in the town, with the packets of his join already consumed. */
export function newPlayer(server: GameServer, name: string, identity: Partial<HeroIdentity> = {}): Player {
  const player = joinGame(
    server,
    server.createHero({ name, playerClass: BARBARIAN, hardcore: false, expansion: true, ...identity }),
  );
  player.send("enterGame", {});
  player.receive();
  return player;
}

const BARBARIAN = 4;

/** The first unit of a kind that matches. */
export function findUnit<Kind extends Unit["kind"]>(
  server: GameServer,
  kind: Kind,
  wanted: (unit: Extract<Unit, { kind: Kind }>) => boolean = () => true,
): Extract<Unit, { kind: Kind }> {
  for (const unit of server.game.units.values()) {
    const candidate = unit as Extract<Unit, { kind: Kind }>;
    if (unit.kind === kind && wanted(candidate)) return candidate;
  }
  assert.fail(`the world has no such ${kind}`);
}

/** Teleports a hero next to a unit. */
export function standBeside(server: GameServer, player: Player, unit: Unit): void {
  const level = server.game.ground.levels.get(unit.room?.level ?? -1);
  assert.ok(level);
  travel(server.game, player.hero, level, openSpot(server.game, unit.at, 1));
  player.receive();
}

export const person = (server: GameServer, name: string): Monster =>
  findUnit(server, "monster", ({ row }) => row.name === name);

export const monsterNamed = ({ guid }: Monster) => ({ type: UNIT_TYPE.monster, guid });

/** Finds one of the hero's items by its code. */
export function itemOf({ hero }: Player, code: string): Item {
  const item = [...hero.items.values()].find(({ bits }) => bits.code === code);
  assert.ok(item, `the hero has no ${code}`);
  return item;
}

/** Puts an item into the hero's pack. */
export function give(
  { game }: GameServer,
  { hero }: Pick<Player, "hero">,
  code: string,
  more: Partial<ItemBits> = {},
): Item {
  const item = makeItem(game, { ...plainItem(code, game.tables, game.random), ...more });
  const at = freePlace(game, hero, item, ITEM_PAGE.inventory);
  assert.ok(at);
  receiveItem(game, hero, item, at);
  return item;
}

/** Gives the hero rings until his pack is full. */
export function fillPack(server: GameServer, player: Pick<Player, "hero">): void {
  const { game } = server;
  const ring = makeItem(game, plainItem("rng", game.tables, game.random));
  while (freePlace(game, player.hero, ring, ITEM_PAGE.inventory)) give(server, player, "rng");
}

/** Attacks a monster until it dies. */
export function slay(server: GameServer, player: Player, monster: Monster): void {
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8).set(STAT.strength, 5000);
  updateDerivedStats(server.game, player.hero);
  standBeside(server, player, monster);
  for (let blows = 0; blows < 200 && monster.life > 0; blows++) {
    player.send("leftSkillOnUnit", monsterNamed(monster));
    for (let i = 0; i < 16; i++) server.tick();
    if (monster.life > 0) standBeside(server, player, monster);
  }
  assert.equal(monster.life, 0);
}
