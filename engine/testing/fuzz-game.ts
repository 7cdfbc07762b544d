/**
 * Fuzzes a game: between ordinary play, its players send random, truncated and invented packets and disconnect at any
 * moment.
 */

import assert from "node:assert/strict";
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { CUBE_CODE } from "../../site/engine/item-code.ts";
import { CLIENT_PACKETS, WINDOW_BUTTON } from "../../site/engine/packets/client-packets.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_FLAG, ITEM_PAGE, ITEM_QUALITY } from "../../site/engine/values.ts";
import { startUse } from "../client/actions.ts";
import type { GameData } from "../files/game-data.ts";
import { GEM_STAT, HERO, HIT_CLASS, QUEST } from "../rules/house-rules.ts";
import { hurtHero } from "../server/combat/combat.ts";
import { type Game, type Hero, type Item, stat } from "../server/game.ts";
import { isAlive } from "../server/heroes.ts";
import { cursorItem, freePlace, moveItem, receiveItem } from "../server/items/inventory.ts";
import { makeItem, plainItem } from "../server/items/item-generation.ts";
import { inReach } from "../server/movement.ts";
import { inTown, openSpot } from "../server/populate.ts";
import { sendQuests } from "../server/quests.ts";
import { createRandom } from "../server/random.ts";
import { createGameServer } from "../server/server.ts";
import { travel, travelTo } from "../server/travel.ts";
import { unitIdFields } from "../server/unit-packets.ts";
import { createBot } from "./bot.ts";
import { type BothSides, playBothSides, run, USES } from "./both-sides.ts";
import { compose, fuzzPacket, inSight, type PacketName } from "./fuzz-packets.ts";
import { allItems, checkSight, checkWorld } from "./invariants.ts";

const HUSK = 5;
const LETHAL = 1e6;
const HAVEN = 40;

/** Packets that may create or destroy items. */
const MAKES_OR_SPENDS: ReadonlySet<PacketName> = new Set([
  ...(["useItem", "useBeltItem", "useOnItem", "stackItems", "unstackItem", "socketItem", "scrollToBook"] as const),
  ...(["buy", "sell", "button", "pickUp", "dropGold", "interact"] as const),
]);
/** Packets that move pieces between stacks. */
const STACKS: ReadonlySet<PacketName> = new Set(["stackItems", "unstackItem"] as const);
/** How a packet may change the total gold: 1 up, −1 down, 0 not at all. */
const GOLD: { readonly [Name in PacketName]?: number } = {
  buy: -1,
  repair: -1,
  hire: -1,
  resurrectHireling: -1,
  sell: 1,
  messageDone: 1,
  interact: 1,
};

interface Guest {
  readonly isHonest: boolean;
  player: BothSides;
  /** His ordinary play. */
  act: ReturnType<typeof createBot>;
  /** His save file while he is disconnected, and the items that he had when he left. */
  file: Uint8Array | null;
  owns: readonly string[];
  backAt: number;
}

/** How many pieces there are of each stackable item, by quality. */
function allPieces(items: ReadonlyMap<number, Item>): ReadonlyMap<string, number> {
  const pieces = new Map<string, number>();
  for (const { bits } of items.values()) {
    const kind = `${bits.code} of quality ${bits.quality}`;
    if (bits.quantity > 0) pieces.set(kind, (pieces.get(kind) ?? 0) + bits.quantity);
  }
  return pieces;
}

function allGold(game: Game): number {
  let sum = 0;
  for (const unit of game.units.values()) if (unit.kind === "item") sum += unit.item.bits.gold;
  for (const hero of game.heroes) sum += stat(hero, STAT.gold) + stat(hero, STAT.stashGold);
  return sum;
}

/** Gives a hero enough items to trade, wear and combine. */
function endow(game: Game, hero: Hero): void {
  hero.stats.set(STAT.gold, 5000).set(STAT.level, 10).set(STAT.strength, 60).set(STAT.statPoints, 20);
  const cube = [...hero.items.values()].find(({ bits }) => bits.code === CUBE_CODE);
  const at = cube && freePlace(game, hero, cube, ITEM_PAGE.inventory);
  assert.ok(at, "the pack has no room for the cube");
  moveItem(game, hero, cube, at);
  const rare = { quality: ITEM_QUALITY.rare, properties: [{ stat: GEM_STAT.stat, parameter: 0, values: [5] }] };
  const sockets = { flags: ITEM_FLAG.identified | ITEM_FLAG.socketed, sockets: 2 };
  const gifts: readonly (readonly [code: string, more?: Partial<ItemBits>])[] = [
    ...([["gax"], ["hax"], ["spt"], ["spt", rare], ["cap", sockets], ["shd"], ["lbl"]] as const),
    ...([["tbk"], ["ibk"], ["rng"], ["gmr"], ["mp1"]] as const),
  ];
  for (const [code, more] of gifts) {
    const item = makeItem(game, { ...plainItem(code, game.tables, game.random), ...more });
    const free = freePlace(game, hero, item, ITEM_PAGE.inventory);
    assert.ok(free, `the pack has no room for a ${code}`);
    receiveItem(game, hero, item, free);
  }
}

/** Codes of all of a hero's items, those on his corpses included. */
const belongings = ({ items, corpses }: Hero): readonly string[] =>
  [...items.values(), ...[...corpses].flatMap((corpse) => [...corpse.items.values()])]
    .map(({ bits }) => bits.code)
    .sort();

export function createFuzzGame(data: GameData, seed: number, guests: number) {
  const random = createRandom(seed);
  const server = createGameServer({ data, seed, difficulty: seed % 3 });
  const { game } = server;
  const taken = new Map<PacketName, number>();

  /** Creates a hero and equips him. */
  function invite(index: number): Hero {
    const identity = { name: `Guest${"abcdefgh"[index]}`, playerClass: random.between(0, 6), expansion: true };
    const hero = server.createHero({ ...identity, hardcore: index === 3 });
    endow(game, hero);
    return hero;
  }

  const sitDown = (hero: Hero): Pick<Guest, "player" | "act"> => {
    const player = playBothSides(data, server, hero);
    return { player, act: createBot(server, player) };
  };
  const company: Guest[] = Array.from({ length: guests }, (_, i) => ({
    isHonest: i % 2 === 0,
    file: null,
    owns: [],
    backAt: 0,
    ...sitDown(invite(i)),
  }));
  const present = () => company.filter(({ file }) => file === null);

  /** Sends a packet and checks its effect on everybody's items and gold. */
  function send({ player }: Guest, name: PacketName, packet: Uint8Array): void {
    const { hero, connection } = player;
    const items = allItems(game);
    const pieces = allPieces(items);
    const gold = allGold(game);
    const before = server.saveHero(hero);
    if (USES.has(name)) startUse(player.client);
    const isTaken = connection.receive(packet) === 1;
    player.listen();
    if (isTaken) taken.set(name, (taken.get(name) ?? 0) + 1);
    else assert.deepEqual(server.saveHero(hero), before, `a refused ${name} changed the hero`);

    const now = allItems(game);
    const gone = [...items.keys()].filter((guid) => !now.has(guid));
    const isSame = gone.length === 0 && now.size === items.size;
    assert.ok(isSame || (isTaken && MAKES_OR_SPENDS.has(name)), `${name} changed what there is: ${gone}`);
    if (STACKS.has(name)) assert.deepEqual(allPieces(now), pieces, `${name} changed how many pieces there are`);
    const more = allGold(game) - gold;
    assert.ok(Math.sign(more) === 0 || Math.sign(more) === GOLD[name], `${name} made ${more} gold`);
  }

  /** Takes the next step of a trade with a nearby player; many trades are abandoned. */
  function haggle(guest: Guest): void {
    const { hero } = guest.player;
    const { trade } = hero.social;
    const press = (button: number, amount = 0) =>
      send(guest, "button", CLIENT_PACKETS.button.compose({ button, amountHigh: 0, amountLow: amount }));
    const partner = inSight(hero).find((unit) => unit.kind === "hero" && unit !== hero && inReach(hero, unit));
    if (trade === null) {
      if (partner) send(guest, "interact", CLIENT_PACKETS.interact.compose(unitIdFields(partner)));
      return;
    }
    if (!trade.open) {
      press(WINDOW_BUTTON.acceptRequest);
      return;
    }
    if (trade.partner.social.trade?.accepted) {
      press(WINDOW_BUTTON.acceptOffer, trade.gold);
      return;
    }
    const item = cursorItem(hero)?.guid;
    random.pick([
      () => press(WINDOW_BUTTON.offerGold, random.between(0, 300)),
      () => press(WINDOW_BUTTON.acceptOffer, trade.gold),
      () => press(WINDOW_BUTTON.acceptOffer, trade.gold),
      () =>
        item === undefined
          ? send(guest, "fromGrid", CLIENT_PACKETS.fromGrid.compose({ item: random.pick([...hero.items.keys()]) }))
          : send(
              guest,
              "toGrid",
              CLIENT_PACKETS.toGrid.compose({ item, x: random.between(0, 9), y: 0, page: ITEM_PAGE.ownOffer }),
            ),
    ])();
  }

  /** Lifts or splits one of the hero's stacks, or puts the held one on another of its kind. */
  function restack(guest: Guest): void {
    const { hero } = guest.player;
    const held = cursorItem(hero);
    const isOther = (item: Item) => item !== held && item.bits.quantity > 0;
    const stacks = [...hero.items.values()].filter(
      (item) => isOther(item) && (!held || held.bits.code === item.bits.code),
    );
    if (stacks.length === 0) return;
    const { guid } = random.pick(stacks);
    if (held) send(guest, "stackItems", CLIENT_PACKETS.stackItems.compose({ cursor: held.guid, target: guid }));
    else if (random.chance(0.5)) send(guest, "unstackItem", CLIENT_PACKETS.unstackItem.compose({ item: guid }));
    else send(guest, "fromGrid", CLIENT_PACKETS.fromGrid.compose({ item: guid }));
  }

  /** Moves an idle hero to the monsters, or to another act. */
  function sendOut(hero: Hero): void {
    (hero.quests[game.difficulty] as Uint16Array)[QUEST.word] = 0;
    sendQuests(game, hero);
    const foes = [...game.units.values()].filter((unit) => unit.kind === "monster" && unit.row.killable);
    const foe = random.pick(foes);
    const level = game.ground.levels.get(foe?.room?.level ?? 0);
    if (random.chance(0.2)) travelTo(game, hero, HAVEN);
    else if (level) travel(game, hero, level, openSpot(game, foe.at, 2));
  }

  function leave(guest: Guest): void {
    const { connection, hero } = guest.player;
    const items = allItems(game).size;
    connection.close();
    assert.equal(allItems(game).size, items, "a line broke, and something was lost");
    guest.file = server.saveHero(hero);
    guest.owns = belongings(hero);
    guest.backAt = game.tick + random.between(1, 200);
    server.removeHero(hero);
  }

  function comeBack(guest: Guest): void {
    const { hero: before } = guest.player;
    if (before.isDeadForGood) {
      Object.assign(guest, { file: null, ...sitDown(invite(company.indexOf(guest))) });
      return;
    }
    const hero = server.loadHero(guest.file as Uint8Array);
    assert.ok(typeof hero !== "number", `the file of ${guest.player.hero.name} is refused with ${hero}`);
    assert.deepEqual(belongings(hero), guest.owns, "somebody came back without his items");
    // The fallen get up meanwhile.
    if (isAlive(before)) assert.deepEqual(server.saveHero(hero), guest.file, "a hero came back another");
    // Some disconnect before they have joined.
    for (const packets of [0, 1].slice(0, random.between(0, 2))) {
      const line = server.connect(() => hero);
      if (packets > 0) line.receive(compose("logon", (field) => (field === "version" ? 13 : 0)));
      line.close();
    }
    Object.assign(guest, { file: null, ...sitDown(hero) });
  }

  function tickWorld(): void {
    const items = allItems(game);
    const purses = new Map(
      [...game.heroes].map((hero) => [hero, { gold: stat(hero, STAT.gold), alive: isAlive(hero) }]),
    );
    run(
      server,
      present().map(({ player }) => player),
      1,
    );
    const now = allItems(game);
    for (const [guid, { bits }] of items) {
      if (!now.has(guid)) assert.ok(/^(ids|tps|gld)$/.test(bits.code) || items.size > 400, `${bits.code} got lost`);
    }
    for (const [hero, { gold, alive }] of purses) {
      const lost = alive && !isAlive(hero) ? Math.floor(gold * HERO.goldLost) : 0;
      assert.equal(stat(hero, STAT.gold), gold - lost, `${hero.name}'s gold`);
    }
  }

  return {
    server,
    company,
    /** How often each packet was accepted. */
    taken,
    tick(): void {
      for (const guest of company) {
        if (guest.file) {
          if (game.tick >= guest.backAt) comeBack(guest);
          continue;
        }
        const { hero, connection } = guest.player;
        const isDelicate = !isAlive(hero) || hero.social.trade !== null;
        if (random.chance(isDelicate ? 0.01 : 0.0005) || !connection.isOpen) {
          leave(guest);
          continue;
        }
        if (!guest.act() && random.chance(0.02)) sendOut(hero);
        if (random.chance(0.0005)) hurtHero(game, hero, LETHAL, HUSK, HIT_CLASS.blade);
        if (!connection.isOpen) continue;
        if (random.chance(0.5)) {
          const { name, packet } = fuzzPacket(random, game, { hero, isHonest: guest.isHonest }, taken);
          send(guest, name, packet);
        }
        if (random.chance(hero.social.trade ? 0.3 : 0.05) && inTown(hero)) haggle(guest);
        if (random.chance(0.05)) restack(guest);
      }
      tickWorld();
      checkWorld(game);
      for (const { player, isHonest } of present()) if (player.connection.isOpen) checkSight(game, player, isHonest);
    },
  };
}
