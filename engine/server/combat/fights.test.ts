/** Combat between heroes and monsters. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { RELATION } from "../../../site/engine/packets/client-packets.ts";
import { NOBODY, STAT } from "../../../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_QUALITY, MONSTER_MODE, PLAYER_MODE, UNIT_TYPE } from "../../../site/engine/values.ts";
import { chebyshev } from "../../../site/lib/numbers.ts";
import { isClear } from "../../map/pathfinding.ts";
import { HANDS } from "../../rules/house-rules.ts";
import { THROW } from "../../rules/skill-values.ts";
import { findUnit, itemOf, monsterNamed, newPlayer, type Player, slay, standBeside } from "../../testing/player.ts";
import { sampleGameData, sampleServer } from "../../testing/sample-game.ts";
import { subtile } from "../game.ts";
import { gainExperience, setSkillLevel } from "../heroes.ts";
import { wornAt } from "../items/inventory.ts";
import { plainItem } from "../items/item-generation.ts";
import { makeMonster, openSpot } from "../populate.ts";
import { createGameServer } from "../server.ts";
import { travel, travelTo } from "../travel.ts";
import { place } from "../visibility.ts";
import { hurtHero } from "./combat.ts";

const EMBER = 20;

const data = await sampleGameData();
const stat = (player: Player, id: number) => player.hero.stats.get(id);

test("a killed monster dies visibly, drops loot and gives experience", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const husk = findUnit(server, "monster", ({ row }) => row.name === "husk");
  slay(server, player, husk);
  const received = player.wait(60).filter(({ packet }) => "guid" in packet && packet.guid === husk.guid);
  const modes = received.flatMap(({ packet }) => ("mode" in packet ? [packet.mode] : []));
  assert.equal(modes.at(-1), MONSTER_MODE.DD);
  assert.ok((stat(player, STAT.experience) ?? 0) >= husk.row.experience);
  assert.equal(player.send("leftSkillOnUnit", monsterNamed(husk)), 0, "the dead are left in peace");
  player.wait(60 * 25);
  assert.equal(server.game.units.has(husk.guid), false);
});

test("a spell that waits for the end of a blow is cast, though a late repeat of the other button follows it", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const { hero } = player;
  const { x, y } = subtile(hero);
  const point = { x, y: y - 9 };
  setSkillLevel(server.game, hero, EMBER, 1);
  player.send("selectSkill", { skill: EMBER, owner: NOBODY });
  player.send("leftSkillAt", point);
  while (hero.busyUntil - server.game.tick > HANDS.goesOn) player.wait(1);
  player.send("rightSkillAt", point);
  player.send("leftSkillHeldAt", point);
  player.wait(HANDS.goesOn + HANDS.effect + 1);
  assert.equal(server.game.missiles.size, 1);
});

test("monsters kill a hero; he respawns in the town and recovers his items", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  standBeside(server, player, husk);
  player.hero.stats.set(STAT.gold, 1000);
  const weapon = itemOf(player, "hax");
  assert.equal(player.send("respawn", {}), 0, "the living don't rise");
  const received = player.wait(25 * 120);
  const falls = received
    .filter(({ name }) => name === "playerDown")
    .map(({ packet }) => "selector" in packet && packet.selector);
  assert.deepEqual(falls.slice(0, 2), [8, 9]);
  assert.equal(player.hero.mode, PLAYER_MODE.DD);
  assert.equal(stat(player, STAT.gold), 900);
  assert.equal(player.send("runTo", { x: 0, y: 0 }), 0, "the fallen don't run");

  const [corpse] = player.hero.corpses;
  assert.ok(corpse);
  assert.ok(corpse.items.has(weapon.guid) && !player.hero.items.has(weapon.guid));
  player.send("respawn", {});
  assert.equal(player.hero.room?.level, 1);
  player.receive();
  standBeside(server, player, corpse);
  assert.equal(player.send("interact", { type: UNIT_TYPE.player, guid: corpse.guid }), 1);
  assert.equal(weapon.bits.bodyLoc, BODY_LOC.rightArm);
  assert.equal(player.hero.corpses.size, 0);
  assert.ok(player.receive().some(({ name }) => name === "corpse"));
});

test("who falls for good leaves his things to a friend whom he allows to take them, and isn't asked to trade", () => {
  const server = sampleServer(data);
  const [tova, odo] = [newPlayer(server, "Tova", { hardcore: true }), newPlayer(server, "Odo", { hardcore: true })];
  for (const { hero } of [tova, odo]) travelTo(server.game, hero, 2);
  const weapon = itemOf(tova, "hax");
  hurtHero(server.game, tova.hero, 1e9, NOBODY, 0);
  tova.wait(40);
  odo.receive();
  const use = ({ guid }: { guid: number }) => odo.send("interact", { type: UNIT_TYPE.player, guid });
  use(tova.hero);
  assert.deepEqual(odo.receiveOnly("chat"), []);
  const [corpse] = tova.hero.corpses;
  assert.ok(corpse);
  use(corpse);
  assert.equal(odo.hero.items.has(weapon.guid), false);
  tova.send("relation", { relation: RELATION.loot, on: 1, guid: odo.hero.guid });
  use(corpse);
  assert.ok(odo.hero.items.has(weapon.guid));
});

test("above the first difficulty a death costs a hero experience, but no level", () => {
  const server = createGameServer({ data, seed: 7, difficulty: 1 });
  const { hero } = newPlayer(server, "Tova");
  gainExperience(server.game, hero, 1000);
  hurtHero(server.game, hero, 1e9, NOBODY, 0);
  assert.deepEqual([hero.stats.get(STAT.level), hero.stats.get(STAT.experience)], [2, 950]);
});

test("missiles fly to their target and cost mana", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Senna", { playerClass: 1 });
  const { hero } = player;
  hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8).set(STAT.skillPoints, 1);
  player.send("addSkill", { skill: 20 });
  player.send("selectSkill", { skill: 20, owner: NOBODY });
  const husk = findUnit(server, "monster", ({ row }) => row.name === "husk");
  standBeside(server, player, husk);
  const mana = stat(player, STAT.mana) as number;
  player.send("rightSkillOnUnit", monsterNamed(husk));
  player.wait(30);
  assert.ok(husk.life < husk.lifeMax);
  assert.ok((stat(player, STAT.mana) as number) < mana);
  hero.stats.set(STAT.mana, 0);
  assert.equal(player.send("rightSkillOnUnit", monsterNamed(husk)), 0);
});

test("a bow attacks from a distance where a blade must stand beside the target", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  const clear = [6, 7, 8].map((apart) => openSpot(server.game, husk.at, apart));
  const spot = clear.find((at) => isClear(server.game.ground, at, husk.at));
  const field = server.game.ground.levels.get(2);
  assert.ok(spot && field);
  const shoot = () => {
    travel(server.game, player.hero, field, spot);
    const { life } = husk;
    player.send("leftSkillOnUnit", monsterNamed(husk));
    player.wait(14);
    return husk.life < life;
  };
  assert.equal(shoot(), false, "a hatchet doesn't reach so far");
  const weapon = itemOf(player, "hax");
  weapon.bits = { ...plainItem("bow", server.game.tables, server.game.random), ...wornAt(BODY_LOC.rightArm) };
  husk.life = husk.lifeMax;
  assert.ok([1, 2, 3].some(shoot), "an arrow does");
});

test("a spear that the hero can't use is not thrown", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Senna", { playerClass: 0 });
  const spears = itemOf(player, "spt");
  spears.bits = { ...spears.bits, quality: ITEM_QUALITY.magic, prefix: server.game.tables.prefixes.length };
  const { quantity } = spears.bits;
  travelTo(server.game, player.hero, 2);
  player.send("selectSkill", { skill: THROW, owner: NOBODY });
  const thrownAtLevel = (level: number) => {
    player.hero.stats.set(STAT.level, level);
    const { x, y } = subtile(player.hero);
    player.send("rightSkillAt", { x: x + 5, y });
    player.wait(20);
    return quantity - spears.bits.quantity;
  };
  assert.deepEqual([thrownAtLevel(1), thrownAtLevel(99)], [0, 1]);
});

test("idle monsters of one lair stroll, but never to where another stands", () => {
  const server = sampleServer(data);
  const { game } = server;
  const player = newPlayer(server, "Tova");
  const first = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  standBeside(server, player, first);
  hurtHero(game, player.hero, 1e9, NOBODY, 0);
  const { row, lair, at } = first;
  const others = [4, 6, 8, 10].map((apart) => {
    const husk = makeMonster(game, row, { lair });
    place(game, husk, openSpot(game, at, apart));
    return husk;
  });
  let strolls = 0;
  for (let second = 0; second < 900; second++) {
    player.wait(25);
    const standing = [first, ...others].filter(({ walk }) => walk === null);
    strolls += 5 - standing.length;
    for (const [i, husk] of standing.entries()) {
      for (const other of standing.slice(0, i)) assert.ok(chebyshev(husk.at, other.at) >= 1, `after ${second} seconds`);
    }
  }
  assert.ok(strolls > 50);
});

test("a dead monster respawns once no player can see the spot", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const husk = findUnit(server, "monster", ({ row }) => row.name === "husk");
  const { lair } = husk;
  slay(server, player, husk);
  const isBack = () =>
    [...server.game.units.values()].some((unit) => unit.kind === "monster" && unit !== husk && unit.lair === lair);
  player.wait(25 * 400);
  assert.equal(isBack(), false, "the hero still stands there");
  travelTo(server.game, player.hero, 1);
  player.wait(25 * 400);
  assert.ok(isBack());
});
