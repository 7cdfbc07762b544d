/** Plays several sessions of one hero through the page's models, saving and loading between them. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithSampleGame } from "../engine/testing/engine.ts";
import { FULLER_FAMILIES } from "../engine/testing/fuller/families.ts";
import { ATTACK, FIELD, MENDER, TOWN, WAYPOINT } from "../engine/testing/sample-ids.ts";
import { readItemHead } from "../site/engine/item-bits.ts";
import { CLIENT_PACKETS, NPC_REQUEST } from "../site/engine/packets/client-packets.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { Q9_SESSION_SKILL_CHOICE } from "../site/engine/records/skills.ts";
import { BODY_LOC, MONSTER_MODE, PLAYER_CLASS, PLAYER_MODE, TRANSACTION, UNIT_TYPE } from "../site/engine/values.ts";
import { waypointTravelPacket } from "../site/joined/hero-progress.ts";
import { packets } from "../site/joined/packets.ts";
import { createRealmDeath, RESPAWN } from "../site/joined/realm-death.ts";
import { viewOf } from "../site/lib/record.ts";
import type { Xy } from "../site/lib/scene.ts";
import { type PlayedGame, playGame } from "./play-game.ts";

const POTION = "hp1";
const SCROLL = "ids";
const BELT = [0, 1, 2, 3];
const LEFT = 0;

/** Where the field's monsters stand about. */
const LAIRS: readonly Xy[] = [
  { x: 4218, y: 4096 },
  { x: 4208, y: 4136 },
  { x: 4218, y: 4181 },
];
const WORST_LAIR: Xy = { x: 4328, y: 4141 };
const FIELD_WAYPOINT: Xy = { x: 4298, y: 4108 };

/** What must survive saving and loading. */
function heroOf({ hud, world, hero, protocol }: PlayedGame) {
  const { name, classId } = hero();
  const advancement = hud.advancement(PLAYER_CLASS.Barbarian);
  assert.ok(advancement);
  const items = world
    .itemViews()
    .filter(({ landed }) => !landed)
    .map(({ itemCode, mode, invPage, gridX, gridY }) => [itemCode, mode, invPage, gridX, gridY].join())
    .sort();
  return { ...advancement, name, classId, gold: world.gold, items, skills: skillsOf(protocol, hero().guid) };
}
function skillsOf(protocol: PlayedGame["protocol"], guid: number): readonly number[] {
  const choices = viewOf(protocol.q9gsSkillChoices(guid));
  const { size, read } = Q9_SESSION_SKILL_CHOICE;
  return Array.from({ length: choices.byteLength / size }, (_, i) => read(choices, i * size).id);
}
const weaponOf = ({ world }: PlayedGame) =>
  world.wornBy().find(({ bodyLoc }) => bodyLoc === BODY_LOC.rightArm)?.itemCode;

function goToMender({ protocol, runTo, act }: PlayedGame): number {
  const mender = protocol.q9gsClientMonsters().find(({ classId }) => classId === MENDER);
  assert.ok(mender, "the mender is in sight");
  runTo(mender);
  act(packets.interact(UNIT_TYPE.monster, mender.guid));
  return mender.guid;
}

/** Trades with the mender while her shop is open. */
function trade(game: PlayedGame, deal: (mender: number) => void): void {
  const mender = goToMender(game);
  game.act(packets.npcChatStart(UNIT_TYPE.monster, mender));
  game.act(packets.npcAction(NPC_REQUEST.trade, mender, 0));
  deal(mender);
  game.act(packets.npcChatEnd(UNIT_TYPE.monster, mender));
}

/** Buys as many potions as he can afford, each at the price that the client shows. */
function buyPotions({ protocol, wares, world, act }: PlayedGame, mender: number): void {
  const potions = [...wares].filter(([, bits]) => readItemHead(bits)?.code === POTION);
  assert.ok(potions.length > 0);
  for (const [item, bits] of potions) {
    const cost = protocol.q9gsClientStockPrice(bits, MENDER, TRANSACTION.buy);
    const left = world.gold - cost;
    if (left < 0) break;
    act(CLIENT_PACKETS.buy.compose({ person: mender, item, deal: 0, cost }));
    assert.equal(world.gold, left);
  }
}

/** Sells a scroll at the price that the client names. */
function sellScroll({ protocol, world, act }: PlayedGame, mender: number): void {
  const scroll = world.itemViews().find(({ itemCode }) => itemCode === SCROLL);
  assert.ok(scroll);
  const price = protocol.q9gsClientSellValue(scroll.id, MENDER) ?? 0;
  const gold = world.gold + price;
  act(CLIENT_PACKETS.sell.compose({ person: mender, item: scroll.id, mode: scroll.mode, cost: price }));
  assert.ok(price > 0);
  assert.equal(world.gold, gold);
  assert.ok(!world.itemViews().some(({ id }) => id === scroll.id));
}

/** Picks up the items on the ground. */
function gather({ world, distanceTo, runTo, act, wait }: PlayedGame): number {
  const spoils = world.itemViews().filter((item) => item.landed && distanceTo(item) < 20);
  for (const item of spoils) {
    runTo(item);
    act(packets.pickUp(UNIT_TYPE.item, item.id));
    wait(1);
    assert.ok(!world.itemViews().some(({ id, landed }) => landed && id === item.id), `${item.itemCode} is his`);
  }
  return spoils.length;
}

/** Lights the waypoint in sight; level 0 leads nowhere. */
function useWaypoint({ protocol, hud, runTo, act, wait }: PlayedGame, level: number): void {
  const waypoint = protocol.q9gsClientObjects().find(({ classId }) => classId === WAYPOINT);
  assert.ok(waypoint, "a waypoint is in sight");
  runTo(waypoint);
  act(packets.interact(UNIT_TYPE.object, waypoint.id));
  const menu = hud.takeMenu();
  assert.ok(menu, "the waypoint opens its menu");
  act(waypointTravelPacket(menu.id, level));
  wait(1);
  if (level !== 0) assert.equal(protocol.q9gsClientSnapshot()?.level, level);
}

/** Attacks nearby monsters until none is left, and drinks a potion when life is low. */
function fight({ engine, protocol, belt, distanceTo, act, wait }: PlayedGame): void {
  const isFoe = (guid: number) => protocol.q9gsClientUnitInfo(UNIT_TYPE.monster, guid)?.enemy === true;
  const isUp = (mode: number) => mode !== MONSTER_MODE.DT && mode !== MONSTER_MODE.DD;
  for (let moves = 0; moves < 300; moves++) {
    const [foe] = protocol
      .q9gsClientMonsters()
      .filter((near) => isUp(near.mode) && distanceTo(near) < 20 && isFoe(near.guid))
      .sort((a, b) => distanceTo(a) - distanceTo(b));
    if (!foe) return;
    const { hp = 0, hpMax = 0 } = protocol.q9gsClientResources() ?? {};
    if (hp < hpMax / 2) BELT.some((slot) => belt.useBelt(slot));
    if (distanceTo(foe) > 2) {
      engine.call("q9_realm_client_local_move_to_unit", UNIT_TYPE.monster, foe.guid, 1);
      act(packets.runToUnit(UNIT_TYPE.monster, foe.guid));
      wait(5);
    } else {
      const started = engine.call("q9_realm_client_local_skill_on_unit", LEFT, UNIT_TYPE.monster, foe.guid);
      if (started === 1) act(packets.leftSkillOnUnit(UNIT_TYPE.monster, foe.guid));
      wait(started === 1 ? 15 : 1);
    }
  }
  assert.fail("the fight has no end");
}

/** Returns how many items he found. */
function hunt(game: PlayedGame): number {
  let found = 0;
  for (const lair of LAIRS) {
    game.runTo(lair, 15);
    fight(game);
    found += gather(game);
  }
  return found;
}

/** Lets the monsters kill him, then presses Escape. */
function fall(game: PlayedGame): void {
  const { deathRules, act, mode, waitFor } = game;
  const closed: string[] = [];
  const death = createRealmDeath({
    rules: deathRules,
    hardcore: () => false,
    respawn: () => act(packets.respawn(), RESPAWN),
    leave: () => assert.fail("only a hardcore hero has to leave"),
    close: (panels) => closed.push(...panels),
  });
  waitFor("the hero falls", () => death.observe(mode()), 5000);
  assert.ok(closed.includes("inventory"));
  assert.equal(act(packets.walkTo(0, 0)), false, "the fallen do nothing");
  waitFor("the hero lies", () => mode() === PLAYER_MODE.DD);
  assert.ok(death.escape(mode()));
  waitFor("the hero stands up", () => mode() === PLAYER_MODE.TN);
}

/** Drinks a potion from the belt. */
function drink({ world, belt, wait }: PlayedGame): void {
  const potions = () => world.itemViews().filter(({ itemCode, landed }) => itemCode === POTION && !landed).length;
  const before = potions();
  assert.ok(BELT.some((slot) => belt.useBelt(slot)));
  wait(1);
  assert.equal(potions(), before - 1);
}

/** Saves the hero, ends his game and begins another from the file. */
async function sleep(game: PlayedGame): Promise<PlayedGame> {
  const { engine } = game;
  const capacity = 0x10000;
  const file = engine.withScratch(capacity, (out) =>
    engine.copy(out, engine.call("q9_session_save_q9s", BigInt(out), capacity)),
  );
  const evening = heroOf(game);
  game.leave();
  engine.call("q9_session_destroy");
  const restored = engine.withBytes(file, (at) =>
    engine.call("q9_session_create_from_save", BigInt(at), file.length, 0),
  );
  assert.equal(restored, 0);
  const morning = await playGame(engine.module);
  assert.deepEqual(heroOf(morning), evening);
  return morning;
}

for (const [what, families] of [
  ["the stand-in", []],
  ["an engine that has more exports", FULLER_FAMILIES],
] as const) {
  test(`with ${what}, a hero trades, travels, fights, dies, is saved and loaded unchanged, and levels up`, async () => {
    const { engine, module } = await engineWithSampleGame(families);
    engine.call("q9_session_set_character_name", "Tova");
    engine.call("q9_session_set_client_flags", 1, 0);
    assert.equal(engine.call("q9_session_create_class", 7, 0, 0, TOWN, PLAYER_CLASS.Barbarian), 1);
    engine.call("q9_session_set_stat", STAT.gold, 100);
    const firstDay = await playGame(module);
    const weapon = weaponOf(firstDay);
    assert.ok(weapon);
    trade(firstDay, (mender) => buyPotions(firstDay, mender));
    drink(firstDay);
    useWaypoint(firstDay, 0);
    assert.ok(hunt(firstDay) > 0);
    firstDay.runTo(FIELD_WAYPOINT, 15);
    useWaypoint(firstDay, TOWN);
    trade(firstDay, (mender) => sellScroll(firstDay, mender));
    useWaypoint(firstDay, FIELD);
    firstDay.runTo(WORST_LAIR, 5);
    fall(firstDay);
    assert.equal(weaponOf(firstDay), undefined, "it lies with his corpse");
    const { experience, level: firstLevel } = heroOf(firstDay);
    assert.ok(experience > 0 && firstLevel === 1);

    const secondDay = await sleep(firstDay);
    const { hud, protocol, act, runTo } = secondDay;
    const [corpse] = protocol.q9gsClientCorpses();
    assert.ok(corpse, "his corpse lies in the town");
    const lying = protocol.q9gsClientPlayers().find(({ guid }) => guid === corpse.corpse);
    assert.ok(lying);
    runTo(lying);
    act(packets.interact(UNIT_TYPE.player, corpse.corpse));
    assert.equal(weaponOf(secondDay), weapon);

    hunt(secondDay);
    const { level, skillPoints, statPoints, strength } = heroOf(secondDay);
    assert.deepEqual([level, skillPoints], [2, 2]);
    const skill = hud.classSkills(PLAYER_CLASS.Barbarian, new Map([[ATTACK, 1]]))?.find(({ canLearn }) => canLearn);
    assert.ok(skill);
    act(packets.addSkill(skill.id));
    act(packets.addStat(STAT.strength, statPoints));
    const learnt = heroOf(secondDay);
    assert.deepEqual([learnt.skillPoints, learnt.statPoints, learnt.strength], [1, 0, strength + statPoints]);
    assert.ok(learnt.skills.includes(skill.id));
    (await sleep(secondDay)).leave();
  });
}
