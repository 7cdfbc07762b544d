/** What players see of figures that move. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { RELATION } from "../site/engine/packets/client-packets.ts";
import { NOBODY, STAT } from "../site/engine/packets/server-packets.ts";
import { facingOf, HOSTILE_LEVEL, MONSTER_MODE, PLAYER_MODE, UNIT_TYPE } from "../site/engine/values.ts";
import { TICKS_PER_SECOND } from "../site/lib/game-tick.ts";
import { chebyshev } from "../site/lib/numbers.ts";
import type { Xy } from "../site/lib/scene.ts";
import { isIdle, moveTo, moveToUnit, skillOnUnit } from "./client/actions.ts";
import { isDown } from "./client/motion.ts";
import type { Level } from "./map/ground.ts";
import { subtileOf } from "./map/pathfinding.ts";
import { MONSTER } from "./rules/house-rules.ts";
import { hurtMonster } from "./server/combat/combat.ts";
import { setSkillLevel } from "./server/heroes.ts";
import { hire, makeOffers } from "./server/hirelings.ts";
import { openSpot } from "./server/populate.ts";
import type { GameServer } from "./server/server.ts";
import { travel } from "./server/travel.ts";
import { type BothSides, playBothSides, run } from "./testing/both-sides.ts";
import { createCrowd } from "./testing/crowd.ts";
import { findUnit, monsterNamed } from "./testing/player.ts";
import { sampleGameData, sampleServer } from "./testing/sample-game.ts";
import { CINDER_DART, FIELD } from "./testing/sample-ids.ts";

const data = await sampleGameData();
const join = (server: GameServer, name: string) =>
  playBothSides(data, server, server.createHero({ name, playerClass: 4, hardcore: false, expansion: true }));

for (const runs of [true, false]) {
  test(`a hireling keeps up with a hero who ${runs ? "runs" : "walks"} through the town's gate and past monsters`, () => {
    const server = sampleServer(data);
    const player = join(server, "Tova");
    const { hero, client } = player;
    hero.stats.set(STAT.gold, 1e4).set(STAT.life, 1e8).set(STAT.stamina, 1e8);
    hire(server.game, hero, makeOffers(server.game, hero)[0]);
    run(server, [player], 1);
    const hireling = [...client.monsters.values()].find(({ owner }) => owner === hero.guid);
    assert.ok(hireling);
    let last = hireling.at;
    for (const x of [4130, 4190, 4250]) {
      const goal = { x, y: Math.floor(hero.at.y) };
      if (moveTo(client, goal, runs)) player.send(runs ? "runTo" : "walkTo", goal);
      run(server, [player], runs ? 130 : 210, () => {
        assert.ok(chebyshev(hireling.at, hero.at) < 22, "he isn't left behind");
        assert.ok(chebyshev(hireling.at, last) < 2, "nor does he jump to his hero's side");
        last = hireling.at;
      });
    }
    assert.equal(hero.room?.level, 2);
  });
}

test("a bolt ends at the enemy whom it strikes, also for those who watch the two, whenever they came", () => {
  const server = sampleServer(data);
  const [shooter, enemy, early] = [join(server, "Tova"), join(server, "Odo"), join(server, "Ada")];
  for (const { hero } of [shooter, enemy]) hero.stats.set(STAT.level, HOSTILE_LEVEL);
  shooter.send("relation", { relation: RELATION.hostile, on: 1, guid: enemy.hero.guid });
  const players = [shooter, enemy, early, join(server, "Bo")];
  const field = server.game.ground.levels.get(FIELD) as Level;
  const { x, y } = openSpot(server.game, { x: field.x + 150, y: field.y + 165 }, 0);
  for (const [i, { hero }] of players.entries()) travel(server.game, hero, field, { x: x + 6 * i, y });
  run(server, players, 5);
  setSkillLevel(server.game, shooter.hero, CINDER_DART, 1);
  shooter.send("selectSkill", { skill: CINDER_DART, owner: NOBODY });
  shooter.send("rightSkillOnUnit", { type: UNIT_TYPE.player, guid: enemy.hero.guid });
  const watchers = players.slice(1);
  const flights = watchers.map(() => 0);
  run(server, players, 40, () => {
    for (const [i, { client }] of watchers.entries()) flights[i]! += client.missiles.size;
  });
  const [ticks] = flights;
  assert.ok(ticks);
  assert.deepEqual(flights, [ticks, ticks, ticks]);
});

test("a friend whom his page has a few steps off is seen to turn and walk there", () => {
  const server = sampleServer(data);
  const player = join(server, "Tova");
  const watcher = join(server, "Odo");
  const players = [player, watcher];
  run(server, players, 1);
  const friend = watcher.client.players.get(player.hero.guid);
  const { x, y } = subtileOf(player.hero.at);
  player.send("resync", { x: x + 3, y });
  run(server, players, 5);
  assert.deepEqual([friend?.mode, friend?.direction], [PLAYER_MODE.TW, facingOf(1, 0)]);
  run(server, players, 9);
  assert.deepEqual([friend?.mode, friend?.at], [PLAYER_MODE.TN, player.hero.at]);
});

test("a hero strikes a monster where they meet: nobody sees him stand first, or run past it", () => {
  const server = sampleServer(data);
  const { game } = server;
  const player = join(server, "Tova");
  const players = [player, join(server, "Odo")];
  const field = game.ground.levels.get(FIELD);
  assert.ok(field);
  for (let i = 0; i < 8; i++) {
    const husk = findUnit(server, "monster", ({ row, lair, at }) => row.name === "husk" && lair === at);
    husk.life = husk.lifeMax = 1e8;
    for (const { hero } of players) {
      hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
      travel(game, hero, field, openSpot(game, husk.at, 9));
    }
    run(server, players, 20);
    const [foe, runs] = [monsterNamed(husk), i % 2 === 0];
    moveToUnit(player.client, foe, runs);
    player.send(runs ? "runToUnit" : "walkToUnit", foe);
    const modes = players.map(() => new Set());
    let least = Infinity;
    for (let tick = 0; tick < 35; tick++) {
      run(server, players, 1, () => {
        for (const [i, { client }] of players.entries()) {
          const hero = client.players.get(player.hero.guid);
          const monster = client.monsters.get(husk.guid);
          assert.ok(hero && monster);
          modes[i]?.add(hero.mode);
          const away = Math.hypot(hero.at.x - monster.at.x, hero.at.y - monster.at.y);
          assert.ok(away < least + 0.5, "he doesn't run past it");
          least = Math.min(least, away);
        }
      });
      if (isIdle(player.client) && skillOnUnit(player.client, true, foe)) player.send("leftSkillOnUnit", foe);
    }
    for (const seen of modes)
      assert.deepEqual([...seen].slice(0, 2), [runs ? PLAYER_MODE.RN : PLAYER_MODE.WL, PLAYER_MODE.A1]);
  }
});

const WALKS: Readonly<Record<string, readonly number[]>> = {
  player: [PLAYER_MODE.WL, PLAYER_MODE.TW, PLAYER_MODE.RN],
  monster: [MONSTER_MODE.WL, MONSTER_MODE.RN],
};
/** Figures are drawn from eight sides. */
const SIDE = 64 / 8;

const looksAside = (direction: number, from: Xy, to: Xy) => {
  const turn = Math.abs(facingOf(to.x - from.x, to.y - from.y) - direction);
  return Math.min(turn, 64 - turn) > SIDE;
};

/** Counts what a player would notice at the figures on his screen. Call `look` after each tick. */
function watchFigures({ game }: GameServer, { client }: BothSides) {
  const faults = { jumps: 0, slides: 0, halts: 0, stepsAside: 0, blowsAside: 0 };
  const seen = { faults, blows: 0, flinches: 0 };
  const last = new Map<object, { readonly at: Xy; readonly mode: number; readonly walkedAt: number }>();

  function look(): void {
    for (const unit of [...client.players.values(), ...client.monsters.values()]) {
      const { at, direction, guid, kind, mode } = unit;
      const isWalking = WALKS[kind]?.includes(mode) === true;
      const before = last.get(unit) ?? { at, mode, walkedAt: -Infinity };
      last.set(unit, { at, mode, walkedAt: isWalking ? client.tick : before.walkedAt });
      const moved = chebyshev(at, before.at);
      if (moved > 1) faults.jumps++;
      if (moved > 0.01 && !isWalking) faults.slides++;
      if (moved > 0.01 && looksAside(direction, before.at, at)) faults.stepsAside++;
      // A player's own orders halt his hero.
      if (kind === "player") continue;
      const stood = client.tick - before.walkedAt - 1;
      if (isWalking && stood > 0 && stood < 8) faults.halts++;
      if (mode === before.mode) continue;
      if (mode === MONSTER_MODE.GH) seen.flinches++;
      const attacker = game.units.get(guid);
      if (mode !== MONSTER_MODE.A1 || attacker?.kind !== "monster" || !attacker.target) continue;
      seen.blows++;
      if (looksAside(direction, at, attacker.target.at)) faults.blowsAside++;
    }
  }
  return { seen, look };
}

test("in a minute's fight against a crowd nobody jumps, slides, halts on his way or looks aside, and monsters flinch", () => {
  const { server, players, tick } = createCrowd(data, { players: 3, monsters: 20 });
  for (const { hero } of players) {
    hero.stats.set(STAT.gold, 1e4);
    hire(server.game, hero, makeOffers(server.game, hero)[0]);
  }
  const views = players.map((player) => watchFigures(server, player));
  for (let ticks = 0; ticks < 60 * TICKS_PER_SECOND; ticks++) {
    tick();
    for (const { look } of views) look();
  }
  for (const { seen } of views) {
    assert.ok(seen.blows > 200 && seen.flinches > 0, JSON.stringify(seen));
    // One who runs right through another is struck from a side that changes within the tick.
    assert.ok(Math.max(...Object.values(seen.faults)) <= seen.blows / 50, JSON.stringify(seen));
  }
});

test("those who fight beside each other aren't seen as one, stay where they strike, and finish each blow", () => {
  const { server, players } = createCrowd(data, { players: 1, monsters: 20 });
  const [player] = players;
  assert.ok(player);
  const { client, hero } = player;
  hero.stats.set(STAT.gold, 1e4);
  hire(server.game, hero, makeOffers(server.game, hero)[0]);
  run(server, players, 300);
  const husk = findUnit(server, "monster", ({ target }) => target === hero);
  husk.life = husk.lifeMax = 1e9;
  const foe = monsterNamed(husk);
  const modes: (number | undefined)[] = [];
  let ticksAsOne = 0;
  let walking = 0;
  run(server, players, 1000, () => {
    if (isIdle(client) && skillOnUnit(client, true, foe)) player.send("leftSkillOnUnit", foe);
    modes.push(client.monsters.get(foe.guid)?.mode);
    const inSight = [...client.players.values(), ...client.monsters.values()];
    const figures = inSight.filter(({ at }) => chebyshev(at, hero.at) < 10);
    const standing = figures.filter((unit) => !unit.walk && !isDown(unit));
    walking += figures.filter(({ walk }) => walk).length;
    const isHidden = ({ at }: { readonly at: Xy }) =>
      standing.some((other) => other.at !== at && chebyshev(other.at, at) < 0.6);
    if (standing.some(isHidden)) ticksAsOne++;
  });
  assert.ok(ticksAsOne < TICKS_PER_SECOND, `${ticksAsOne} ticks`);
  assert.ok(walking < 1000, `they mill around him for ${walking} ticks`);
  const blows = modes
    .map((mode) => (mode === MONSTER_MODE.A1 ? "x" : " "))
    .join("")
    .split(/ +/)
    .slice(1, -1);
  assert.ok(Math.min(...blows.map(({ length }) => length)) >= MONSTER.hitTicks, blows.join());
  assert.ok(modes.includes(MONSTER_MODE.GH), "it flinches between them");
});

test("a blow that waits for the last one isn't struck at the fallen, unless a distant player's page can't know", () => {
  const server = sampleServer(data);
  const { game } = server;
  const player = join(server, "Tova");
  const { client, hero } = player;
  const orderBlow = (foe: ReturnType<typeof monsterNamed>) => {
    assert.equal(skillOnUnit(client, true, foe), 1);
    player.send("leftSkillOnUnit", foe);
  };
  for (const oneWay of [0, 200]) {
    const husk = findUnit(server, "monster", ({ life, row }) => row.name === "husk" && life > 0);
    const foe = monsterNamed(husk);
    husk.life = husk.lifeMax = 1e9;
    travel(game, hero, game.ground.levels.get(FIELD) as Level, openSpot(game, husk.at, 1));
    player.send("ping", { tick: 0, roundTrip: oneWay, moduleWord: 0 });
    run(server, [player], 20);
    orderBlow(foe);
    run(server, [player], 3);
    orderBlow(foe);
    run(server, [player], 8);
    hurtMonster(game, husk, 1e9, hero, 0);
    run(server, [player], 8);
    assert.equal(client.busyUntil > client.tick, false, "he is free on his page");
    assert.equal(hero.busyUntil > game.tick, oneWay > 0, "and on the server, where the news could reach him in time");
  }
});
