/**
 * Client-side prediction of the hero's actions. He starts moving at once, while the same command travels to the
 * server, which moves him along the same path and informs the other players.
 */

import { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import { NOBODY, STAT } from "../../site/engine/packets/server-packets.ts";
import { ACTION_RESULT, LOCAL_ACTION, SKILL_PLAN, UNIT_TYPE } from "../../site/engine/values.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { standingAt, subtileOf } from "../map/pathfinding.ts";
import { approach, atPace, setOut, type Walk } from "../map/walking.ts";
import { HANDS, heroPace, VOICE } from "../rules/house-rules.ts";
import { approachTo, REACH, type ReachKind } from "../rules/reach.ts";
import { HARMFUL, isStrike, manaCost, opensPortal, withWeapon, worksByItself } from "../rules/skill-values.ts";
import type { SkillRow } from "../rules/tables.ts";
import { mayHurt } from "./friend-or-foe.ts";
import { weaponOfPlayer } from "./gear-and-stats.ts";
import { inTown, isDown, runsNow, walk } from "./motion.ts";
import { isSpell, useSkill } from "./skill-effects.ts";
import { announce, type ClientState, type Hand, type Monster, type Named, type Player } from "./state.ts";
import { moverOf } from "./unit-handlers.ts";

const MOST_SENDS = 32;

const stat = (client: ClientState, id: number) => client.stats.get(id) ?? 0;

/** The hero, if he is able to act. */
const able = ({ hero }: ClientState): Player | null => (hero && !isDown(hero) ? hero : null);

/** Runs an action now, or as soon as the hero is no longer busy; a later action replaces a queued one. */
function inTurn(client: ClientState, act: () => void, pressed: Hand | null = null): number {
  client.next = null;
  client.waitingUse = null;
  client.follows = null;
  client.resync = null;
  if (client.tick < client.busyUntil) client.next = { act, pressed, askedAt: client.tick };
  else act();
  return ACTION_RESULT.started;
}

/**
 * How long a move order may follow the last one and still belong to the same held button. A controller's stick gives
 * one every quarter of a second.
 */
const LEAD_TICKS = 8;

/**
 * Notes where the pointer is, seen from the hero. Returns whether it was there at the last order too, as while a button
 * is held and the mouse rests.
 */
function followPointer(client: ClientState, { at }: Player, point: Xy): boolean {
  const { lead, tick } = client;
  const [x, y] = [point.x - at.x, point.y - at.y];
  // The goal is a whole subtile.
  const isSame = tick - lead.at <= LEAD_TICKS && chebyshev(lead, { x, y }) <= 1;
  client.lead = isSame ? { ...lead, at: tick } : { x, y, at: tick };
  return isSame;
}

/** Whether the new path leads away from where the hero is walking or, if he stands, from where he is led. */
function turnsBack({ at, walk }: Player, { corners: [next] }: Walk, ledTo: Xy): boolean {
  const ahead = walk?.corners[0] ?? ledTo;
  return !!next && (ahead.x - at.x) * (next.x - at.x) + (ahead.y - at.y) * (next.y - at.y) < 0;
}

function setOff(
  client: ClientState,
  hero: Player,
  isSetToRun: boolean,
  findWay: () => Walk | null,
  ledTo: Xy | null = null,
): number {
  // A busy hero looks for his way once he is free.
  const isFree = client.tick >= client.busyUntil;
  const way = isFree ? findWay() : null;
  // A hero who can't get any nearer stops. But a pointer that is held still moves its goal along with him, and beside a
  // wall he would turn back at each step: then he goes on as before.
  const goesOnAsBefore = way ? ledTo && turnsBack(hero, way, ledTo) : ledTo || !hero.walk;
  if (isFree && goesOnAsBefore) return ACTION_RESULT.refused;
  client.mayBeElsewhere = true;
  return inTurn(client, () => {
    client.isSetToRun = isSetToRun;
    hero.runs = runsNow(client, hero);
    const next = isFree ? way : findWay();
    walk(client, hero, next && atPace(next, heroPace(hero.runs)));
  });
}

/** Notes an order of a hand, and returns how many ticks after its last one it comes. The left hand also leads the hero. */
function sinceLast({ orderedAt, tick }: ClientState, hand: Hand): number {
  const since = tick - orderedAt[hand];
  orderedAt[hand] = tick;
  return since;
}

/**
 * The page repeats the order of a held button at each tick. A repeat that comes long before the hero is free would
 * still be carried out after the button is released. With both buttons held, it could also reach the server before the
 * other one's spell has begun there, and take its place. A click of the other button keeps its turn. While that click
 * waited for a new skill, the page held the repeats back, so the first one after it is no press either.
 */
function isEarlyRepeat({ tick, busyUntil, next }: ClientState, hand: Hand, since: number): boolean {
  const isOthersTurn = next !== null && next.pressed !== null && next.pressed !== hand;
  if (isOthersTurn) return Math.min(since, tick - next.askedAt) <= 1;
  return since <= 1 && busyUntil - tick > HANDS.goesOn;
}

export function moveTo(client: ClientState, point: Xy, isSetToRun: boolean): number {
  const hero = able(client);
  if (!hero) return ACTION_RESULT.refused;
  const goal = hero.walk?.corners.at(-1);
  const isLed = followPointer(client, hero, point);
  if (isEarlyRepeat(client, "left", sinceLast(client, "left"))) return ACTION_RESULT.refused;
  // A held button repeats its command; the current walk continues.
  if (goal && client.isSetToRun === isSetToRun && chebyshev(subtileOf(goal), point) === 0) return ACTION_RESULT.started;
  const findWay = () => setOut(client.staticData.ground, hero.at, point, heroPace(isSetToRun));
  return setOff(client, hero, isSetToRun, findWay, isLed ? standingAt(point) : null);
}

interface Goal {
  readonly at: Xy;
  readonly reach: ReachKind;
}

export function goalOf(client: ClientState, { type, guid }: Named): Goal | undefined {
  if (type === UNIT_TYPE.object || type === UNIT_TYPE.tile) {
    const place = (type === UNIT_TYPE.object ? client.objects : client.exits).get(guid);
    return place && { at: place.at, reach: type === UNIT_TYPE.tile ? "exit" : "other" };
  }
  const unit = moverOf(client, { type, guid });
  const isPerson = unit?.kind === "monster" && client.staticData.tables.monsters[unit.classId]?.isPerson === true;
  return unit && { at: unit.at, reach: isPerson ? "person" : "other" };
}

/** Ground items aren't units on the client: the hero walks to their position. */
export function moveToUnit(client: ClientState, unit: Named, isSetToRun: boolean): number {
  const goal = goalOf(client, unit);
  const hero = able(client);
  if (!goal) return ACTION_RESULT.unknown;
  if (!hero || isEarlyRepeat(client, "left", sinceLast(client, "left"))) return ACTION_RESULT.refused;
  const started = setOff(client, hero, isSetToRun, () =>
    approach(client.staticData.ground, hero.at, goal.at, approachTo(goal.reach), heroPace(isSetToRun)),
  );
  // A moving target may be a step further on at the server.
  if (started && (unit.type === UNIT_TYPE.player || unit.type === UNIT_TYPE.monster))
    client.follows = { ...unit, at: goal.at };
  return started;
}

export const isIdle = (client: ClientState): boolean => client.hero?.walk == null && client.tick >= client.busyUntil;

function inHand(client: ClientState, left: boolean): SkillRow | undefined {
  const skill = client.staticData.tables.skills[left ? client.selected.left : client.selected.right];
  return skill && client.hero ? withWeapon(skill, weaponOfPlayer(client, client.hero.guid)) : undefined;
}

/** Decides what a click with the selected skill does, on a unit or on the ground. */
export function planOf(client: ClientState, left: boolean, unit: Named | null): number {
  const skill = inHand(client, left);
  if (!skill || !client.hero || !isStrike(skill)) return SKILL_PLAN.now;
  if (!unit) return SKILL_PLAN.walk;
  const target = moverOf(client, unit);
  const isFar = target && chebyshev(subtileOf(target.at), subtileOf(client.hero.at)) > REACH.other;
  return isFar ? SKILL_PLAN.approach : SKILL_PLAN.now;
}

/**
 * Whether the unit fell more than a tick ago. The hero then drops a blow that was waiting for its turn, as he does on
 * the server.
 */
const hasFallen = ({ tick }: ClientState, unit: Player | Monster): boolean =>
  isDown(unit) && tick - unit.clock.since > 1;

function startSkill(client: ClientState, left: boolean, at: Xy, pointed: Player | Monster | null): number {
  const hero = able(client);
  const skill = inHand(client, left);
  const level = client.skills.find((held) => held.skill === skill?.id)?.level ?? 0;
  client.refusalSound = 0;
  // A skill that the hero casts on himself ignores the unit under the pointer.
  const target = skill && HARMFUL.has(skill.does) ? pointed : null;
  if (target && !mayHurt(client, target)) return ACTION_RESULT.refused;
  const hand = left ? "left" : "right";
  const since = sinceLast(client, hand);
  if (isEarlyRepeat(client, hand, since)) return ACTION_RESULT.refused;
  if (!hero || !skill || worksByItself(skill) || level === 0) return ACTION_RESULT.refused;
  if (stat(client, STAT.mana) < manaCost(skill, level)) {
    client.refusalSound = VOICE.needsMana;
    return ACTION_RESULT.refused;
  }
  // No portal opens in a town, and only the server says why. It gets the request once for each press.
  if (opensPortal(skill, client.staticData.tables) && inTown(client, hero.at))
    return since <= 1 ? ACTION_RESULT.refused : ACTION_RESULT.started;
  const isPressed = since > 1 || client.next?.pressed === hand;
  const act = () => {
    if (target && hasFallen(client, target)) return;
    if (client.mayBeElsewhere) client.resync = subtileOf(hero.at);
    client.busyUntil = client.tick + (isStrike(skill) ? HANDS.blow : HANDS.cast);
    // For an action on a unit, the page plays the sound of the hero's weapon, which a spell doesn't swing.
    if (!target) client.lastAction = LOCAL_ACTION.onGround;
    else if (!isSpell(skill)) client.lastAction = LOCAL_ACTION.onUnit;
    hero.walk = null;
    useSkill(client, hero, skill, at, target);
  };
  return inTurn(client, act, isPressed ? hand : null);
}

export const skillAt = (client: ClientState, left: boolean, point: Xy): number =>
  startSkill(client, left, standingAt(point), null);

export function skillOnUnit(client: ClientState, left: boolean, named: Named): number {
  const unit = moverOf(client, named);
  if (!unit) return ACTION_RESULT.unknown;
  // This game has no skill that needs a dead monster.
  return isDown(unit) ? ACTION_RESULT.refused : startSkill(client, left, unit.at, unit);
}

/** The hero stands still for whatever he uses. */
export function startUse(client: ClientState): number {
  const hero = able(client);
  if (!hero) return ACTION_RESULT.refused;
  return inTurn(client, () => {
    if (client.mayBeElsewhere) client.resync = subtileOf(hero.at);
    walk(client, hero, null);
  });
}

const ask = (client: ClientState, op: number, guid: number) =>
  announce(client.news.sends, { op, type: UNIT_TYPE.player, guid }, MOST_SENDS);

const inReach = ({ hero }: ClientState, { at }: Player) =>
  hero !== null && chebyshev(subtileOf(hero.at), subtileOf(at)) <= REACH.other;

/** Whether a click on another player would act at once: a blow waits until the hero stands before an enemy. */
const isReady = (client: ClientState, target: Player): boolean =>
  mayHurt(client, target)
    ? planOf(client, true, { type: UNIT_TYPE.player, guid: target.guid }) !== SKILL_PLAN.approach
    : inReach(client, target);

/** Attacks an enemy, asks anybody else for a trade, and loots a corpse. */
function actOnPlayer(client: ClientState, target: Player): number {
  const attacks = mayHurt(client, target);
  const result = attacks ? startSkill(client, true, target.at, target) : startUse(client);
  const { leftSkillOnUnit, interact } = CLIENT_PACKETS;
  if (result === ACTION_RESULT.started) ask(client, (attacks ? leftSkillOnUnit : interact).opcode, target.guid);
  return result;
}

/** A click on another player or a corpse, whom the hero walks up to first. */
export function clickPlayer(client: ClientState, guid: number, runs: boolean): number {
  const target = client.players.get(guid);
  if (!target || target === client.hero) return ACTION_RESULT.unknown;
  if (!able(client)) return ACTION_RESULT.refused;
  if (isReady(client, target)) return actOnPlayer(client, target);
  const started = moveToUnit(client, { type: UNIT_TYPE.player, guid }, runs);
  if (started !== ACTION_RESULT.started) return started;
  ask(client, (runs ? CLIENT_PACKETS.runToUnit : CLIENT_PACKETS.walkToUnit).opcode, guid);
  client.waitingUse = guid;
  return ACTION_RESULT.started;
}

/** Runs actions that were waiting for the hero to be free or to arrive. */
export function carryOn(client: ClientState): void {
  if (client.next && client.tick >= client.busyUntil) {
    const { next } = client;
    client.next = null;
    if (able(client)) next.act();
  }
  const target = client.players.get(client.waitingUse ?? NOBODY);
  const attacks = target !== undefined && mayHurt(client, target);
  if (target && !isIdle(client) && (attacks || !inReach(client, target))) return;
  client.waitingUse = null;
  if (target && isReady(client, target)) actOnPlayer(client, target);
  // An enemy who has walked on meanwhile is followed.
  else if (target && attacks) clickPlayer(client, target.guid, client.isSetToRun);
}

const UNIT_ORDERS: ReadonlyMap<number, typeof CLIENT_PACKETS.interact> = new Map(
  [CLIENT_PACKETS.walkToUnit, CLIENT_PACKETS.runToUnit, CLIENT_PACKETS.interact, CLIENT_PACKETS.leftSkillOnUnit].map(
    (order) => [order.opcode, order],
  ),
);

/** Takes the packets that the client has queued for its hero, besides the player's own commands. */
export function takeSends(client: ClientState): readonly Uint8Array[] {
  const sends = client.news.sends.splice(0).flatMap(({ op, ...unit }) => UNIT_ORDERS.get(op)?.compose(unit) ?? []);
  const resync = takeResync(client);
  return resync ? [...sends, CLIENT_PACKETS.resync.compose(resync)] : sends;
}

/** Takes the hero's position, when the server may have him elsewhere. */
export function takeResync(client: ClientState): Xy | null {
  const { resync } = client;
  if (resync) Object.assign(client, { resync: null, mayBeElsewhere: false });
  return resync;
}

/** Ends the hero's walk to a unit, and tells the server where he stopped. */
export function arrive(client: ClientState): void {
  const { follows, hero } = client;
  if (!follows || !hero) return;
  const goal = goalOf(client, follows);
  const hasMoved = goal !== undefined && chebyshev(goal.at, follows.at) > 0;
  // The unit has come towards the hero, who would run past it.
  if (hasMoved && chebyshev(subtileOf(goal.at), subtileOf(hero.at)) <= REACH[goal.reach]) hero.walk = null;
  if (!isIdle(client)) return;
  client.follows = null;
  client.resync = subtileOf(hero.at);
}
