/**
 * What the hero does at the player's word. He moves at once here, while the same order travels to the
 * server, which lets him go the same way and tells everybody else.
 */

import { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { UNIT_TYPE } from "../../site/engine/values.ts";
import { type Point, standingAt, subtileOf } from "../map/paths.ts";
import { approach, setOut, type Walk } from "../map/walking.ts";
import { HANDS, heroPace } from "../rules/house-rules.ts";
import { approachTo, REACH, type ReachKind } from "../rules/reach.ts";
import { HARMFUL, isStrike, manaCost, withWeapon } from "../rules/skills.ts";
import type { SkillRow } from "../rules/tables.ts";
import { weaponOfPlayer } from "./inventory.ts";
import { isDown, walk } from "./motion.ts";
import { mayHurt } from "./relations.ts";
import { useSkill } from "./skills.ts";
import { announce, LOCAL_ACTION, type Monster, type Player, type RealmClient } from "./state.ts";
import { moverOf } from "./unit-handlers.ts";

export const ANSWER = Object.freeze({ started: 1, refused: 0, unknown: -1 });
export const PLAN = Object.freeze({ walkFirst: 0, now: 1, walkThere: 2 });
const MOST_SENDS = 32;

interface Named {
  readonly type: number;
  readonly guid: number;
}

const stat = (client: RealmClient, id: number) => client.stats.get(id) ?? 0;
const apart = (a: Point, b: Point) => Math.max(Math.abs(a.x - b.x), Math.abs(a.y - b.y));

/** The hero while he can do anything at all. */
const able = ({ hero }: RealmClient): Player | null => (hero && !isDown(hero) ? hero : null);

/** Does it now, or as soon as the hero's hands are free; a later order takes the place of a waiting one. */
function inTurn(client: RealmClient, order: () => void): number {
  client.next = null;
  client.waitingUse = null;
  client.followsSomebody = false;
  client.resync = null;
  if (client.tick < client.busyUntil) client.next = order;
  else order();
  return ANSWER.started;
}

function setOff(client: RealmClient, hero: Player, runs: boolean, way: (pace: number) => Walk | null): number {
  const pace = heroPace(runs, stat(client, STAT.stamina));
  // Whoever is as near as he can get has nowhere to go.
  if (client.tick >= client.busyUntil && way(pace) === null) return ANSWER.refused;
  return inTurn(client, () => {
    hero.runs = runs;
    walk(client, hero, way(pace));
  });
}

export function moveTo(client: RealmClient, point: Point, runs: boolean): number {
  const hero = able(client);
  if (!hero) return ANSWER.refused;
  const goal = hero.walk?.corners.at(-1);
  // A held button repeats its order; the walk under way goes on.
  if (goal && hero.runs === runs && apart(subtileOf(goal), point) === 0) return ANSWER.started;
  return setOff(client, hero, runs, (pace) => setOut(client.knows.ground, hero.at, point, pace));
}

interface Goal {
  readonly at: Point;
  readonly reach: ReachKind;
}

function goalOf(client: RealmClient, { type, guid }: Named): Goal | undefined {
  if (type === UNIT_TYPE.object || type === UNIT_TYPE.tile) {
    const place = (type === UNIT_TYPE.object ? client.objects : client.exits).get(guid);
    return place && { at: place.at, reach: type === UNIT_TYPE.tile ? "exit" : "other" };
  }
  const unit = moverOf(client, { type, guid });
  const isPerson = unit?.kind === "monster" && client.knows.tables.monsters[unit.classId]?.isPerson === true;
  return unit && { at: unit.at, reach: isPerson ? "person" : "other" };
}

/** Things on the ground are no units here: one walks to where they lie. */
export function moveToUnit(client: RealmClient, unit: Named, runs: boolean): number {
  const goal = goalOf(client, unit);
  const hero = able(client);
  if (!goal) return ANSWER.unknown;
  if (!hero) return ANSWER.refused;
  const started = setOff(client, hero, runs, (pace) =>
    approach(client.knows.ground, hero.at, goal.at, approachTo(goal.reach), pace),
  );
  // The server may see somebody who moves a step further on.
  if (started) client.followsSomebody = unit.type === UNIT_TYPE.player || unit.type === UNIT_TYPE.monster;
  return started;
}

export const isIdle = (client: RealmClient): boolean => client.hero?.walk == null && client.tick >= client.busyUntil;

function inHand(client: RealmClient, left: boolean): SkillRow | undefined {
  const skill = client.knows.tables.skills[left ? client.selected.left : client.selected.right];
  return skill && client.hero ? withWeapon(skill, weaponOfPlayer(client, client.hero.guid)) : undefined;
}

/** What a click with the hand's skill comes to: on a unit, or on the ground without one. */
export function planOf(client: RealmClient, left: boolean, unit: Named | null): number {
  const skill = inHand(client, left);
  if (!skill || !client.hero || !isStrike(skill)) return PLAN.now;
  if (!unit) return PLAN.walkThere;
  const target = moverOf(client, unit);
  return target && apart(subtileOf(target.at), subtileOf(client.hero.at)) > REACH.other ? PLAN.walkFirst : PLAN.now;
}

function startSkill(client: RealmClient, left: boolean, at: Point, pointed: Player | Monster | null): number {
  const hero = able(client);
  const skill = inHand(client, left);
  const level = client.skills.find((held) => held.skill === skill?.id)?.level ?? 0;
  if (!hero || !skill || skill.passive || level === 0) return ANSWER.refused;
  // Whoever stands under the pointer has nothing to do with a skill that serves the hero himself.
  const target = HARMFUL.has(skill.does) ? pointed : null;
  if (stat(client, STAT.mana) < manaCost(skill, level)) return ANSWER.refused;
  if (target && !mayHurt(client, target)) return ANSWER.refused;
  return inTurn(client, () => {
    client.busyUntil = client.tick + (isStrike(skill) ? HANDS.blow : HANDS.cast);
    client.lastAction = target ? LOCAL_ACTION.onAUnit : LOCAL_ACTION.onTheGround;
    hero.walk = null;
    useSkill(client, hero, skill, at, target);
  });
}

export const skillAt = (client: RealmClient, left: boolean, point: Point): number =>
  startSkill(client, left, standingAt(point), null);

export function skillOnUnit(client: RealmClient, left: boolean, named: Named): number {
  const unit = moverOf(client, named);
  return unit ? startSkill(client, left, unit.at, unit) : ANSWER.unknown;
}

const ask = (client: RealmClient, op: number, guid: number) =>
  announce(client.news.sends, { op, type: UNIT_TYPE.player, guid }, MOST_SENDS);

const inReach = ({ hero }: RealmClient, { at }: Player) =>
  hero !== null && apart(subtileOf(hero.at), subtileOf(at)) <= REACH.other;

/** A click on another player or on a corpse: the use goes out once the hero is there. */
export function clickPlayer(client: RealmClient, guid: number, runs: boolean): number {
  const target = client.players.get(guid);
  if (!target || target === client.hero) return ANSWER.unknown;
  if (!able(client)) return ANSWER.refused;
  if (inReach(client, target)) {
    ask(client, CLIENT_PACKETS.interact.opcode, guid);
    return ANSWER.started;
  }
  const started = moveToUnit(client, { type: UNIT_TYPE.player, guid }, runs);
  if (started !== ANSWER.started) return started;
  ask(client, (runs ? CLIENT_PACKETS.runToUnit : CLIENT_PACKETS.walkToUnit).opcode, guid);
  client.waitingUse = guid;
  return ANSWER.started;
}

/** What has waited for the hero's hands or for his arrival. */
export function carryOn(client: RealmClient): void {
  if (client.next && client.tick >= client.busyUntil) {
    const { next } = client;
    client.next = null;
    if (able(client)) next();
  }
  if (client.waitingUse === null) return;
  const target = client.players.get(client.waitingUse);
  if (target && inReach(client, target)) ask(client, CLIENT_PACKETS.interact.opcode, client.waitingUse);
  else if (target && !isIdle(client)) return;
  client.waitingUse = null;
}

const UNIT_ORDERS: ReadonlyMap<number, typeof CLIENT_PACKETS.interact> = new Map(
  [CLIENT_PACKETS.walkToUnit, CLIENT_PACKETS.runToUnit, CLIENT_PACKETS.interact].map((order) => [order.opcode, order]),
);

/** What the client wants to be sent for its hero, beside the player's own orders. */
export function takeSends(client: RealmClient): readonly Uint8Array[] {
  const sends = client.news.sends.splice(0).flatMap(({ op, ...unit }) => UNIT_ORDERS.get(op)?.compose(unit) ?? []);
  const { resync } = client;
  client.resync = null;
  return resync ? [...sends, CLIENT_PACKETS.resync.compose(resync)] : sends;
}

/** Tells the server where a way that led to somebody has ended here. */
export function arrive(client: RealmClient): void {
  if (!client.followsSomebody || !client.hero || !isIdle(client)) return;
  client.followsSomebody = false;
  client.resync = subtileOf(client.hero.at);
}
