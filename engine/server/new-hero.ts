/** Creates a new hero with his class's stats and the starting items. */

import { STAT } from "../../site/engine/packets/server-packets.ts";
import { SKILL_HOTKEYS } from "../../site/engine/skill-hotkeys.ts";
import { BODY_LOC, ITEM_PAGE, PLAYER_MODE } from "../../site/engine/values.ts";
import { FIRST_DAY, HERO } from "../rules/house-rules.ts";
import { type Game, type Hero, type Item, newGuid } from "./game.ts";
import { refreshAll, updateDerivedStats } from "./heroes.ts";
import { freePlace, type ItemPlace, inBelt, inGrid, wornAt } from "./items/inventory.ts";
import { makeItem, plainItem } from "./items/item-generation.ts";

export interface HeroIdentity {
  readonly name: string;
  readonly playerClass: number;
  readonly hardcore: boolean;
  readonly expansion: boolean;
}

const DIFFICULTIES = [0, 1, 2];
const QUEST_WORDS = 48;
const WAYPOINT_BYTES = 5;

/** A hero without stats or items. */
export const blankHero = (game: Game, identity: HeroIdentity): Hero => ({
  ...identity,
  savedName: identity.name,
  kind: "hero",
  guid: newGuid(game),
  at: { x: 0, y: 0 },
  room: null,
  mapSeed: game.seed,
  isDeadForGood: false,
  stats: new Map(),
  derivedStats: new Map(),
  skills: new Map(),
  hotkeys: Array.from({ length: SKILL_HOTKEYS }, () => null),
  selected: { left: 0, right: 0 },
  weaponSet: 0,
  quests: DIFFICULTIES.map(() => new Uint16Array(QUEST_WORDS)),
  waypoints: DIFFICULTIES.map(() => new Uint8Array(WAYPOINT_BYTES)),
  acts: DIFFICULTIES.map(() => -1),
  highestActs: new Uint8Array(DIFFICULTIES.length),
  items: new Map(),
  unknownBlocks: [],
  client: null,
  mode: PLAYER_MODE.TN,
  direction: 0,
  walk: null,
  isSetToRun: false,
  runs: false,
  busyUntil: 0,
  next: null,
  errand: null,
  clicked: { order: null, left: false },
  setsOffFrom: 0,
  driftsAfter: 0,
  arrival: null,
  servedAt: -1,
  states: new Map(),
  corpses: new Set(),
  fallenWith: [],
  hireling: null,
  talk: null,
  aims: null,
  waypoint: null,
  stash: null,
  portal: null,
  social: { party: null, invites: new Set(), relations: new Map(), hostileAfter: 0, tradeAfter: 0, trade: null },
});

export function newHero(game: Game, identity: HeroIdentity): Hero {
  const hero = blankHero(game, identity);
  const row = game.tables.classes[identity.playerClass];
  if (row === undefined) throw new RangeError(`there is no class ${identity.playerClass}`);
  const own: readonly (readonly [number, number])[] = [
    [STAT.strength, row.strength],
    [STAT.energy, row.energy],
    [STAT.dexterity, row.dexterity],
    [STAT.vitality, row.vitality],
    [STAT.lifeMax, row.life * 256],
    [STAT.manaMax, row.mana * 256],
    [STAT.staminaMax, row.stamina * 256],
    [STAT.level, 1],
    [STAT.gold, HERO.startGold],
    [STAT.skillPoints, FIRST_DAY.skillPoints],
  ];
  for (const [stat, value] of own) hero.stats.set(stat, value);
  for (const skill of FIRST_DAY.skills) hero.skills.set(skill, 1);

  const give = (code: string, at: (item: Item) => ItemPlace | null) => {
    const item = makeItem(game, plainItem(code, game.tables, game.random));
    const to = at(item);
    if (to === null) return;
    item.bits = { ...item.bits, ...to };
    hero.items.set(item.guid, item);
  };
  give(row.weapon, () => wornAt(BODY_LOC.rightArm));
  FIRST_DAY.belt.forEach((code, slot) => {
    give(code, () => inBelt(slot));
  });
  for (const code of FIRST_DAY.pack) give(code, (item) => freePlace(game, hero, item, ITEM_PAGE.inventory));
  for (const code of FIRST_DAY.stash) give(code, () => inGrid(ITEM_PAGE.stash, 0, 0));
  updateDerivedStats(game, hero);
  refreshAll(hero);
  return hero;
}
