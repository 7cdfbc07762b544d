/** A hero's stats on the server: deriving, regenerating, levelling up, and sending them to his client. */

import type { ItemBits } from "../../site/engine/item-bits.ts";
import { SERVER_PACKETS, STAT } from "../../site/engine/packets/server-packets.ts";
import { clamp } from "../../site/lib/numbers.ts";
import { deriveStats, isWorn } from "../rules/derived-stats.ts";
import { GROWTH, HERO, STAMINA, STATE_BONUS } from "../rules/house-rules.ts";
import { itemsInUse } from "../rules/requirements.ts";
import { canLearn, passiveBonus } from "../rules/skill-values.ts";
import type { GameTables, SkillRow } from "../rules/tables.ts";
import { derivedStat, type Game, type Hero, stat } from "./game.ts";
import type { Outcome } from "./packet-handlers.ts";
import { announceLevels } from "./social/roster.ts";
import { send, sendSound } from "./visibility.ts";

/** Each resource's current and maximum stat, in the order of their packet. */
const RESOURCES = [
  [STAT.life, STAT.lifeMax],
  [STAT.mana, STAT.manaMax],
  [STAT.stamina, STAT.staminaMax],
] as const;
const CURRENT: ReadonlySet<number> = new Set(RESOURCES.map(([now]) => now));
const LEVEL_UP_EVENT = 2;

/** The stats sent to a client, in the order in which they are first sent. */
const SENT_STATS: readonly number[] = [
  ...[STAT.life, STAT.lifeMax, STAT.mana, STAT.manaMax, STAT.stamina, STAT.staminaMax, STAT.level, STAT.experience],
  ...[STAT.strength, STAT.energy, STAT.dexterity, STAT.vitality, STAT.statPoints, STAT.skillPoints],
  ...[STAT.gold, STAT.stashGold, STAT.attackRating, STAT.damageMin, STAT.damageMax, STAT.defence],
  ...[STAT.fireResistance, STAT.lightningResistance, STAT.coldResistance, STAT.poisonResistance],
];

/** What he wears, without the other weapon set. */
export const wornBits = (hero: Hero): readonly ItemBits[] =>
  [...hero.items.values()].map(({ bits }) => bits).filter(isWorn);

export const gearOf = (hero: Hero, tables: GameTables): readonly ItemBits[] =>
  itemsInUse(wornBits(hero), hero.stats, tables);

/** Recomputes the derived stats; call it after base stats, equipment or states change. */
export function updateDerivedStats({ tables, difficulty }: Game, hero: Hero): void {
  const bonuses = [
    ...[...hero.states.keys()].map((state) => STATE_BONUS[state] ?? {}),
    ...[...hero.skills].map(([id, level]) => passiveBonus(tables.skills[id] as SkillRow, level)),
  ];
  hero.derivedStats = deriveStats(hero.stats, gearOf(hero, tables), bonuses, difficulty, tables);
  for (const [now, most] of RESOURCES) hero.stats.set(now, Math.min(stat(hero, now), derivedStat(hero, most)));
}

/** Sends the stats that have changed since they were last sent. */
export function sendStats(hero: Hero): void {
  const { client } = hero;
  if (client === null) return;
  for (const id of SENT_STATS) {
    const value = derivedStat(hero, id) >>> 0;
    const known = client.sentStats.get(id);
    if (known === value || (known !== undefined && CURRENT.has(id))) continue;
    client.sentStats.set(id, value);
    send(client, SERVER_PACKETS.stat.compose({ stat: id, value }));
  }
}

/** Sends life, mana and stamina, at most once a tick. */
export function sendResources(hero: Hero): void {
  const { client } = hero;
  const [life, mana, stamina] = RESOURCES.map(([now]) => stat(hero, now)) as [number, number, number];
  const said = `${life},${mana},${stamina}`;
  if (client === null || said === client.sentResources) return;
  client.sentResources = said;
  send(client, SERVER_PACKETS.resources.compose({ life, mana, stamina }));
}

export const isAlive = (hero: Hero): boolean => stat(hero, STAT.life) > 0;

/** Adds to life, mana or stamina, clamped between 0 and the maximum. */
export function refresh(hero: Hero, now: number, amount: number): void {
  const most = derivedStat(hero, now + 1);
  hero.stats.set(now, clamp(Math.round(stat(hero, now) + amount), 0, most));
}

export function refreshAll(hero: Hero): void {
  for (const [now, most] of RESOURCES) hero.stats.set(now, derivedStat(hero, most));
}

export function recover(hero: Hero): void {
  refresh(hero, STAT.life, Math.max(1, derivedStat(hero, STAT.lifeMax) * HERO.lifeATick));
  refresh(hero, STAT.mana, Math.max(1, derivedStat(hero, STAT.manaMax) * HERO.manaATick));
  const rest = hero.walk === null ? STAMINA.standingGives : STAMINA.walkingGives;
  refresh(hero, STAT.stamina, hero.walk !== null && hero.runs ? -STAMINA.runningCosts : rest);
}

const raise = (hero: Hero, id: number, by: number) => hero.stats.set(id, stat(hero, id) + by);

export function gainExperience(game: Game, hero: Hero, amount: number): void {
  const { experience } = game.tables;
  const most = experience.at(-1) ?? 0;
  const before = stat(hero, STAT.level);
  hero.stats.set(STAT.experience, Math.min(most, stat(hero, STAT.experience) + Math.round(amount)));
  while (stat(hero, STAT.experience) >= (experience[stat(hero, STAT.level)] ?? Number.POSITIVE_INFINITY)) {
    if (stat(hero, STAT.level) >= experience.length - 1) break;
    raise(hero, STAT.level, 1);
    raise(hero, STAT.statPoints, HERO.pointsALevel);
    raise(hero, STAT.skillPoints, HERO.skillPointsALevel);
    raise(hero, STAT.lifeMax, HERO.lifeALevel);
    raise(hero, STAT.manaMax, HERO.manaALevel);
    raise(hero, STAT.staminaMax, HERO.staminaALevel);
    updateDerivedStats(game, hero);
    refreshAll(hero);
    sendSound(hero, LEVEL_UP_EVENT);
  }
  if (stat(hero, STAT.level) > before) announceLevels(game);
}

export function loseExperience({ tables }: Game, hero: Hero): void {
  const gained = stat(hero, STAT.experience) - (tables.experience[stat(hero, STAT.level) - 1] ?? 0);
  raise(hero, STAT.experience, -Math.floor(gained * HERO.experienceLost));
}

export function spendStatPoints(game: Game, hero: Hero, id: number, count: number): Outcome {
  if (id > STAT.vitality || count > stat(hero, STAT.statPoints)) return "invalid";
  raise(hero, STAT.statPoints, -count);
  raise(hero, id, count);
  for (const { maximum, from, by } of GROWTH) if (from === id) raise(hero, maximum, by * count);
  updateDerivedStats(game, hero);
  return "done";
}

export const mayLearn = (hero: Hero, skill: SkillRow): boolean =>
  canLearn(skill, { ...hero, level: stat(hero, STAT.level), skillPoints: stat(hero, STAT.skillPoints) });

export function spendSkillPoint(game: Game, hero: Hero, id: number): Outcome {
  const skill = game.tables.skills[id];
  if (skill === undefined || !mayLearn(hero, skill)) return "invalid";
  raise(hero, STAT.skillPoints, -1);
  setSkillLevel(game, hero, id, (hero.skills.get(id) ?? 0) + 1);
  return "done";
}

/** Sets a skill's level regardless of its requirements. Ignores an unknown skill and a level below 1. */
export function setSkillLevel(game: Game, hero: Hero, id: number, level: number): void {
  const skill = game.tables.skills[id];
  if (skill === undefined || level < 1) return;
  hero.skills.set(id, level);
  if (skill.passive) updateDerivedStats(game, hero);
}
