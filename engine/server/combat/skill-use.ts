/** Handlers for using skills, and the flight of their missiles. */

import { POINT_TARGET, packPoint, SERVER_PACKETS, STAT } from "../../../site/engine/packets/server-packets.ts";
import { MONSTER_MODE } from "../../../site/engine/values.ts";
import type { Xy } from "../../../site/lib/scene.ts";
import { standingAt } from "../../map/pathfinding.ts";
import { face } from "../../map/walking.ts";
import { HANDS, HIT_CLASS } from "../../rules/house-rules.ts";
import { MISSILE_WIDTH, missileStep } from "../../rules/missiles.ts";
import {
  HARMFUL,
  isStrike,
  isThrow,
  manaCost,
  opensPortal,
  skillDamage,
  stateTicks,
  withWeapon,
  worksByItself,
} from "../../rules/skill-values.ts";
import type { SkillRow } from "../../rules/tables.ts";
import {
  derivedStat,
  distance,
  type Game,
  type Hero,
  later,
  type Missile,
  type Monster,
  stat,
  subtile,
} from "../game.ts";
import { skillLevel } from "../hero-skills.ts";
import { isAlive, refresh } from "../heroes.ts";
import { rowOf, usePiece, weaponInHand } from "../items/inventory.ts";
import { readScroll, refusePortal } from "../items/scrolls.ts";
import { inReach, inTurn, seenUnit, stop } from "../movement.ts";
import type { Outcome, PacketHandlers } from "../packet-handlers.ts";
import { inTown } from "../populate.ts";
import { isHostile } from "../social/relations.ts";
import { unitIdFields } from "../unit-descriptions.ts";
import { sendToWatchers } from "../visibility.ts";
import { heroStrikes, hurtHero, hurtMonster, isAliveMonster, isEnemy } from "./combat.ts";
import { holdState } from "./states.ts";

type Target = Hero | Monster;

interface Use {
  readonly skill: SkillRow;
  readonly level: number;
  readonly at: Xy;
  readonly target: Target | null;
}

/** Any monster, and outside towns hostile heroes and their hirelings. */
function isFoe(hero: Hero, target: Target): boolean {
  const player = target.kind === "hero" ? target : target.owner;
  if (player) return isHostile(hero, player) && !inTown(hero) && !inTown(target);
  return target.kind === "monster" && isEnemy(target);
}

const isUp = (target: Target) => (target.kind === "hero" ? isAlive(target) : isAliveMonster(target));
const mayHurt = (hero: Hero, target: Target) => isUp(target) && isFoe(hero, target);

const lies = (target: Target) => (target.kind === "hero" ? !isAlive(target) : target.mode === MONSTER_MODE.DD);

/** Whether the hero's client has heard by now that the target has fallen. */
const knowsOfFall = (game: Game, { client }: Hero, target: Target): boolean =>
  target.kind === "hero" ? !isAlive(target) : game.tick - target.fellAt > (client?.roundTrip ?? 0);

function useSkill(game: Game, hero: Hero, left: boolean, at: Xy, pointed: Target | null): Outcome {
  const chosen = game.tables.skills[left ? hero.selected.left : hero.selected.right];
  if (chosen === undefined || worksByItself(chosen)) return "invalid";
  const weapon = weaponInHand(game, hero);
  const skill = withWeapon(chosen, weapon && rowOf(game, weapon));
  // A skill that the hero casts on himself ignores the unit under the pointer.
  const target = HARMFUL.has(skill.does) ? pointed : null;
  if (target !== null && (!isFoe(hero, target) || lies(target))) return "obvious";
  const level = skillLevel(hero, skill.id);
  if (level === 0 || stat(hero, STAT.mana) < manaCost(skill, level)) return "obvious";
  if (opensPortal(skill, game.tables) && inTown(hero)) return refusePortal(hero);
  const orderedAt = game.tick;
  inTurn(game, hero, () => {
    // A client that had known of it before would have sent no order.
    const isPointless = target !== null && game.tick > orderedAt && knowsOfFall(game, hero, target);
    if (!isPointless) begin(game, hero, { skill, level, at, target });
  });
  return "done";
}

/** Starts a skill. The client predicts it, so it runs even if it has become pointless without the client's knowledge. */
function begin(game: Game, hero: Hero, use: Use): void {
  const { skill, level, at, target } = use;
  refresh(hero, STAT.mana, -manaCost(skill, level));
  stop(hero);
  face(hero, target?.at ?? at);
  hero.busyUntil = game.tick + (isStrike(skill) ? HANDS.blow : HANDS.cast);
  sendToWatchers(
    hero,
    SERVER_PACKETS.useSkill.compose({
      ...unitIdFields(hero),
      skill: skill.id,
      level,
      targetType: target ? unitIdFields(target).type : POINT_TARGET,
      target: target ? target.guid : packPoint(Math.floor(at.x), Math.floor(at.y)),
    }),
    hero.client,
  );
  later(game, HANDS.effect, () => {
    if (isAlive(hero)) DOES[skill.does]?.(game, hero, use);
  });
}

/** Returns the damage of one shot; null when the weapon that was to be thrown has left the hand. */
function shoot(game: Game, hero: Hero, { skill, level }: Use): readonly [number, number] | null {
  if (!isThrow(skill)) {
    const own = skillDamage(skill, level, hero.skills);
    return own[1] > 0 ? own : [derivedStat(hero, STAT.damageMin), derivedStat(hero, STAT.damageMax)];
  }
  const weapon = weaponInHand(game, hero);
  if (!weapon || !isThrow(withWeapon(skill, rowOf(game, weapon)))) return null;
  const damage = [derivedStat(hero, STAT.throwDamageMin), derivedStat(hero, STAT.throwDamageMax)] as const;
  usePiece(game, hero, weapon);
  return damage;
}

/** The effect of each kind of skill. */
const DOES: Readonly<Record<string, (game: Game, hero: Hero, use: Use) => void>> = {
  strike(game, hero, { skill, level, target }) {
    if (target === null || !inReach(hero, target) || !mayHurt(hero, target)) return;
    const added = skillDamage(skill, level, hero.skills);
    if (target.kind === "monster") heroStrikes(game, hero, target, added, HIT_CLASS.blade);
    else {
      const damage = game.random.between(derivedStat(hero, STAT.damageMin), derivedStat(hero, STAT.damageMax));
      hurtHero(game, target, damage + game.random.between(...added), hero, HIT_CLASS.blade);
    }
  },

  missile(game, hero, use) {
    const { skill, at, target } = use;
    const row = game.tables.missiles.find(({ name }) => name === skill.with);
    const goal = target?.at ?? at;
    const step = row && missileStep(row, hero.at, goal);
    const damage = step && shoot(game, hero, use);
    if (!damage) return;
    game.missiles.add({
      owner: hero,
      at: hero.at,
      step,
      ticksLeft: row.range,
      damage,
      hitClass: skill.with === "arrow" ? HIT_CLASS.missile : HIT_CLASS.spell,
    });
  },

  state: (game, hero, { skill, level }) => holdState(game, hero, skill.with, stateTicks(level)),

  "": (game, hero, { skill }) => readScroll(game, hero, skill.id),
};

/** Missiles fly straight until they meet a wall, someone whom they may hurt, or the end of their range. */
export function flyMissiles(game: Game): void {
  for (const missile of game.missiles) {
    missile.at = { x: missile.at.x + missile.step.x, y: missile.at.y + missile.step.y };
    missile.ticksLeft--;
    const struck = inTheWay(missile);
    if (struck?.kind === "monster") {
      hurtMonster(game, struck, game.random.between(...missile.damage), missile.owner, missile.hitClass);
    } else if (struck) hurtHero(game, struck, game.random.between(...missile.damage), missile.owner, missile.hitClass);
    const { x, y } = subtile(missile);
    if (struck || missile.ticksLeft <= 0 || game.ground.isBlocked(x, y)) game.missiles.delete(missile);
  }
}

function inTheWay(missile: Missile): Target | undefined {
  const rooms = missile.owner.client?.rooms ?? [];
  for (const room of rooms) {
    for (const unit of room.units) {
      if (unit.kind !== "monster" && unit.kind !== "hero") continue;
      if (distance(unit, missile) <= MISSILE_WIDTH && mayHurt(missile.owner, unit)) return unit;
    }
  }
  return undefined;
}

/** Packets may come closer together than they were sent. */
const JITTER = 2;

type Handler<T> = (game: Game, hero: Hero, packet: T) => Outcome;

/** If the hero is busy, the skill waits, and stays his next action whatever the other button repeats. */
const clicked =
  <T>(left: boolean, use: (left: boolean) => Handler<T>): Handler<T> =>
  (game, hero, packet) => {
    const outcome = use(left)(game, hero, packet);
    if (outcome === "done") hero.clicked = { order: hero.next, left };
    return outcome;
  };

/** A held button repeats its order all the time. One that comes early belongs to the skill that the hero is still at. */
const held =
  <T>(left: boolean, use: (left: boolean) => Handler<T>): Handler<T> =>
  (game, hero, packet) => {
    const isClicksTurn = hero.next !== null && hero.next === hero.clicked.order;
    if (isClicksTurn && left !== hero.clicked.left) return "done";
    if (hero.busyUntil - game.tick <= HANDS.goesOn + JITTER) return use(left)(game, hero, packet);
    // On the client, it has taken the place of a walk that was sent before it.
    if (!isClicksTurn) hero.next = null;
    return "done";
  };

const atPoint = (left: boolean) => (game: Game, hero: Hero, point: Xy) =>
  useSkill(game, hero, left, standingAt(point), null);

const onUnit = (left: boolean) => (game: Game, hero: Hero, named: { type: number; guid: number }) => {
  const unit = seenUnit(game, hero, named);
  if (unit?.kind !== "monster" && unit?.kind !== "hero") return "invalid";
  return useSkill(game, hero, left, unit.at, unit);
};

export const SKILL_USE_HANDLERS = {
  leftSkillAt: clicked(true, atPoint),
  leftSkillHeldAt: held(true, atPoint),
  rightSkillAt: clicked(false, atPoint),
  rightSkillHeldAt: held(false, atPoint),
  leftSkillOnUnit: clicked(true, onUnit),
  leftSkillHeldOnUnit: held(true, onUnit),
  rightSkillOnUnit: clicked(false, onUnit),
  rightSkillHeldOnUnit: held(false, onUnit),
} satisfies PacketHandlers;
