/**
 * A bot that plays the first quest as a person would: it moves by clicks, fights what comes near, drinks potions when
 * weak, picks up loot and buys potions.
 */

import { NPC_REQUEST } from "../../site/engine/packets/client-packets.ts";
import { NOBODY, STAT } from "../../site/engine/packets/server-packets.ts";
import { isTownLevel } from "../../site/engine/towns.ts";
import { ACTION_RESULT, ITEM_MODE, ITEM_PAGE, OBJECT_MODE, PLAYER_MODE, SKILL_PLAN } from "../../site/engine/values.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { isIdle, moveTo, moveToUnit, planOf, skillOnUnit } from "../client/actions.ts";
import { isClear, subtileOf } from "../map/pathfinding.ts";
import { QUEST } from "../rules/house-rules.ts";
import { isAliveMonster, isEnemy } from "../server/combat/combat.ts";
import { derivedStat, distance, type MapObject, type Monster, stat, type Unit } from "../server/game.ts";
import { isAlive } from "../server/heroes.ts";
import { beltItem, freeBeltSlot, whyNotWorn, wornItem } from "../server/items/inventory.ts";
import { inReach } from "../server/movement.ts";
import { questStage } from "../server/quest-record.ts";
import type { GameServer } from "../server/server.ts";
import { unitIdFields } from "../server/unit-descriptions.ts";
import type { BothSides } from "./both-sides.ts";
import { inSight } from "./fuzz-packets.ts";
import { routeBetween } from "./routes.ts";
import { ATTACK, CRYPT, FIELD } from "./sample-ids.ts";

/** A click reaches no further than the screen. */
const CLICK = 20;
/** The bot's reaction time, in ticks. */
const REACTION = 6;
const SEES = 16;

interface Bot {
  readonly server: GameServer;
  readonly player: BothSides;
}

/** One behaviour of the bot; returns false when it has nothing to do. */
type Habit = (bot: Bot) => boolean;

const carried = ({ player }: Bot, code: string) =>
  [...player.hero.items.values()].find(({ bits }) => bits.code === code && bits.page !== ITEM_PAGE.stash);

function click({ player }: Bot, point: Xy): void {
  const goal = subtileOf(point);
  if (moveTo(player.client, goal, true) === ACTION_RESULT.started) player.send("runTo", goal);
}

/** Walks toward a point in this level or in one that can be reached on foot. */
function head(bot: Bot, goal: Xy): boolean {
  if (!isIdle(bot.player.client)) return true;
  const next = routeBetween(bot.server.game.ground, bot.player.hero.at, goal, CLICK).at(-1);
  if (next) click(bot, next);
  return next !== undefined;
}

/** Uses a unit, walking to it first if it is far away. */
function use(bot: Bot, unit: Unit): boolean {
  const { player } = bot;
  if (!inReach(player.hero, unit)) return head(bot, unit.at);
  player.send("interact", unitIdFields(unit));
  return true;
}

function find<Kind extends Unit["kind"]>(
  { server }: Bot,
  kind: Kind,
  wanted: (unit: Extract<Unit, { kind: Kind }>) => boolean,
) {
  for (const unit of server.game.units.values()) {
    if (unit.kind === kind && wanted(unit as Extract<Unit, { kind: Kind }>))
      return unit as Extract<Unit, { kind: Kind }>;
  }
  return undefined;
}

/** Toward a unit that may be behind the stair to the crypt. */
function seek(bot: Bot, unit: Unit | undefined): boolean {
  const here = bot.player.hero.room?.level ?? 0;
  const there = unit?.room?.level;
  if (!unit || there === undefined) return false;
  if ((here === CRYPT) === (there === CRYPT)) return use(bot, unit);
  const stair = find(bot, "exit", ({ level }) => level === (here === CRYPT ? CRYPT : FIELD));
  return stair !== undefined && use(bot, stair);
}

const rise: Habit = ({ player }) => {
  if (isAlive(player.hero)) return false;
  if (player.hero.mode === PLAYER_MODE.DD) player.send("respawn", {});
  return true;
};

const drink: Habit = ({ player }) => {
  const { hero } = player;
  const isWeak = (now: number, share: number) => stat(hero, now) < derivedStat(hero, now + 1) * share;
  const helps = (code: string) =>
    (isWeak(STAT.life, 0.4) && /^(hp|rv)/.test(code)) || (isWeak(STAT.mana, 0.2) && code.startsWith("mp"));
  for (let slot = 0; slot < 4; slot++) {
    const item = beltItem(hero, slot);
    if (item && helps(item.bits.code)) return player.send("useBeltItem", { item: item.guid, onHireling: 0 }) === 1;
  }
  return false;
};

const learn: Habit = ({ server, player }) => {
  const { hero } = player;
  const points = stat(hero, STAT.statPoints);
  const choice = [STAT.strength, STAT.vitality, STAT.dexterity][points % 3] as number;
  if (points > 0) return player.send("addStat", { stat: choice, countLessOne: 0 }) === 1;
  if (stat(hero, STAT.skillPoints) === 0) return false;
  const own = server.game.tables.skills.filter((skill) => skill.playerClass === hero.playerClass && skill.damage > 0);
  const skill = own.find(({ id }) => player.send("addSkill", { skill: id }) === 1);
  if (skill) player.send("selectSkill", { skill: skill.id, owner: NOBODY });
  return skill !== undefined;
};

const fight: Habit = (bot) => {
  const { server, player } = bot;
  const { hero, client } = player;
  if (isTownLevel(hero.room?.level ?? 0)) return false;
  const isFoe = (unit: Unit): unit is Monster =>
    unit.kind === "monster" && isEnemy(unit) && isAliveMonster(unit) && distance(hero, unit) < SEES;
  const sees = (foe: Monster) => isClear(server.game.ground, hero.at, foe.at);
  const [foe] = inSight(hero)
    .filter(isFoe)
    .filter(sees)
    .sort((a, b) => distance(hero, a) - distance(hero, b));
  if (!foe) return false;
  const unit = unitIdFields(foe);
  for (const left of [false, true]) {
    if (planOf(client, left, unit) === SKILL_PLAN.approach) continue;
    if (!left && hero.selected.right === ATTACK) continue;
    if (skillOnUnit(client, left, unit) !== ACTION_RESULT.started) continue;
    player.send(left ? "leftSkillOnUnit" : "rightSkillOnUnit", unit);
    return true;
  }
  if (moveToUnit(client, unit, true) === ACTION_RESULT.started) player.send("runToUnit", unit);
  return true;
};

const gather: Habit = (bot) => {
  const { player } = bot;
  const { hero } = player;
  const [pile] = inSight(hero)
    .filter((unit) => unit.kind === "item" && distance(hero, unit) < SEES)
    .sort((a, b) => distance(hero, a) - distance(hero, b));
  if (!pile) return false;
  if (!inReach(hero, pile)) return head(bot, pile.at);
  return player.send("pickUp", unitIdFields(pile)) === 1;
};

/** Opens chests and barrels, lights waypoints and touches shrines. */
const tinker: Habit = (bot) => {
  const { player } = bot;
  const isTempting = (unit: Unit): unit is MapObject =>
    unit.kind === "object" &&
    ["open", "break", "shrine", "waypoint"].includes(unit.row.operate) &&
    unit.mode === OBJECT_MODE.NU &&
    distance(player.hero, unit) < SEES;
  const object = inSight(player.hero).find(isTempting);
  return object !== undefined && use(bot, object);
};

const dress: Habit = ({ server, player }) => {
  const { hero } = player;
  if (!isIdle(player.client)) return false;
  for (const item of hero.items.values()) {
    if (item.bits.mode !== ITEM_MODE.stored || item.bits.page !== ITEM_PAGE.inventory) continue;
    for (let bodyLoc = 1; bodyLoc <= 10; bodyLoc++) {
      if (wornItem(hero, bodyLoc) || whyNotWorn(server.game, hero, item, bodyLoc)) continue;
      player.send("fromGrid", { item: item.guid });
      return player.send("equip", { item: item.guid, bodyLoc }) === 1;
    }
  }
  return false;
};

const restock: Habit = (bot) => {
  const { server, player } = bot;
  const { hero } = player;
  const inTown = isTownLevel(hero.room?.level ?? 0);
  if (!inTown || stat(hero, STAT.gold) < 24 || freeBeltSlot(server.game, hero) === undefined) return false;
  const mender = find(bot, "monster", ({ row, room }) => row.name === "mender" && room?.level === hero.room?.level);
  if (!mender) return false;
  if (!inReach(hero, mender)) return head(bot, mender.at);
  const person = mender.guid;
  player.send("interact", unitIdFields(mender));
  player.send("request", { action: NPC_REQUEST.trade, person, third: 0 });
  const ware = [...(hero.talk?.goods.values() ?? [])].find(({ bits }) => bits.code === "hp1");
  const bought = ware !== undefined && player.send("buy", { person, item: ware.guid, deal: 0, cost: 0 }) === 1;
  player.send("npcChatEnd", unitIdFields(mender));
  return bought;
};

const fetchItems: Habit = (bot) => {
  const [corpse] = bot.player.hero.corpses;
  return seek(bot, corpse);
};

/** Leaves the crypt through a town portal, or on foot without a scroll. */
function goHome(bot: Bot): boolean {
  const { player } = bot;
  const { hero } = player;
  if (isTownLevel(hero.room?.level ?? 0)) return false;
  const ring: MapObject | undefined = hero.portal?.ends[0];
  if (ring && ring.room?.level === hero.room?.level) return ring.mode === OBJECT_MODE.ON ? use(bot, ring) : true;
  const scroll = carried(bot, "tps");
  return scroll !== undefined && player.send("useItem", { item: scroll.guid, x: 0, y: 0 }) === 1;
}

const serveTheWarden: Habit = (bot) => {
  const { server, player } = bot;
  const { hero } = player;
  const stage = questStage(server.game, hero);
  if (stage === "done") return false;
  const isSought = (one: Monster) => one.typeFlags !== 0 && one.room?.level === QUEST.level && isAliveMonster(one);
  if (stage === "accepted") return seek(bot, find(bot, "monster", isSought));
  if (stage === "slain" && goHome(bot)) return true;
  const warden = find(bot, "monster", ({ row }) => row.name === QUEST.giver);
  if (!warden || !inReach(hero, warden)) return seek(bot, warden);
  player.send("interact", unitIdFields(warden));
  const { offer, thanks } = QUEST.lines;
  return player.send("messageDone", { person: warden.guid, stringId: stage === "new" ? offer : thanks }) === 1;
};

/** In order of priority. */
const HABITS: readonly Habit[] = [
  rise,
  drink,
  fight,
  fetchItems,
  learn,
  dress,
  gather,
  restock,
  tinker,
  serveTheWarden,
];

/** Returns a function that plays one tick, and returns false when there is nothing left to do. */
export function createBot(server: GameServer, player: BothSides) {
  const bot = { server, player };
  let ticks = 0;
  return (): boolean => ticks++ % REACTION !== 0 || HABITS.some((habit) => habit(bot));
}
