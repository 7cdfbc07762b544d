/** What each hero has, and the events by which it may leave him: fuzzed and random games account for every loss. */
import assert from "node:assert/strict";
import { GOLD_CODE } from "../../site/engine/item-code.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { type Hero, stat } from "../server/game.ts";

/** The number of everything that a hero has, on his corpses too, by code and quality. Stacks count by their pieces. */
export type Belongings = ReadonlyMap<string, number>;

const PIECES = "pieces of ";
const GOLD = `${PIECES}${GOLD_CODE}`;

export function belongingsOf(hero: Hero): Belongings {
  const corpses = [...hero.corpses].flatMap(({ items }) => [...items.values()]);
  const counts = new Map([[GOLD, stat(hero, STAT.gold) + stat(hero, STAT.stashGold)]]);
  for (const { bits } of [...hero.items.values(), ...corpses, ...hero.fallenWith]) {
    const kind = `${bits.quantity > 0 ? PIECES : ""}${bits.code} of quality ${bits.quality}`;
    counts.set(kind, (counts.get(kind) ?? 0) + Math.max(1, bits.quantity));
  }
  return counts;
}

interface Taking {
  /** One thing or stack of this kind. */
  readonly one?: RegExp;
  /** Any number of things of this kind. */
  readonly any?: RegExp;
}

const ANYTHING = /./;
const COSTS_GOLD: Taking = { any: /\bgld/ };
const USES_UP: Taking = { one: /\b(hp|mp|rv|ids|tps|ibk|tbk)/ };

/** The hero's own requests by the names of their packets, and what happens to him. */
const TAKINGS: Readonly<Record<string, Taking>> = {
  useItem: USES_UP,
  useBeltItem: USES_UP,
  useOnItem: { one: /\bi(ds|bk)/ },
  scrollToBook: { one: /\b(ids|tps)/ },
  socketItem: { one: /\bgmr/ },
  buy: COSTS_GOLD,
  repair: COSTS_GOLD,
  hire: COSTS_GOLD,
  resurrectHireling: COSTS_GOLD,
  dropGold: COSTS_GOLD,
  sell: { one: ANYTHING },
  dropCursor: { one: ANYTHING },
  /** Transmutes, or accepts a trade. */
  button: { any: ANYTHING },
  /** He has accepted, and his partner does too. */
  trade: { any: ANYTHING },
  /** Somebody whom he allows it takes things from his corpse. */
  looting: { any: ANYTHING },
  /** Throws a spear, or reads a portal. */
  skill: { any: /\b(spt|tps|tbk)/ },
  death: COSTS_GOLD,
};

/** Names the event for each thing that left a hero, and fails for one that none of these events can have taken. */
export function nameLosses(who: string, before: Belongings, now: Belongings, events: readonly string[]): string[] {
  const isVague = (event: string) => Number(TAKINGS[event]?.one === ANYTHING);
  const singles = [...events].sort((a, b) => isVague(a) - isVague(b));
  const names: string[] = [];
  for (const [kind, count] of before) {
    for (let lost = count - (now.get(kind) ?? 0); lost > 0; ) {
      const repeated = events.find((event) => TAKINGS[event]?.any?.test(kind));
      const single = singles.findIndex((event) => TAKINGS[event]?.one?.test(kind));
      const event = repeated ?? singles[single];
      assert.ok(event, `${lost} ${kind} left ${who}, and nothing in "${events}" tells why`);
      if (!repeated) singles.splice(single, 1);
      names.push(event);
      lost = repeated || kind.startsWith(PIECES) ? 0 : lost - 1;
    }
  }
  return names;
}
