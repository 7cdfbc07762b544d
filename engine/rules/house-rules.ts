/**
 * The stand-in game's constants that no data table holds: speeds, prices, townspeople, recipes. Both the server and
 * the client use them.
 */

import { CUBE_CODE } from "../../site/engine/item-code.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_QUALITY } from "../../site/engine/values.ts";
import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";

const seconds = (count: number) => count * TICKS_PER_SECOND;

/** How far server and client may disagree on a unit's position, in subtiles. */
export const REACH_SLACK = 2;

/**
 * How far a client may correct its hero's position, in subtiles, and how many ticks it must wait after a correction
 * that large.
 */
export const DRIFT = Object.freeze({ most: 6, every: seconds(1) });

export const HERO = Object.freeze({
  /** Subtiles per second. */
  walks: 7,
  runs: 11,
  startGold: 0,
  pointsALevel: 5,
  skillPointsALevel: 1,
  lifeALevel: 2 * 256,
  manaALevel: 1.5 * 256,
  staminaALevel: 1 * 256,
  /** Fraction of the maximum regenerated per tick. */
  lifeATick: 1 / seconds(180),
  manaATick: 1 / seconds(90),
  /** Fraction of his gold that a hero loses when he dies. */
  goldLost: 0.1,
  /** Fraction of the experience since his last level that a hero loses when he dies, above the first difficulty. */
  experienceLost: 0.1,
  fallTicks: 30,
});

/** In 1/256 points a tick. */
export const STAMINA = Object.freeze({ runningCosts: 40, walkingGives: 20, standingGives: 60 });
const ENOUGH_TO_RUN = 5 * 256;

/**
 * How long an attack or a spell keeps the hero busy, and when it takes effect, in ticks. A button that is still held
 * `goesOn` ticks before the end starts the next one.
 */
export const HANDS = Object.freeze({ blow: 14, cast: 15, effect: 6, goesOn: 5 });

/** What each point of vitality or energy adds to a maximum, in 1/256. */
export const GROWTH = Object.freeze([
  { maximum: STAT.lifeMax, from: STAT.vitality, by: 512 },
  { maximum: STAT.manaMax, from: STAT.energy, by: 384 },
  { maximum: STAT.staminaMax, from: STAT.vitality, by: 256 },
]);

/** Least and most damage of a hero without a weapon. */
export const BARE_HANDS = [1, 2] as const;

/** What a state adds, in percent. */
export interface StateBonus {
  readonly damage?: number;
  readonly defence?: number;
}

export const STATE_BONUS: Readonly<Record<string, StateBonus>> = {
  warmed: { damage: 25 },
  hardened: { defence: 40 },
  husked: { damage: 25 },
};

/** While this state holds, a hero is drawn as this monster. */
export const SHAPE_SHIFT = Object.freeze({ state: "husked", classId: 5, code: "HU" });

/** A hero can run until his stamina is used up, and again once he has some back. */
export const canRun = ({ runs }: { readonly runs: boolean }, stamina: number): boolean =>
  stamina > (runs ? 0 : ENOUGH_TO_RUN);

export const heroPace = (runs: boolean): number => (runs ? HERO.runs : HERO.walks);

/** The most gold that a hero can carry, and that his stash can hold. */
export const goldLimit = (level: number): number => level * 10_000;
export const stashGoldLimit = (level: number): number => 50_000 * (1 + Math.floor(level / 10));

export const MONSTER = Object.freeze({
  /** Distances in subtiles at which a monster starts and stops chasing a hero. */
  sees: 22,
  losesSight: 40,
  reach: 2,
  thinkTicks: 10,
  /** How far a monster wanders from its spawn point, and how often. */
  strolls: 5,
  strollChance: 0.02,
  blowTicks: 30,
  hitTicks: 8,
  corpseTicks: seconds(60),
  /** Ticks until a dead monster respawns: few enough that a hero who plays alone doesn't run out of foes. */
  returnTicks: seconds(180),
  /** A champion compared with an ordinary monster of its class. */
  champion: { life: 6, damage: 1.5, experience: 6 },
  /** Added by each difficulty above the first, as a multiple of the first's stats. */
  perDifficulty: 1.5,
  flinchChance: 0.4,
});

export const HIT = Object.freeze({
  least: 0.25,
  most: 0.95,
  /** Chance that a hit costs a weapon or an armour durability. */
  wearChance: 1 / 20,
  /** A hero flinches at a blow that costs him this fraction of his life. */
  flinchShare: 1 / 20,
});

/** Hit classes of blows; they choose the spark and the sound. */
export const HIT_CLASS = Object.freeze({ blade: 1, missile: 21, spell: 36 });

export const LOOT = Object.freeze({
  goldChance: 0.6,
  goldALevel: [5, 20] as const,
  /** The fractions of dropped items that are potions, magic, rare, set and unique. */
  potion: 0.45,
  magic: 0.35,
  rare: 0.06,
  set: 0.02,
  unique: 0.02,
  /** The fraction of weapons and armour that is ethereal. */
  ethereal: 0.03,
  socketChance: 0.15,
  chestItems: 2,
  championItems: 2,
  barrelChance: 0.35,
  /** With more items than this on the ground, `dropItem` removes one. */
  mostOnGround: 400,
});

export const PRICE = Object.freeze({
  /** Price multipliers of an identified item, by quality. */
  worth: {
    [ITEM_QUALITY.inferior]: 0.5,
    [ITEM_QUALITY.superior]: 1.5,
    [ITEM_QUALITY.magic]: 2,
    [ITEM_QUALITY.rare]: 4,
    [ITEM_QUALITY.crafted]: 4,
    [ITEM_QUALITY.set]: 5,
    [ITEM_QUALITY.unique]: 6,
  } as Readonly<Record<number, number>>,
  /** A shop buys at this fraction of its selling price. */
  resale: 1 / 4,
  gamble: 5,
  /** The quantity that the table's cost refers to. */
  fullStack: 20,
});

export const SHRINE = Object.freeze({ state: "warmed", ticks: seconds(90), restTicks: seconds(240) });

export const HIRELING = Object.freeze({
  /**
   * Distances in subtiles from his hero: he fights within the first, sets out beyond the second, stops at the third and
   * appears beside him from beyond the fourth.
   */
  fightsWithin: 11,
  keepsWithin: 6,
  comesWithin: 3,
  comesAfter: 30,
  offers: 5,
  classId: 271,
  gear: { spt: BODY_LOC.rightArm, jrk: BODY_LOC.torso },
});

/** Cooldowns in ticks: between trade requests, between declarations of hostility, and after an offer is withdrawn. */
export const COOLDOWN = Object.freeze({ trade: seconds(5), hostility: seconds(10), tradeHold: seconds(2) });

export const PORTAL_CLASS = 59;

/** What a townsperson says and sells. What else he does is in `site/engine/townsperson-services.ts`. */
export interface Person {
  /** String indices: the introduction, and gossip that comes in turn. */
  readonly says?: { readonly introduction: number; readonly gossip: readonly number[] };
  readonly sells?: readonly string[];
  readonly heals?: boolean;
}

/** By their name in the monster table. */
export const PEOPLE: Readonly<Record<string, Person>> = {
  warden: { says: { introduction: 19, gossip: [20] } },
  mender: {
    says: { introduction: 10, gossip: [11, 12] },
    heals: true,
    sells: ["hp1", "mp1", "rvs", "ids", "tps", "ibk", "tbk"],
  },
  smith: {
    says: { introduction: 13, gossip: [14, 15] },
    sells: ["hax", "wsd", "gax", "bow", "awd", "spt", "cap", "jrk", "shd", "lbl", "bts", "glv"],
  },
  captain: { says: { introduction: 16, gossip: [17] } },
  gambler: {
    says: { introduction: 21, gossip: [22] },
    sells: ["rng", "aml", "cap", "jrk", "hax", "wsd", "glv", "bts"],
  },
  carter: { says: { introduction: 23, gossip: [24] } },
  ferryman: { says: { introduction: 25, gossip: [26] } },
  scholar: { says: { introduction: 27, gossip: [28] } },
};

/** The string index of what a speaking map object says. */
export const OBJECT_LINE = 127;

/** The quest of the first act: who gives it, whom it asks to slay, and what is said about it. */
export const QUEST = Object.freeze({
  giver: "warden",
  level: 3,
  /** The plate of that level's champion. */
  foe: { name: "Old Marrow", line: "Extra Strong" },
  word: 1,
  /** Words that say the act is done. */
  actDone: [6, 7] as const,
  lines: { offer: 64, underWay: 65, thanks: 66 },
  /** The page asks for the first text at every stage of the quest. */
  logTexts: { toSlay: "qstsa1q11", slain: "qstsa1q12" },
  reward: { gold: 500, skillPoints: 1 },
});

/** The stat that a gem adds to the item it is socketed in. */
export const GEM_STAT = Object.freeze({ stat: 39, value: 8 });

/** The cube's recipes. */
export const RECIPES: readonly { readonly takes: readonly string[]; readonly makes: string }[] = [
  { takes: ["hp1", "mp1"], makes: "rvs" },
];

/** A shop's stock: the pages for each kind of item, and how many items a page gets. */
export const SHOP = Object.freeze({
  pages: { armor: [0], weapons: [1, 2], misc: [3] },
  grid: { columns: 10, rows: 4 },
  /** How many levels above the hero's a gambled item may be. */
  gambleLuck: 5,
});

/** A new hero's skills and items, besides his class's weapon. */
export const FIRST_DAY = Object.freeze({
  skills: [0, 1, 2],
  /** For the first skill of his class. */
  skillPoints: 1,
  belt: ["hp1", "hp1"],
  pack: ["ids", "tps"],
  stash: [CUBE_CODE],
});

/** Sounds of a hero's voice: he lacks mana or room, is hurt, says one of the number pad's eight phrases, or drinks. */
export const VOICE = Object.freeze({
  needsMana: 0x15,
  needsRoom: 0x17,
  hurt: 0x18,
  firstPhrase: 0x19,
  lastPhrase: 0x20,
  drinks: 0x21,
});
