/**
 * Fuzzes a game: between ordinary play, its players send random, truncated and invented packets and disconnect at any
 * moment.
 */

import assert from "node:assert/strict";
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { CUBE_CODE } from "../../site/engine/item-code.ts";
import { CLIENT_PACKETS, NPC_REQUEST, REPAIR_ALL, WINDOW_BUTTON } from "../../site/engine/packets/client-packets.ts";
import { RELATION_FLAG, STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_FLAG, ITEM_PAGE, ITEM_QUALITY } from "../../site/engine/values.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import { clickResult, ownState, partyControls, partyRows } from "../../site/social/party/party-rules.ts";
import { startUse } from "../client/actions.ts";
import type { GameData } from "../files/game-data.ts";
import { hirelingStats, resurrectPrice } from "../rules/hireling-values.ts";
import { GEM_STAT, goldLimit, HERO, HIT_CLASS, QUEST } from "../rules/house-rules.ts";
import { buyPrice, gamblePrice, repairPrice, sellValue } from "../rules/prices.ts";
import { hurtHero, hurtMonster } from "../server/combat/combat.ts";
import { type Game, type Hero, type Hireling, type Item, stat } from "../server/game.ts";
import { isAlive } from "../server/heroes.ts";
import { cursorItem, freePlace, moveItem, receiveItem } from "../server/items/inventory.ts";
import { makeItem, plainItem } from "../server/items/item-generation.ts";
import { inReach } from "../server/movement.ts";
import { inTown, openSpot } from "../server/populate.ts";
import { type QuestStage, questStage } from "../server/quest-record.ts";
import { sendQuests } from "../server/quests.ts";
import { createRandom } from "../server/random.ts";
import { createGameServer } from "../server/server.ts";
import { travel, travelTo } from "../server/travel.ts";
import { unitIdFields } from "../server/unit-descriptions.ts";
import { type Belongings, belongingsOf, nameLosses } from "./belongings.ts";
import { createBot } from "./bot.ts";
import { type BothSides, playBothSides, run, USES } from "./both-sides.ts";
import { clientPacket, type PacketName, type PacketValues } from "./client-packet.ts";
import { compose, fuzzPacket, inSight } from "./fuzz-packets.ts";
import { allItems, checkSight, checkWorld } from "./invariants.ts";
import { HAVEN } from "./sample-ids.ts";

const HUSK = 5;
const LETHAL = 1e6;

/** Packets that may create or destroy items. */
const MAKES_OR_SPENDS: ReadonlySet<PacketName> = new Set([
  ...(["useItem", "useBeltItem", "useOnItem", "stackItems", "unstackItem", "socketItem", "scrollToBook"] as const),
  ...(["buy", "sell", "button", "pickUp", "dropGold", "interact"] as const),
]);
/** How ordinary play takes something from its hero. */
const BOT_EVENTS: readonly PacketName[] = ["useBeltItem", "useItem", "buy", "equip"];
/** Packets that move pieces between stacks. */
const STACKS: ReadonlySet<PacketName> = new Set(["stackItems", "unstackItem"] as const);

/** What a hero has that he may deal in. Items and the hireling change in place. */
interface Holdings {
  readonly items: ReadonlyMap<number, ItemBits>;
  readonly hireling: Hireling | null;
  readonly isLed: boolean;
  readonly stage: QuestStage;
}

const holdings = (game: Game, hero: Hero): Holdings => ({
  items: new Map([...allItems(game)].map(([guid, { bits }]) => [guid, bits])),
  hireling: hero.hireling,
  isLed: hero.hireling?.unit != null,
  stage: questStage(game, hero),
});

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);
const missingIn = ({ items }: Holdings, { items: others }: Holdings) =>
  [...items].flatMap(([guid, bits]) => (others.has(guid) ? [] : [bits]));

type Deal = (game: Game, hero: Hero, before: Holdings, now: Holdings) => number;

/** The gold that townspeople gave and took, and that chests held. All other packets only move gold about. */
const FROM_OUTSIDE: { readonly [Name in PacketName]?: Deal } = {
  sell: ({ tables }, _hero, before, now) => sum(missingIn(before, now).map((bits) => sellValue(bits, tables))),
  buy: ({ tables }, { talk }, before, now) =>
    -sum(missingIn(now, before).map((bits) => (talk?.gambles ? gamblePrice : buyPrice)(bits, tables))),
  repair: ({ tables }, _hero, before, now) =>
    -sum(
      [...before.items].map(([guid, bits]) =>
        bits.durability === now.items.get(guid)?.durability ? 0 : repairPrice(bits, tables),
      ),
    ),
  hire: (_game, _hero, before, { hireling }) =>
    hireling && hireling !== before.hireling ? -hirelingStats(hireling.seed).cost : 0,
  resurrectHireling: (_game, _hero, before, { hireling, isLed }) =>
    hireling && isLed && !before.isLed ? -resurrectPrice(hireling.seed, hireling.level) : 0,
  messageDone: (_game, _hero, before, { stage }) =>
    stage === "done" && before.stage !== "done" ? QUEST.reward.gold : 0,
  interact: (_game, _hero, before, now) => sum(missingIn(now, before).map(({ gold }) => gold)),
};

interface Guest {
  readonly isHonest: boolean;
  player: BothSides;
  /** His ordinary play. */
  act: ReturnType<typeof createBot>;
  /** His save file while he is disconnected, and what he had when he left. */
  file: Uint8Array | null;
  owns: Belongings;
  backAt: number;
  /** The server has walked him to what he uses, a walk that his client hasn't begun and catches up with later. */
  isLed: boolean;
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
  let total = 0;
  for (const unit of game.units.values()) if (unit.kind === "item") total += unit.item.bits.gold;
  for (const hero of game.heroes) total += stat(hero, STAT.gold) + stat(hero, STAT.stashGold);
  return total;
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

/** By which event a hero may lose something to another's packet. */
function consentOf(hero: Hero, sender: Hero, name: PacketName): readonly string[] {
  if (name === "button" && hero.social.trade?.accepted) return ["trade"];
  const mayLoot = ((hero.social.relations.get(sender) ?? 0) & RELATION_FLAG.loot) !== 0;
  return name === "interact" && mayLoot ? ["looting"] : [];
}

/** Whether server and client agree that the hero stands still, and where. */
const standsAsShown = ({ hero, client }: BothSides): boolean =>
  hero.walk === null &&
  hero.next === null &&
  client.next === null &&
  client.hero?.walk === null &&
  chebyshev(hero.at, client.hero.at) <= 1;

export function createFuzzGame(data: GameData, seed: number, guests: number) {
  const random = createRandom(seed);
  const server = createGameServer({ data, seed, difficulty: seed % 3 });
  const { game } = server;
  const taken = new Map<PacketName, number>();
  /** How often each event has taken something from a hero. */
  const losses = new Map<string, number>();

  /** Notes what everybody has; the function that it returns names the event for each thing that has left one since. */
  function watchBelongings(eventsFor: (hero: Hero) => readonly string[]): () => void {
    const before = [...game.heroes].map((hero) => ({ hero, had: belongingsOf(hero), events: eventsFor(hero) }));
    return () => {
      for (const { hero, had, events } of before) {
        const now = isAlive(hero) ? events : ["death", ...events];
        for (const event of nameLosses(hero.name, had, belongingsOf(hero), now)) {
          losses.set(event, (losses.get(event) ?? 0) + 1);
        }
      }
    };
  }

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
    owns: new Map(),
    backAt: 0,
    isLed: false,
    ...sitDown(invite(i)),
  }));
  const present = () => company.filter(({ file }) => file === null);

  /** Sends a packet and checks its effect on everybody's items and gold. */
  function send(guest: Guest, name: PacketName, packet: Uint8Array): boolean {
    const { player } = guest;
    const { hero, connection } = player;
    const accountFor = watchBelongings((one) => (one === hero ? [name] : consentOf(one, hero, name)));
    const items = allItems(game);
    const pieces = allPieces(items);
    const gold = allGold(game);
    const fromOutside = FROM_OUTSIDE[name];
    const held = fromOutside && holdings(game, hero);
    const before = server.saveHero(hero);
    if (USES.has(name)) startUse(player.client);
    const isTaken = connection.receive(packet) === 1;
    player.listen();
    accountFor();
    if (USES.has(name) && hero.next) guest.isLed = true;
    if (isTaken) taken.set(name, (taken.get(name) ?? 0) + 1);
    else assert.deepEqual(server.saveHero(hero), before, `a refused ${name} changed the hero`);

    const now = allItems(game);
    const gone = [...items.keys()].filter((guid) => !now.has(guid));
    const isSame = gone.length === 0 && now.size === items.size;
    assert.ok(isSame || (isTaken && MAKES_OR_SPENDS.has(name)), `${name} changed what there is: ${gone}`);
    if (STACKS.has(name)) assert.deepEqual(allPieces(now), pieces, `${name} changed how many pieces there are`);
    const due = held ? fromOutside(game, hero, held, holdings(game, hero)) : 0;
    assert.equal(allGold(game), gold + due, `all gold after ${name}`);
    return isTaken;
  }

  /** Visits a townsperson, often with a purse that is nearly full, and makes a few deals with him. */
  function visit(guest: Guest): void {
    const { hero } = guest.player;
    const person = random.pick(inSight(hero).filter((unit) => unit.kind === "monster" && unit.row.isPerson));
    const level = game.ground.levels.get(person?.room?.level ?? 0);
    if (!person || !level || hero.social.trade) return;
    travel(game, hero, level, openSpot(game, person.at, 2));
    guest.player.listen();
    if (random.chance(0.5)) hero.stats.set(STAT.gold, goldLimit(stat(hero, STAT.level)) - random.between(0, 20));
    const { guid } = person;
    const deal = <Name extends PacketName>(name: Name, values: PacketValues<Name>) =>
      send(guest, name, clientPacket(name, values));
    deal("interact", unitIdFields(person));
    for (const action of Object.values(NPC_REQUEST)) deal("request", { action, person: guid, third: 0 });
    const anyItem = (items: Iterable<number>) => random.pick([...items, 0]);
    for (let deals = 0; deals < 5; deals++) {
      random.pick([
        () => deal("buy", { person: guid, item: anyItem(hero.talk?.goods.keys() ?? []), deal: 0, cost: 0 }),
        () => deal("sell", { person: guid, item: anyItem(hero.items.keys()), mode: 0, cost: 0 }),
        () => deal("repair", { person: guid, item: 0, mode: 0, durability: REPAIR_ALL }),
        () => deal("hire", { person: guid, name: hero.talk?.offers[0]?.name ?? 0 }),
        () => deal("resurrectHireling", { person: guid }),
        () => deal("messageDone", { person: guid, stringId: random.pick(Object.values(QUEST.lines)) }),
      ])();
    }
  }

  /** Presses anything that the party screen shows. */
  function consort(guest: Guest): void {
    const { hero, roster } = guest.player;
    guest.player.listen();
    const own = ownState(roster, hero.name, inTown(hero));
    const hit = random.pick(partyControls({ rows: partyRows(roster, hero.name), own }));
    const request = clickResult(hit, own);
    if (!request) return;
    if (request.patch) roster.set(request.patch.id, { flags: request.patch.flags });
    const isTaken = send(guest, hit.kind === "box" ? "relation" : "party", request.packet);
    const isAnswered = isTaken || guest.player.hasHeard;
    assert.ok(isAnswered, `a ${hit.kind} of the party screen does nothing`);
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
    if (trade.unseen > 0) {
      press(WINDOW_BUTTON.offerGold, trade.gold);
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
    const accountFor = watchBelongings(() => []);
    connection.close();
    accountFor();
    guest.file = server.saveHero(hero);
    guest.owns = belongingsOf(hero);
    guest.backAt = game.tick + random.between(1, 200);
    server.removeHero(hero);
  }

  function comeBack(guest: Guest): void {
    const { hero: before } = guest.player;
    if (before.isDeadForGood) {
      Object.assign(guest, { file: null, isLed: false, ...sitDown(invite(company.indexOf(guest))) });
      return;
    }
    const hero = server.loadHero(guest.file as Uint8Array);
    assert.ok(typeof hero !== "number", `the file of ${guest.player.hero.name} is refused with ${hero}`);
    assert.deepEqual(belongingsOf(hero), guest.owns, "somebody came back without his items");
    // The fallen get up meanwhile.
    if (isAlive(before)) assert.deepEqual(server.saveHero(hero), guest.file, "a hero came back another");
    // Some disconnect before they have joined.
    for (const packets of [0, 1].slice(0, random.between(0, 2))) {
      const line = server.connect(() => hero);
      if (packets > 0) line.receive(compose("logon", (field) => (field === "version" ? 13 : 0)));
      line.close();
    }
    Object.assign(guest, { file: null, isLed: false, ...sitDown(hero) });
  }

  /** One tick of a guest: his ordinary play, and then whatever chance adds to it. */
  function playTurn(guest: Guest): void {
    if (guest.file) {
      if (game.tick >= guest.backAt) comeBack(guest);
      return;
    }
    const { hero, connection } = guest.player;
    const isDelicate = !isAlive(hero) || hero.social.trade !== null;
    if (random.chance(isDelicate ? 0.01 : 0.0005) || !connection.isOpen) {
      leave(guest);
      return;
    }
    const accountFor = watchBelongings((one) => (one === hero ? BOT_EVENTS : []));
    if (!guest.act() && random.chance(0.02)) sendOut(hero);
    if (random.chance(0.0005)) hurtHero(game, hero, LETHAL, HUSK, HIT_CLASS.blade);
    if (random.chance(0.005) && hero.hireling?.unit)
      hurtMonster(game, hero.hireling.unit, LETHAL, null, HIT_CLASS.blade);
    accountFor();
    if (!connection.isOpen) return;
    if (random.chance(0.5)) {
      const { name, packet } = fuzzPacket(random, game, { hero, isHonest: guest.isHonest }, taken);
      send(guest, name, packet);
    }
    if (random.chance(hero.social.trade ? 0.3 : 0.05) && inTown(hero)) haggle(guest);
    if (random.chance(0.05)) restack(guest);
    if (random.chance(0.05)) consort(guest);
    if (random.chance(0.02) && isAlive(hero) && inTown(hero)) visit(guest);
  }

  function tickWorld(): void {
    const items = allItems(game);
    const accountFor = watchBelongings(() => ["skill"]);
    const purses = new Map(
      [...game.heroes].map((hero) => [hero, { gold: stat(hero, STAT.gold), alive: isAlive(hero) }]),
    );
    run(
      server,
      present().map(({ player }) => player),
      1,
    );
    accountFor();
    const now = allItems(game);
    let pickedUp = 0;
    for (const [guid, { bits }] of items) {
      if (now.has(guid)) continue;
      const isUsedUp = /^(ids|tps|gld)$/.test(bits.code) || bits.quantity === 1;
      assert.ok(isUsedUp || items.size > 400, `${bits.code} got lost`);
      pickedUp += bits.gold;
    }
    for (const [hero, { gold, alive }] of purses) {
      const kept = (had: number) => (alive && !isAlive(hero) ? had - Math.floor(had * HERO.goldLost) : had);
      const has = stat(hero, STAT.gold);
      // He may have arrived at gold that he was sent to pick up.
      assert.ok(has >= kept(gold) && has <= kept(gold + pickedUp), `${hero.name} had ${gold} gold, and now ${has}`);
    }
  }

  return {
    server,
    company,
    /** How often each packet was accepted. */
    taken,
    losses,
    tick(): void {
      for (const guest of company) playTurn(guest);
      tickWorld();
      checkWorld(game);
      for (const guest of present()) {
        if (!guest.player.connection.isOpen) continue;
        guest.isLed &&= !standsAsShown(guest.player);
        checkSight(game, guest.player, guest.isHonest && !guest.isLed);
      }
    },
  };
}
