/** Combat: hit chance, damage and kills, for heroes, monsters and hirelings. */

import { AS_IT_IS, SERVER_PACKETS, STAT } from "../../../site/engine/packets/server-packets.ts";
import { BODY_LOC, MONSTER_MODE, PLAYER_MODE } from "../../../site/engine/values.ts";
import { clamp } from "../../../site/lib/numbers.ts";
import { isWorn } from "../../rules/derived-stats.ts";
import { hirelingStats } from "../../rules/hireling-values.ts";
import { HIT, HIT_CLASS, MONSTER, VOICE } from "../../rules/house-rules.ts";
import { derivedStat, type Game, type Hero, type Item, later, type Monster, stat } from "../game.ts";
import { gainExperience, isAlive, refresh, updateDerivedStats } from "../heroes.ts";
import { hirelingDied, hirelingHurt, hirelingLearns } from "../hirelings.ts";
import { rowOf, sendItem, weaponInHand } from "../items/inventory.ts";
import { monsterLoot } from "../items/loot.ts";
import { replace } from "../populate.ts";
import { countSlain } from "../quests.ts";
import { lifeByte, modePacket, movePacket, unitIdFields } from "../unit-descriptions.ts";
import { remove, sendSound, sendToWatchers } from "../visibility.ts";
import { fall } from "./hero-death.ts";

export const isAliveMonster = ({ life }: Monster): boolean => life > 0;
export const isEnemy = (monster: Monster): boolean => monster.row.killable && monster.owner === null;

/** Rolls attack rating against defence; a hit or a miss is never certain. */
const hits = (game: Game, rating: number, defence: number) =>
  game.random.chance(clamp(rating / Math.max(1, rating + defence), HIT.least, HIT.most));

/** A hireling's is the one that his hero reads. */
function defenceOf({ owner, row }: Monster): number {
  const hireling = owner?.hireling;
  return hireling ? hirelingStats(hireling.seed, hireling.level).defence : row.level * 10;
}

/** A hero attacks a monster; a skill adds its own damage to the weapon's. */
export function heroStrikes(
  game: Game,
  hero: Hero,
  monster: Monster,
  added: readonly [number, number],
  hitClass: number,
): void {
  if (!hits(game, derivedStat(hero, STAT.attackRating), defenceOf(monster))) {
    block(game, monster);
    return;
  }
  const weapon = game.random.between(derivedStat(hero, STAT.damageMin), derivedStat(hero, STAT.damageMax));
  wearOut(game, hero, weaponInHand(game, hero));
  hurtMonster(game, monster, weapon + game.random.between(...added), hero, hitClass);
}

const show = (unit: Hero | Monster, mode: number) => sendToWatchers(unit, modePacket(unit, { mode }));

/** Whether its blow is on the way. Nothing holds that up, so it is seen to strike. */
const strikes = ({ tick }: Game, { busyUntil }: Monster): boolean =>
  busyUntil - tick > MONSTER.blowTicks - MONSTER.hitTicks;

/** A standing monster shows a missed blow as a block. */
function block(game: Game, monster: Monster): void {
  if (isAliveMonster(monster) && !monster.walk && !strikes(game, monster)) show(monster, MONSTER_MODE.BL);
}

const ARMS: readonly number[] = [BODY_LOC.rightArm, BODY_LOC.leftArm];

export function monsterStrikes(game: Game, monster: Monster, target: Hero | Monster): void {
  const damage = game.random.between(...monster.damage);
  const rating = 20 + monster.row.level * 15;
  if (target.kind === "monster") {
    if (hits(game, rating, defenceOf(target))) hurtMonster(game, target, damage, monster.owner, HIT_CLASS.blade);
    return;
  }
  const armour = [...target.items.values()].filter((item) => isWorn(item.bits) && rowOf(game, item).table === "armor");
  if (hits(game, rating, derivedStat(target, STAT.defence))) {
    wearOut(game, target, game.random.pick(armour));
    hurtHero(game, target, damage, monster.row.classId, HIT_CLASS.blade);
  } else if (armour.some(({ bits }) => ARMS.includes(bits.bodyLoc))) show(target, PLAYER_MODE.BL);
}

export function hurtMonster(game: Game, monster: Monster, damage: number, by: Hero | null, hitClass: number): void {
  if (!isAliveMonster(monster)) return;
  monster.life = Math.max(0, monster.life - damage);
  const dies = monster.life === 0;
  const mayFlinch = !dies && monster.owner === null && !strikes(game, monster);
  const flinches = mayFlinch && game.random.chance(MONSTER.flinchChance);
  if (dies || flinches) monster.walk = null;
  if (flinches) monster.busyUntil = Math.max(monster.busyUntil, game.tick + MONSTER.hitTicks);
  const mode = dies ? MONSTER_MODE.DT : flinches ? MONSTER_MODE.GH : AS_IT_IS;
  if (flinches) sendToWatchers(monster, movePacket(monster));
  sendToWatchers(
    monster,
    SERVER_PACKETS.hitUnit.compose({ ...unitIdFields(monster), hitClass, life: lifeByte(monster), mode }),
  );
  if (monster.owner) hirelingHurt(monster);
  else if (by && monster.target === null) monster.target = by;
  if (dies) die(game, monster, by);
}

function die(game: Game, monster: Monster, by: Hero | null): void {
  monster.mode = MONSTER_MODE.DT;
  monster.fellAt = game.tick;
  monster.target = null;
  later(game, MONSTER.blowTicks, () => {
    monster.mode = MONSTER_MODE.DD;
    show(monster, monster.mode);
  });
  later(game, MONSTER.corpseTicks, () => remove(game, monster));
  if (monster.owner) {
    hirelingDied(monster);
    return;
  }
  replace(game, monster);
  monsterLoot(game, monster);
  countSlain(game, monster);
  if (by) shareExperience(game, monster, by);
}

/** Splits a kill's experience among the party members in the same level. */
function shareExperience(game: Game, monster: Monster, by: Hero): void {
  const { party } = by.social;
  const company = [...game.heroes].filter(
    (hero) => hero === by || (party !== null && hero.social.party === party && hero.room?.level === by.room?.level),
  );
  const worth = monster.row.experience * (monster.typeFlags === 0 ? 1 : MONSTER.champion.experience);
  for (const hero of company) {
    if (!isAlive(hero)) continue;
    const share = Math.ceil((worth * (1 + game.difficulty)) / company.length);
    gainExperience(game, hero, share);
    hirelingLearns(hero, share);
  }
}

/** `killer` identifies the attacker for the death message. */
export function hurtHero(game: Game, hero: Hero, damage: number, killer: number | Hero, hitClass: number): void {
  if (!isAlive(hero)) return;
  refresh(hero, STAT.life, -damage * 256);
  const lifeMax = Math.max(1, derivedStat(hero, STAT.lifeMax));
  const life = Math.min(128, Math.ceil((128 * stat(hero, STAT.life)) / lifeMax));
  const isIdle = isAlive(hero) && hero.walk === null && hero.busyUntil <= game.tick;
  const flinches = isIdle && damage * 256 >= lifeMax * HIT.flinchShare;
  const mode = flinches ? PLAYER_MODE.GH : AS_IT_IS;
  sendToWatchers(hero, SERVER_PACKETS.hitUnit.compose({ ...unitIdFields(hero), hitClass, life, mode }));
  if (!isAlive(hero)) fall(game, hero, killer);
  // He is heard as he flinches.
  else if (!flinches) sendSound(hero, VOICE.hurt);
}

function wearOut(game: Game, hero: Hero, item: Item | undefined): void {
  if (!item || item.bits.durability === 0 || !game.random.chance(HIT.wearChance)) return;
  // An item keeps its last point of durability, so it never breaks.
  if (item.bits.durability === 1) return;
  item.bits = { ...item.bits, durability: item.bits.durability - 1 };
  sendItem(game, hero, item);
  updateDerivedStats(game, hero);
}
