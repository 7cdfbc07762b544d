/** Runs server and client side by side and checks that their states agree. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { CLIENT_PACKETS, NPC_REQUEST, RELATION, REPAIR_ALL } from "../../site/engine/packets/client-packets.ts";
import { NOBODY, STAT } from "../../site/engine/packets/server-packets.ts";
import { SESSION_EVENT } from "../../site/engine/records/joined-game.ts";
import { UNIT_FX_KIND } from "../../site/engine/records/joined-units.ts";
import { SOUND_EVENT } from "../../site/engine/records/sounds.ts";
import {
  BODY_LOC,
  ITEM_MODE,
  ITEM_PAGE,
  LOCAL_ACTION,
  MONSTER_MODE,
  PLAYER_CLASS,
  PLAYER_MODE,
  UNIT_TYPE,
} from "../../site/engine/values.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { subtileOf } from "../map/pathfinding.ts";
import { HIT_CLASS, REACH_SLACK, VOICE } from "../rules/house-rules.ts";
import { REACH } from "../rules/reach.ts";
import { hurtHero, hurtMonster, monsterStrikes } from "../server/combat/combat.ts";
import { holdState } from "../server/combat/states.ts";
import { sendStats, setSkillLevel, updateDerivedStats } from "../server/heroes.ts";
import { hire, hirelingHurt, makeOffers } from "../server/hirelings.ts";
import { dropItem, receiveItem, wornAt } from "../server/items/inventory.ts";
import { makeItem, plainItem } from "../server/items/item-generation.ts";
import { inReach } from "../server/movement.ts";
import { makeMonster, openSpot, townOf } from "../server/populate.ts";
import { createGameServer, type GameServer } from "../server/server.ts";
import { travel, travelTo } from "../server/travel.ts";
import { lifeByte } from "../server/unit-descriptions.ts";
import { place, remove } from "../server/visibility.ts";
import { type BothSides, playBothSides, run } from "../testing/both-sides.ts";
import { findUnit, monsterNamed, newPlayer, person } from "../testing/player.ts";
import { sampleGameData, sampleServer } from "../testing/sample-game.ts";
import { CRYPT, FIELD } from "../testing/sample-ids.ts";
import { clickPlayer, moveTo, moveToUnit, skillAt, skillOnUnit, takeSends } from "./actions.ts";
import { heldBy, onGround } from "./gear-and-stats.ts";
import { playerForm } from "./shape-shifting.ts";
import { gameTick } from "./state.ts";

const data = await sampleGameData();
const PORTAL = 219;
const AURA = 41;
const EMBER = 20;
const QUICK_STEP = 71;
const identity = { name: "Tova", playerClass: 4, hardcore: false, expansion: true };

function newGame(seed = 7): { server: GameServer; player: BothSides } {
  const server = sampleServer(data, seed);
  return { server, player: playBothSides(data, server, server.createHero(identity)) };
}

const heroOf = ({ client }: BothSides) => {
  assert.ok(client.hero);
  return client.hero;
};

/** Where each side has the hero. */
const places = (player: BothSides) => [subtileOf(player.hero.at), subtileOf(heroOf(player).at)];

test("a delivery is discarded unless it brings the hero, his act and his room", () => {
  const server = sampleServer(data);
  const whole = playBothSides(data, server, server.createHero(identity));
  assert.equal(whole.client.players.size, 1);
  whole.joined.reset();
  assert.equal(whole.client.hero, null);
  whole.send("chat", { kind: 1, language: 0, text: "hello", name: "" });
  assert.equal(whole.client.roster.size, 0);
});

test("a hero ends every walk on the same subtile on both sides, and turns the same way", () => {
  const { server, player } = newGame();
  const town = findUnit(server, "object", ({ row }) => row.operate === "stash").at;
  let farthest = 0;
  for (let i = 0; i < 40; i++) {
    const goal = { x: Math.floor(town.x) + ((i * 37) % 61) - 30, y: Math.floor(town.y) + ((i * 53) % 47) - 23 };
    const runs = i % 3 === 0;
    const started = moveTo(player.client, goal, runs);
    if (started) player.send(runs ? "runTo" : "walkTo", goal);
    // Some walks are cut short by the next one.
    run(server, [player], i % 4 === 1 ? 11 : 400, () => {
      const [there, here] = [player.hero.at, heroOf(player).at];
      farthest = Math.max(farthest, Math.abs(there.x - here.x), Math.abs(there.y - here.y));
    });
    assert.deepEqual(...(places(player) as [unknown, unknown]));
  }
  assert.ok(farthest < 0.01, `the two sides were ${farthest} apart`);
  assert.equal(heroOf(player).mode, PLAYER_MODE.TN);
});

test("a hero whom a resting pointer leads against a wall goes one way around it, and turns when the pointer does", () => {
  const { server, player } = newGame();
  const town = townOf(server.game, 0);
  travel(server.game, player.hero, town, { x: town.x + 73.5, y: town.y + 79.5 });
  run(server, [player], 2);
  const hero = heroOf(player);
  /** Returns how often he turned back. */
  const lead = (dx: number, dy: number, ticks: number, every = 1) => {
    let turns = 0;
    for (let i = 0; i < ticks; i++) {
      const goal = { x: Math.round(hero.at.x + dx), y: Math.round(hero.at.y + dy) };
      if (i % every === 0 && moveTo(player.client, goal, true)) player.send("runTo", goal);
      const before = hero.direction;
      run(server, [player], 1);
      const turned = Math.abs(hero.direction - before);
      if (Math.min(turned, 64 - turned) > 16) turns++;
    }
    return turns;
  };
  assert.ok(lead(11.1, 7.6, 150) <= 1);
  travel(server.game, player.hero, town, { x: town.x + 100.5, y: town.y + 118.5 });
  run(server, [player], 2);
  lead(5, 0, 10);
  const { x } = hero.at;
  lead(-5, 0, 10);
  assert.ok(hero.at.x < x - 3, "he turns at once");
  const crypt = server.game.ground.levels.get(CRYPT)!;
  travel(server.game, player.hero, crypt, { x: crypt.x + 107.5, y: crypt.y + 44.5 });
  run(server, [player], 2);
  const corner = { ...hero.at };
  const everyPollOfAStick = 7;
  lead(14, -5, 60, everyPollOfAStick);
  assert.ok(hero.at.x > corner.x, "he doesn't leave for the room behind the wall, which is a long way off");
  const field = server.game.ground.levels.get(FIELD)!;
  travel(server.game, player.hero, field, { x: field.x + 67.5, y: field.y + 192.5 });
  run(server, [player], 2);
  lead(-6, -0.4, 70, everyPollOfAStick);
  assert.ok(hero.at.x < field.x + 60, "but he passes a rock");
  run(server, [player], 100);
  assert.deepEqual(...(places(player) as [unknown, unknown]));
});

test("a hero who is led on step by step runs without a halt, also for those who watch him", () => {
  const { server, player } = newGame();
  const watcher = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  run(server, [player, watcher], 2);
  const hero = heroOf(player);
  const seen = watcher.client.players.get(hero.guid);
  const modes: unknown[] = [];
  for (let i = 0; i < 40; i++) {
    const goal = { x: Math.floor(hero.at.x + 0.6), y: Math.floor(hero.at.y) };
    if (moveTo(player.client, goal, true)) player.send("runTo", goal);
    run(server, [player, watcher], 1);
    if (i > 0) modes.push(hero.mode, seen?.mode);
  }
  assert.deepEqual([...new Set(modes)], [PLAYER_MODE.RN]);
  run(server, [player, watcher], 9);
  assert.deepEqual([hero.mode, seen?.mode], [PLAYER_MODE.TN, PLAYER_MODE.TN]);
});

test("a hero who is clicked as he runs off isn't followed by the server alone", () => {
  const { server, player } = newGame();
  const friend = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  run(server, [player, friend], 2);
  friend.send("runTo", { x: Math.floor(player.hero.at.x) + 15, y: Math.floor(player.hero.at.y) });
  run(server, [player, friend], 20);
  player.send("interact", { type: UNIT_TYPE.player, guid: friend.hero.guid });
  run(server, [player, friend], 40);
  assert.deepEqual(...(places(player) as [unknown, unknown]));
});

test("a running hero who is sent to where he is stops there", () => {
  const { server, player } = newGame();
  const hero = heroOf(player);
  const sendTo = (goal: Xy) => {
    if (moveTo(player.client, goal, true)) player.send("runTo", goal);
    run(server, [player], 10);
  };
  sendTo({ x: Math.floor(hero.at.x) + 20, y: Math.floor(hero.at.y) });
  assert.ok(hero.walk);
  sendTo(subtileOf(hero.at));
  assert.deepEqual([hero.walk, player.hero.walk], [null, null]);
  assert.deepEqual(...(places(player) as [unknown, unknown]));
});

test("a hero who runs out of stamina on his way walks until he has some back, also for those who watch him", () => {
  const { server, player } = newGame();
  const watcher = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  run(server, [player, watcher], 2);
  const goal = { x: Math.floor(player.hero.at.x) + 20, y: Math.floor(player.hero.at.y) };
  if (moveTo(player.client, goal, true)) player.send("runTo", goal);
  run(server, [player, watcher], 10);
  assert.equal(heroOf(player).mode, PLAYER_MODE.RN);
  for (const [stamina, mode] of [
    [1, PLAYER_MODE.TW],
    [6 * 256, PLAYER_MODE.RN],
  ] as const) {
    player.hero.stats.set(STAT.stamina, stamina);
    run(server, [player, watcher], 10);
    const seen = watcher.client.players.get(player.hero.guid);
    assert.ok(seen && player.hero.walk && chebyshev(seen.at, player.hero.at) < 1);
    assert.ok(chebyshev(heroOf(player).at, player.hero.at) < 1);
    assert.deepEqual([seen.mode, heroOf(player).mode, player.hero.mode], Array(3).fill(mode));
  }
});

test("a hero out of stamina walks when he is set to run, also for those who watch him", () => {
  const { server, player } = newGame();
  const watcher = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  player.hero.stats.set(STAT.staminaMax, 0);
  updateDerivedStats(server.game, player.hero);
  run(server, [player, watcher], 2);
  const goal = { x: Math.floor(player.hero.at.x) + 20, y: Math.floor(player.hero.at.y) };
  if (moveTo(player.client, goal, true)) player.send("runTo", goal);
  run(server, [player, watcher], 40);
  const seen = watcher.client.players.get(player.hero.guid);
  assert.ok(seen && player.hero.walk && chebyshev(seen.at, player.hero.at) < 1);
  assert.deepEqual([seen.mode, heroOf(player).mode], [PLAYER_MODE.TW, PLAYER_MODE.TW]);
});

test("nobody waits for the layout of a movement, which begins to run once that has come", () => {
  let isHere = false;
  const read = (path: string) => {
    assert.ok(isHere, path);
    return data.read(path);
  };
  const server = sampleServer(data);
  const player = playBothSides({ ...data, hasCome: () => isHere, read }, server, server.createHero(identity));
  run(server, [player], 2);
  assert.equal(heroOf(player).clock.length, 0);
  isHere = true;
  run(server, [player], 1);
  assert.ok(heroOf(player).clock.length > 0);
});

test("a guest learns the game's difficulty, which the list of games doesn't tell", () => {
  const server = createGameServer({ data, seed: 7, difficulty: 1 });
  const guest = playBothSides(data, server, server.createHero(identity));
  assert.equal(guest.client.difficulty, 1);
});

test("a late guest's day is as old as the game, and stays so when his page has slept", () => {
  const { server, player } = newGame();
  run(server, [player], 500);
  const guest = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  run(server, [player, guest], 3);
  assert.deepEqual([gameTick(player.client), gameTick(guest.client)], [503, 503]);
  run(server, [player], 100);
  guest.send("ping", { tick: 1, roundTrip: 0, moduleWord: 0 });
  assert.equal(gameTick(guest.client), 603);
});

test("walks toward people, map objects and ground items end alike on both sides", () => {
  const { server, player } = newGame();
  const smith = person(server, "smith");
  const stash = findUnit(server, "object", ({ row }) => row.operate === "stash");
  for (const [type, { guid }] of [
    [UNIT_TYPE.monster, smith],
    [UNIT_TYPE.object, stash],
  ] as const) {
    assert.equal(moveToUnit(player.client, { type, guid }, true), 1);
    player.send("runToUnit", { type, guid });
    run(server, [player], 500);
    assert.deepEqual(...(places(player) as [unknown, unknown]));
    assert.equal(player.send("interact", { type, guid }), 1, "he stands in reach");
  }
  const [potion] = [...player.hero.items.values()].filter(({ bits }) => bits.mode === ITEM_MODE.belt);
  assert.ok(potion);
  player.send("beltLift", { item: potion.guid });
  player.send("dropCursor", { item: potion.guid });
  const [lying] = onGround(player.client);
  assert.ok(lying && lying.guid === potion.guid);
  moveTo(player.client, subtileOf(smith.at), false);
  player.send("walkTo", subtileOf(smith.at));
  run(server, [player], 400);
  assert.equal(moveToUnit(player.client, { type: UNIT_TYPE.item, guid: lying.guid }, false), -1);
  const named = { type: UNIT_TYPE.item, guid: lying.guid };
  moveTo(player.client, lying.bits, true);
  // The line has held the packet up, so the server's hero is some steps behind.
  run(server, [player], 4);
  player.send("runToUnit", named);
  while (heroOf(player).walk) run(server, [player], 1);
  assert.ok(player.hero.walk);
  assert.equal(player.send("pickUp", named), 1);
  run(server, [player], 100);
  assert.deepEqual(...(places(player) as [unknown, unknown]));
});

function gameBesideSmith() {
  const { server, player } = newGame();
  const smith = person(server, "smith");
  const aside = (x: number) => openSpot(server.game, { x: smith.at.x + x, y: smith.at.y }, 0);
  const standAside = (x: number) => {
    travel(server.game, player.hero, townOf(server.game, 0), aside(x));
    run(server, [player], 1);
  };
  return { server, player, smith, aside, standAside };
}

test("a hero who speaks to somebody in passing stays with him, on both sides", () => {
  const { server, player, smith, aside, standAside } = gameBesideSmith();
  standAside(-15);
  const beyond = subtileOf(aside(15));
  assert.equal(moveTo(player.client, beyond, true), 1);
  player.send("runTo", beyond);
  while (!inReach(player.hero, smith)) run(server, [player], 1);
  assert.ok(heroOf(player).walk, "he is still on his way");
  player.send("interact", { type: UNIT_TYPE.monster, guid: smith.guid });
  run(server, [player], 100);
  assert.deepEqual(...(places(player) as [unknown, unknown]));
  assert.equal(player.send("request", { action: NPC_REQUEST.trade, person: smith.guid, third: 0 }), 1);
});

test("a walk and the use at its end do what was clicked, even when a slow line brings them together", () => {
  const { server, player, smith, aside, standAside } = gameBesideSmith();
  const named = { type: UNIT_TYPE.monster, guid: smith.guid };
  const beyond = subtileOf(aside(-15));
  const clicks = {
    "on his way to him": () => moveToUnit(player.client, named, true) && (() => player.send("runToUnit", named)),
    "in passing": () => moveTo(player.client, beyond, true) && (() => player.send("runTo", beyond)),
  };
  for (const [name, click] of Object.entries(clicks)) {
    standAside(15);
    const arrive = click();
    assert.ok(arrive, name);
    while (chebyshev(subtileOf(heroOf(player).at), subtileOf(smith.at)) > REACH.person) run(server, [player], 1);
    assert.ok(!inReach(player.hero, smith), name);
    arrive();
    player.send("interact", named);
    run(server, [player], 100);
    assert.equal(player.hero.talk?.person, smith, name);
    assert.ok(chebyshev(...(places(player) as [Xy, Xy])) <= REACH_SLACK, name);
    player.send("npcChatEnd", named);
  }
});

test("whoever strikes and then speaks to somebody is heard and sees no jump, though the line stood still meanwhile", () => {
  const { server, player, smith, standAside } = gameBesideSmith();
  const { client, joined } = player;
  standAside(15);
  const { reassignments } = heroOf(player);
  moveToUnit(client, monsterNamed(smith), true);
  for (let i = 0; i < 60; i++) joined.tick();
  skillAt(client, true, subtileOf(smith.at));
  for (let i = 0; i < 20; i++) joined.tick();
  player.send("runToUnit", monsterNamed(smith));
  player.send("leftSkillAt", subtileOf(smith.at));
  player.send("interact", monsterNamed(smith));
  run(server, [player], 100);
  assert.equal(player.hero.talk?.person, smith);
  assert.equal(heroOf(player).reassignments, reassignments);
  assert.ok(chebyshev(...(places(player) as [Xy, Xy])) <= REACH_SLACK);
});

test("after a talk the hero stands where his player sees him, though a slow line has led him there another way", () => {
  const { server, player, smith, aside, standAside } = gameBesideSmith();
  const named = { type: UNIT_TYPE.monster, guid: smith.guid };
  standAside(12);
  const walkAhead = () => {
    do player.joined.tick();
    while (heroOf(player).walk);
  };
  moveTo(player.client, subtileOf(aside(-12)), true);
  walkAhead();
  moveToUnit(player.client, named, true);
  player.send("runToUnit", named);
  for (let i = 0; i < 100; i++) server.tick();
  walkAhead();
  assert.notDeepEqual(...(places(player) as [unknown, unknown]));
  player.send("interact", named);
  run(server, [player], 100);
  assert.deepEqual(...(places(player) as [unknown, unknown]));
});

test("whoever clicks what a friend has just taken comes to where it lay, on both sides", () => {
  const { server, player, aside, standAside } = gameBesideSmith();
  standAside(-15);
  dropItem(server.game, makeItem(server.game, plainItem("hp1", server.game.tables, server.game.random)), aside(-5));
  const potion = findUnit(server, "item");
  run(server, [player], 1);
  moveTo(player.client, subtileOf(potion.at), true);
  remove(server.game, potion);
  player.send("runToUnit", { type: UNIT_TYPE.item, guid: potion.guid });
  run(server, [player], 100);
  assert.deepEqual(places(player), [subtileOf(potion.at), subtileOf(potion.at)]);
});

test("whoever clicks a friend who has just left comes to where he stood, on both sides", () => {
  const { server, player, aside, standAside } = gameBesideSmith();
  const friend = newPlayer(server, "Ulf").hero;
  travel(server.game, friend, townOf(server.game, 0), aside(0));
  standAside(-15);
  const stood = subtileOf(friend.at);
  const named = { type: UNIT_TYPE.player, guid: friend.guid };
  moveToUnit(player.client, named, true);
  travelTo(server.game, friend, CRYPT);
  player.send("runToUnit", named);
  run(server, [player], 100);
  const [there, here] = places(player) as [Xy, Xy];
  assert.deepEqual(there, here);
  assert.ok(chebyshev(here, stood) <= REACH.other);
});

test("what a hero was told before he heard of his journey ends with it, on both sides", () => {
  const { server, player, aside, standAside } = gameBesideSmith();
  const goal = subtileOf(aside(20));
  for (const isBusy of [true, false]) {
    standAside(-15);
    if (isBusy) {
      skillAt(player.client, true, player.hero.at);
      player.send("leftSkillAt", subtileOf(player.hero.at));
    }
    travel(server.game, player.hero, townOf(server.game, 0), aside(-5));
    moveTo(player.client, goal, true);
    player.connection.receive(CLIENT_PACKETS.runTo.compose(goal));
    for (let i = 0; i < 3; i++) server.tick();
    run(server, [player], 50);
    const [there, here] = places(player) as [Xy, Xy];
    assert.deepEqual(there, here);
    assert.ok(chebyshev(here, subtileOf(aside(-5))) < 5, `${isBusy}`);
  }
});

test("a click right after a journey leads to the same place on both sides, however late the server hears of it", () => {
  const { server, player, aside, standAside } = gameBesideSmith();
  const goal = subtileOf(aside(-20));
  for (const delay of [4, 9]) {
    const pass = (tick: () => void) => Array.from({ length: delay }, tick);
    standAside(-15);
    travel(server.game, player.hero, townOf(server.game, 0), aside(-5));
    player.connection.receive(CLIENT_PACKETS.runTo.compose(subtileOf(aside(20))));
    pass(server.tick);
    player.listen();
    const sent = takeSends(player.client);
    moveTo(player.client, goal, true);
    pass(server.tick);
    for (const packet of [...sent, CLIENT_PACKETS.runTo.compose(goal)]) player.connection.receive(packet);
    run(server, [player], 200);
    assert.deepEqual(places(player), [goal, goal], `${delay}`);
  }
});

test("rooms and what stands in them come and go with the hero", () => {
  const { server, player } = newGame();
  const { client } = player;
  travelTo(server.game, player.hero, 2);
  run(server, [player], 1);
  const sees = () => {
    const rooms = player.hero.client?.rooms ?? new Set();
    assert.deepEqual(new Set(client.rooms.keys()), new Set([...rooms].map(({ key }) => key)));
    const seen = [...rooms].flatMap(({ units }) => [...units]);
    const guids = (kind: string) => new Set(seen.filter((unit) => unit.kind === kind).map(({ guid }) => guid));
    assert.deepEqual(new Set(client.monsters.keys()), guids("monster"));
    assert.deepEqual(new Set(client.objects.keys()), guids("object"));
    assert.deepEqual(new Set(client.exits.keys()), guids("exit"));
    assert.deepEqual(new Set(onGround(client).map(({ guid }) => guid)), guids("item"));
  };
  sees();
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  for (let i = 0; i < 12; i++) {
    const goal = openSpot(server.game, { x: player.hero.at.x + 25, y: player.hero.at.y + (i % 2 ? 12 : -9) }, 0);
    moveTo(client, subtileOf(goal), true);
    player.send("runTo", subtileOf(goal));
    run(server, [player], 60, sees);
  }
  const { revision } = client.world;
  travelTo(server.game, player.hero, 40);
  run(server, [player], 1);
  assert.ok(client.world.revision > revision);
  assert.equal(client.world.act, 1);
  sees();
});

test("items stay where the server has them through every operation", () => {
  const { server, player } = newGame();
  const agree = () => {
    const there = [...player.hero.items.values()].map(({ guid, bits }) => [
      guid,
      bits.mode,
      bits.page,
      bits.x,
      bits.bodyLoc,
    ]);
    const here = heldBy(player.client, player.hero.guid);
    assert.deepEqual(
      here.map(({ guid, bits }) => [guid, bits.mode, bits.page, bits.x, bits.bodyLoc]).sort(),
      there.sort(),
    );
  };
  agree();
  const weapon = [...player.hero.items.values()].find(({ bits }) => bits.bodyLoc === BODY_LOC.rightArm);
  assert.ok(weapon);
  const { guid: item } = weapon;
  const steps = [
    () => player.send("unequip", { bodyLoc: BODY_LOC.rightArm }),
    () => player.send("toGrid", { item, x: 6, y: 0, page: ITEM_PAGE.inventory }),
    () => player.send("fromGrid", { item }),
    () => player.send("equip", { item, bodyLoc: BODY_LOC.rightArm }),
    () => player.send("swapWeapons", {}),
    () => player.send("swapWeapons", {}),
  ];
  for (const [i, step] of steps.entries()) {
    assert.equal(step(), 1, `step ${i}`);
    agree();
  }
  run(server, [player], 2);
  agree();
});

test("a hero dies, respawns in the town and recovers his items from his corpse", () => {
  const { server, player } = newGame();
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  const field = server.game.ground.levels.get(2);
  assert.ok(field);
  travel(server.game, player.hero, field, openSpot(server.game, husk.at, 2));
  player.hero.stats.set(STAT.life, 256);
  holdState(server.game, player.hero, "warmed", 1e9);
  run(server, [player], 1);
  player.hero.direction = heroOf(player).direction = 24;
  const modes = new Set<number>();
  run(server, [player], 25 * 60, () => modes.add(heroOf(player).mode));
  assert.ok(modes.has(PLAYER_MODE.DT) && modes.has(PLAYER_MODE.DD), [...modes].join());
  assert.equal(heroOf(player).states.size, 0, "nothing glows on him any more");
  assert.equal(moveTo(player.client, { x: 0, y: 0 }, false), 0, "the fallen don't move");
  const [corpse] = player.client.corpses.keys();
  assert.ok(corpse);
  assert.equal(player.client.players.get(corpse)?.direction, heroOf(player).direction, "it lies as he fell");
  assert.equal(
    heldBy(player.client, player.hero.guid).some(({ bits }) => bits.mode === ITEM_MODE.worn),
    false,
  );
  assert.match(player.client.news.events.map(({ text }) => text).join("\n"), /Tova was slain by (Husk|Cinder)/);

  player.send("respawn", {});
  run(server, [player], 2);
  assert.equal(heroOf(player).mode, PLAYER_MODE.TN);
  assert.deepEqual(...(places(player) as [unknown, unknown]));
  assert.equal(player.client.corpses.size, 0, "his corpse is out of sight");
});

test("a hireling's life is the same on both sides after a draught, and a friend sees it too", () => {
  const { server, player } = newGame();
  const friend = playBothSides(data, server, server.createHero({ ...identity, name: "Ulf" }));
  const { game } = server;
  player.hero.stats.set(STAT.gold, 3000);
  hire(game, player.hero, makeOffers(game, player.hero)[0]);
  const guard = player.hero.hireling?.unit;
  assert.ok(guard);
  guard.life = 1;
  hirelingHurt(guard);
  const potion = [...player.hero.items.values()].find(({ bits }) => bits.mode === ITEM_MODE.belt);
  const shares = () => {
    player.listen();
    const { monsters, people } = player.client;
    const told = people.pets.get(guard.guid)?.stats;
    return [monsters.get(guard.guid)!.life / 128, told!.get(STAT.life)! / told!.get(STAT.lifeMax)!];
  };
  const before = shares();
  player.send("useBeltItem", { item: potion!.guid, onHireling: 1 });
  for (const [i, share] of shares().entries()) {
    assert.ok(share > before[i]! && Math.abs(share - guard.life / guard.lifeMax) < 0.02);
  }
  friend.listen();
  const { monsters, people } = friend.client;
  const { name } = player.hero.hireling!;
  assert.deepEqual([people.pets.get(guard.guid)?.name, monsters.get(guard.guid)?.life], [name, lifeByte(guard)]);
});

test("an attack is shown at once, and its result when the server sends it", () => {
  const { server, player } = newGame();
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  const field = server.game.ground.levels.get(2);
  assert.ok(field);
  travel(server.game, player.hero, field, openSpot(server.game, husk.at, 1));
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  run(server, [player], 1);
  const named = { type: UNIT_TYPE.monster, guid: husk.guid };
  for (let i = 0; i < 80 && husk.life > 0; i++) {
    assert.equal(skillOnUnit(player.client, true, named), 1);
    player.send("leftSkillOnUnit", named);
    assert.deepEqual([heroOf(player).mode, player.client.lastAction], [PLAYER_MODE.A1, LOCAL_ACTION.onUnit]);
    run(server, [player], 15);
  }
  assert.equal(husk.life, 0);
  assert.equal(player.client.monsters.get(husk.guid)?.life, 0);
  assert.equal(skillOnUnit(player.client, true, named), 0, "the dead are left in peace");
  assert.ok(player.client.stats.get(STAT.experience));
});

test("a press is one blow on both sides, however long it lasts, and a button that stays down goes on", () => {
  const { server, player } = newGame();
  const point = subtileOf(player.hero.at);
  const press = (heldTicks: number) => {
    const blows = { client: new Set<number>(), server: new Set<number>() };
    const order = (held: boolean) => {
      if (skillAt(player.client, true, point)) player.send(held ? "leftSkillHeldAt" : "leftSkillAt", point);
    };
    order(false);
    let left = heldTicks;
    run(server, [player], 60, () => {
      if (left-- > 0) order(true);
      blows.client.add(player.client.busyUntil);
      blows.server.add(player.hero.busyUntil);
    });
    return [blows.client.size, blows.server.size];
  };
  for (const heldTicks of [0, 1, 3, 6, 8]) assert.deepEqual(press(heldTicks), [1, 1], `held for ${heldTicks} ticks`);
  for (const heldTicks of [12, 14, 20]) assert.deepEqual(press(heldTicks), [2, 2], `held for ${heldTicks} ticks`);
  assert.deepEqual(press(50), [4, 4]);
});

test("with both buttons held the hero stands and strikes on the server too, though it heard of the first blow late", () => {
  for (const isFoe of [false, true]) {
    const { server, player } = newGame();
    const point = subtileOf(player.hero.at);
    const goal = { x: point.x, y: point.y - 9 };
    const farOff = monsterNamed(person(server, "smith"));
    const walk = () =>
      isFoe
        ? moveToUnit(player.client, farOff, true) && player.send("runToUnit", farOff)
        : moveTo(player.client, goal, true) && player.send("runTo", goal);
    skillAt(player.client, true, point);
    run(server, [player], 2);
    player.send("leftSkillAt", point);
    run(server, [player], 60, () => {
      walk();
      if (skillAt(player.client, true, point)) player.send("leftSkillHeldAt", point);
      assert.deepEqual(places(player), [point, point]);
    });
  }
});

test("two quick right clicks are two spells on both sides, also while the left button leads the hero or strikes", () => {
  const cases: readonly ((tick: number) => boolean | null)[] = [
    () => false,
    () => true,
    // While the second spell waits, a foe falls, or comes within reach.
    (tick) => tick < 20,
    (tick) => tick >= 20,
    // The page repeats nothing while the second click waits for a new skill.
    (tick) => (tick > 13 && tick <= 17 ? null : true),
  ];
  for (const strikesAt of cases) {
    const { server, player } = newGame();
    const { x, y } = subtileOf(player.hero.at);
    setSkillLevel(server.game, player.hero, EMBER, 1);
    player.send("selectSkill", { skill: EMBER, owner: NOBODY });
    run(server, [player], 2);
    const spells = { client: new Set<unknown>(), server: new Set<unknown>() };
    let ticks = 0;
    run(server, [player], 60, () => {
      const goal = { x, y: y - 9 };
      const strikes = strikesAt(ticks);
      if (strikes && skillAt(player.client, true, goal)) player.send("leftSkillHeldAt", goal);
      if (strikes === false && moveTo(player.client, goal, true)) player.send("runTo", goal);
      const isClick = [10, 17].includes(ticks++);
      if (isClick && skillAt(player.client, false, goal)) player.send("rightSkillAt", goal);
      for (const missile of player.client.missiles) spells.client.add(missile);
      for (const missile of server.game.missiles) spells.server.add(missile);
    });
    assert.deepEqual([spells.client.size, spells.server.size], [2, 2]);
  }
});

test("a held spell that takes the place of a walk does so on the server too, though packets come late", () => {
  // The first spell comes late, or those after the walk.
  for (const [from, to] of [
    [0, 8],
    [10, 25],
  ] as const) {
    const { server, player } = newGame();
    const { x, y } = subtileOf(player.hero.at);
    const goal = { x, y: y + 9 };
    setSkillLevel(server.game, player.hero, EMBER, 1);
    player.send("selectSkill", { skill: EMBER, owner: NOBODY });
    run(server, [player], 2);
    let late: (() => void)[] = [];
    let ticks = 0;
    run(server, [player], 60, () => {
      if (ticks === 9 && moveTo(player.client, goal, true)) late.push(() => player.send("runTo", goal));
      if (ticks < 15 && skillAt(player.client, false, goal)) late.push(() => player.send("rightSkillHeldAt", goal));
      ticks++;
      if (ticks > from && ticks < to) return;
      for (const arrive of late) arrive();
      late = [];
    });
    assert.deepEqual(places(player), [
      { x, y },
      { x, y },
    ]);
  }
});

test("a hero whom the server puts back after the line stood still stays there on both sides", () => {
  const { server, player } = newGame();
  const { x, y } = subtileOf(player.hero.at);
  setSkillLevel(server.game, player.hero, EMBER, 1);
  player.send("selectSkill", { skill: EMBER, owner: NOBODY });
  run(server, [player], 2);
  const late: (() => void)[] = [];
  const wait = () => {
    for (let i = 0; i < 40; i++) {
      player.joined.tick();
      for (const packet of takeSends(player.client)) late.push(() => player.connection.receive(packet));
    }
  };
  const runTo = (goal: Xy) => {
    if (moveTo(player.client, goal, true)) late.push(() => player.send("runTo", goal));
    wait();
  };
  runTo({ x, y: y + 9 });
  if (skillAt(player.client, false, { x, y })) late.push(() => player.send("rightSkillAt", { x, y }));
  wait();
  runTo({ x: x - 9, y: y + 9 });
  for (const arrive of late) arrive();
  run(server, [player], 60);
  assert.deepEqual(...(places(player) as [unknown, unknown]));
});

test("a portal asked for in the town goes to the server once, and the hero stands still", () => {
  const { server, player } = newGame();
  const point = subtileOf(player.hero.at);
  player.send("selectSkill", { skill: PORTAL, owner: NOBODY });
  run(server, [player], 2);
  const orders = Array.from({ length: 5 }, () => {
    const isSent = skillAt(player.client, false, point) === 1;
    if (isSent) player.send("rightSkillAt", point);
    run(server, [player], 1);
    return isSent;
  });
  assert.deepEqual(orders, [true, false, false, false, false]);
  assert.deepEqual([player.client.busyUntil, player.hero.busyUntil], [0, 0]);
});

test("a second press during a blow is a second blow", () => {
  const { server, player } = newGame();
  const point = subtileOf(player.hero.at);
  const blows = new Set<number>();
  for (const wait of [3, 60]) {
    assert.equal(skillAt(player.client, true, point), 1);
    player.send("leftSkillAt", point);
    run(server, [player], wait, () => blows.add(player.client.busyUntil).add(player.hero.busyUntil));
  }
  assert.equal(blows.size, 2);
});

test("a click on an enemy strikes him, also when he has walked on, and asks him for no trade", () => {
  const { server, player } = newGame();
  const victim = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  const { hero } = victim;
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  const field = server.game.ground.levels.get(2);
  assert.ok(field);
  for (const each of [player, victim]) each.hero.stats.set(STAT.level, 9);
  player.send("relation", { relation: RELATION.hostile, on: 1, guid: hero.guid });
  for (const unit of server.game.units.values()) if (unit.kind === "monster") unit.busyUntil = 1e9;
  for (const each of [player, victim])
    travel(server.game, each.hero, field, openSpot(server.game, husk.at, each === player ? 1 : 9));
  run(server, [player, victim], 2);

  const life = hero.stats.get(STAT.life) ?? 0;
  let least = life;
  clickPlayer(player.client, hero.guid, true);
  const goal = { x: Math.floor(hero.at.x) + 12, y: Math.floor(hero.at.y) };
  if (moveTo(victim.client, goal, true)) victim.send("runTo", goal);
  run(server, [player, victim], 150, () => (least = Math.min(least, hero.stats.get(STAT.life) ?? 0)));
  assert.ok(least < life, "he was hit");
  assert.deepEqual([player.hero.social.trade, hero.social.trade], [null, null]);
  assert.deepEqual(...(places(player) as [unknown, unknown]));

  hero.stats.set(STAT.gold, 1e5);
  hire(server.game, hero, makeOffers(server.game, hero)[0]);
  run(server, [player, victim], 2);
  assert.ok(hero.hireling?.unit);
  const guard = monsterNamed(hero.hireling.unit);
  assert.deepEqual([skillOnUnit(player.client, true, guard), player.send("leftSkillOnUnit", guard)], [1, 1]);
});

test("a missile ends at the enemy whom it strikes, for both of them", () => {
  const { server, player } = newGame();
  const victim = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  const field = server.game.ground.levels.get(2);
  assert.ok(field);
  for (const unit of server.game.units.values()) if (unit.kind === "monster") remove(server.game, unit);
  setSkillLevel(server.game, player.hero, EMBER, 1);
  for (const { hero } of [player, victim]) hero.stats.set(STAT.level, 9);
  player.send("relation", { relation: RELATION.hostile, on: 1, guid: victim.hero.guid });
  travel(server.game, player.hero, field, openSpot(server.game, { x: 4290, y: 4150 }, 1));
  travel(server.game, victim.hero, field, openSpot(server.game, { x: 4297, y: 4150 }, 1));
  player.send("selectSkill", { skill: EMBER, owner: NOBODY });
  run(server, [player, victim], 2);
  const target = { type: UNIT_TYPE.player, guid: victim.hero.guid };
  skillOnUnit(player.client, false, target);
  assert.equal(player.client.lastAction, 0, "a spell swings no weapon");
  player.send("rightSkillOnUnit", target);
  const inFlight = () => [server.game, player.client, victim.client].map(({ missiles }) => missiles.size);
  run(server, [player, victim], 9);
  assert.deepEqual(inFlight(), [1, 1, 1]);
  run(server, [player, victim], 5);
  assert.deepEqual(inFlight(), [0, 0, 0]);
});

test("a shot that kills ends at its victim, and is heard there", () => {
  const { server, player } = newGame();
  const { game } = server;
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  for (const unit of game.units.values()) if (unit.kind === "monster" && unit !== husk) remove(game, unit);
  travel(game, player.hero, game.ground.levels.get(2)!, openSpot(game, { x: husk.at.x + 6, y: husk.at.y }, 0));
  setSkillLevel(game, player.hero, EMBER, 1);
  player.send("selectSkill", { skill: EMBER, owner: NOBODY });
  run(server, [player], 2);
  husk.life = 1;
  skillOnUnit(player.client, false, monsterNamed(husk));
  player.send("rightSkillOnUnit", monsterNamed(husk));
  for (let i = 0; i < 30 && husk.life > 0; i++) run(server, [player], 1);
  const heard = player.client.news.missileSounds.map(({ soundRow }) => data.table("Sounds").text(soundRow, "Sound"));
  const body = player.client.monsters.get(husk.guid)!;
  assert.deepEqual([husk.life, [...player.client.missiles].map(({ at }) => at), heard], [0, [body.at], ["bolt_hit"]]);
  run(server, [player], 1);
  assert.equal(player.client.missiles.size, 0);
});

test("a blow is struck from where the player sees his hero, though a slow line left him on his way on the server", () => {
  const { server, player } = newGame();
  const husk = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  const field = server.game.ground.levels.get(2);
  assert.ok(field);
  for (const unit of server.game.units.values()) if (unit.kind === "monster") unit.busyUntil = 1e9;
  travel(server.game, player.hero, field, openSpot(server.game, husk.at, 6));
  run(server, [player], 2);
  const foe = monsterNamed(husk);
  moveToUnit(player.client, foe, true);
  while (heroOf(player).walk) player.joined.tick();
  player.send("runToUnit", foe);
  skillOnUnit(player.client, true, foe);
  player.send("leftSkillOnUnit", foe);
  run(server, [player], 50);
  assert.ok(inReach(player.hero, husk));
  assert.deepEqual(...(places(player) as [unknown, unknown]));
});

test("each blow on the way stops the hero where his player sees him, though a slow line had held his walk up", () => {
  const { server, player } = newGame();
  const { x, y } = subtileOf(player.hero.at);
  const goal = { x: x + 12, y };
  const { reassignments } = heroOf(player);
  for (let blow = 0; blow < 3; blow++) {
    moveTo(player.client, goal, true);
    for (let i = 0; i < 5; i++) player.joined.tick();
    player.send("runTo", goal);
    skillAt(player.client, true, goal);
    player.send("leftSkillAt", goal);
    run(server, [player], 15);
    const [there, here] = places(player);
    assert.deepEqual(there, here);
    assert.ok(here!.x > x);
  }
  assert.equal(heroOf(player).reassignments, reassignments, "and the server never puts him back");
});

test("whoever stops on his way to strike faces his target and is seen to strike, also for those who watch him", () => {
  const { server, player } = newGame();
  const watcher = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  const { x, y } = subtileOf(player.hero.at);
  for (const [dx, dy] of [
    [12, 5],
    [5, 12],
  ] as const) {
    moveTo(player.client, { x: x + dx, y: y + dy }, true);
    // The order takes its time, and he stops a step further on than at the server.
    run(server, [player, watcher], 2);
    player.send("runTo", { x: x + dx, y: y + dy });
    run(server, [player, watcher], 7);
    skillAt(player.client, true, { x: x - dx, y: y - dy });
    player.send("leftSkillAt", { x: x - dx, y: y - dy });
    const seen = watcher.client.players.get(player.hero.guid);
    const strikesAt: number[] = [];
    let struck = 0;
    run(server, [player, watcher], 20, () => {
      if (seen?.mode === PLAYER_MODE.A1) strikesAt.push(seen.at.x);
      if (heroOf(player).mode === PLAYER_MODE.A1) struck++;
    });
    assert.equal(seen?.direction, heroOf(player).direction);
    assert.ok(
      struck > 1 && Math.abs(strikesAt.length - struck) <= 1,
      `he strikes for ${struck} ticks, and is seen to for ${strikesAt.length}`,
    );
    assert.equal(new Set(strikesAt).size, 1, "he doesn't slide");
  }
});

test("a hero walks through the town's gate without a stumble", () => {
  const { server, player } = newGame();
  const gate = { x: 4160, y: 4070 };
  travel(server.game, player.hero, townOf(server.game, 0), { x: gate.x - 8.5, y: gate.y + 0.5 });
  run(server, [player], 2);
  const goal = { ...gate, x: gate.x + 8 };
  moveTo(player.client, goal, false);
  player.send("walkTo", goal);
  const steps = new Map<number, number>();
  run(server, [player], 50, () => steps.set(heroOf(player).mode, heroOf(player).clock.since));
  assert.deepEqual([...steps.keys()], [PLAYER_MODE.TW, PLAYER_MODE.WL]);
  assert.equal(new Set(steps.values()).size, 1);
});

test("a hero whom a resting pointer leads keeps his facing, also for those who watch him", () => {
  const { server, player } = newGame();
  const watcher = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  const players = [player, watcher];
  player.hero.stats.set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  for (const { hero } of players) travelTo(server.game, hero, FIELD);
  const field = server.game.ground.levels.get(FIELD);
  assert.ok(field);
  const start = { ...player.hero.at };
  for (let i = 0; i < 24; i++) {
    travel(server.game, player.hero, field, start);
    run(server, players, 2);
    const hero = heroOf(player);
    const [dx, dy] = [4 * Math.cos((i * Math.PI) / 12), 4 * Math.sin((i * Math.PI) / 12)];
    const facings = players.map((): number[] => []);
    for (let tick = 0; tick < 30; tick++) {
      const goal = { x: Math.floor(hero.at.x + dx), y: Math.floor(hero.at.y + dy) };
      if (moveTo(player.client, goal, false)) player.send("walkTo", goal);
      run(server, players, 1);
      players.forEach(({ client }, n) => void facings[n]?.push(client.players.get(hero.guid)?.direction ?? -1));
    }
    assert.deepEqual(
      facings.map((seen) => new Set(seen).size),
      [1, 1],
    );
  }
});

test("a hireling and the monsters after a hero are seen where they are, and don't halt on the way", () => {
  const { server, player } = newGame();
  const { hero, client } = player;
  hero.stats.set(STAT.gold, 1e4).set(STAT.lifeMax, 1e8).set(STAT.life, 1e8);
  hire(server.game, hero, makeOffers(server.game, hero)[0]);
  travelTo(server.game, hero, FIELD);
  run(server, [player], 2);
  const lastWalked = new Map<number, number>();
  /** Whoever comes into sight on his way is first put in the middle of his subtile. */
  const inStep = new Set<object>();
  let [farthest, halts, blows] = [0, 0, 0];
  for (let i = 0; i < 40; i++) {
    const goal = { x: Math.floor(hero.at.x) + ((i * 37) % 25) - 12, y: Math.floor(hero.at.y) + ((i * 53) % 25) - 12 };
    if (moveTo(client, goal, false)) player.send("walkTo", goal);
    run(server, [player], 40, () => {
      for (const monster of client.monsters.values()) {
        const { guid, at, mode } = monster;
        const away = chebyshev(server.game.units.get(guid)?.at ?? at, at);
        if (away < 0.01) inStep.add(monster);
        if (inStep.has(monster)) farthest = Math.max(farthest, away);
        if (mode === MONSTER_MODE.A1) blows++;
        if (mode !== MONSTER_MODE.WL) continue;
        const stood = client.tick - (lastWalked.get(guid) ?? 0) - 1;
        if (stood > 0 && stood < 8) halts++;
        lastWalked.set(guid, client.tick);
      }
    });
  }
  assert.notEqual(blows, 0);
  // Packets name whole subtiles: a monster that comes into sight on its way may be half of one off.
  assert.ok(farthest <= 0.5, `the two sides were ${farthest} apart`);
  assert.equal(halts, 0);
});

test("a struck monster is seen to flinch", () => {
  const { server, player } = newGame();
  travelTo(server.game, player.hero, FIELD);
  run(server, [player], 2);
  const husk = findUnit(server, "monster", ({ guid, row }) => row.killable && player.client.monsters.has(guid));
  husk.life = 1e6;
  const seen = new Set<number | undefined>();
  for (let i = 0; i < 20; i++) {
    hurtMonster(server.game, husk, 1, null, 0);
    run(server, [player], 9, () => seen.add(player.client.monsters.get(husk.guid)?.mode));
  }
  assert.ok(seen.has(MONSTER_MODE.GH), "it never flinched");
});

test("an idle hero flinches at a hard blow and blocks with his shield, and one on his way isn't held up", () => {
  const { server, player } = newGame();
  const { hero, client } = player;
  const shield = makeItem(server.game, plainItem("shd", server.game.tables, server.game.random));
  receiveItem(server.game, hero, shield, wornAt(BODY_LOC.leftArm));
  const husk = findUnit(server, "monster", ({ row }) => row.killable);
  /** Returns the modes that he is seen in while he is struck. */
  const seenUnder = (strike: () => void): number[] => {
    const seen = new Set<number>();
    for (let i = 0; i < 12; i++) {
      hero.stats.set(STAT.life, 50 * 256);
      strike();
      run(server, [player], 9, () => seen.add(heroOf(player).mode));
    }
    return [...seen].sort((a, b) => a - b);
  };
  const hardBlow = () => hurtHero(server.game, hero, 20, husk.row.classId, 1);
  assert.deepEqual(seenUnder(hardBlow), [PLAYER_MODE.GH, PLAYER_MODE.TN]);
  hero.derivedStats = new Map(hero.derivedStats).set(STAT.defence, 1e9);
  const missed = seenUnder(() => monsterStrikes(server.game, { ...husk, damage: [0, 0] }, hero));
  assert.deepEqual(missed, [PLAYER_MODE.TN, PLAYER_MODE.BL]);
  const goal = { x: Math.floor(hero.at.x) + 40, y: Math.floor(hero.at.y) };
  moveTo(client, goal, false);
  // The server hasn't heard of the walk yet.
  hardBlow();
  player.send("walkTo", goal);
  assert.deepEqual(seenUnder(hardBlow), [PLAYER_MODE.TW]);
});

test("a watcher hears the weapon that a hero swings", () => {
  const { server, player } = newGame();
  const watcher = playBothSides(data, server, server.createHero({ ...identity, name: "Odo" }));
  const swings = () => {
    watcher.client.news.effects.length = 0;
    player.send("leftSkillAt", { x: 0, y: 0 });
    run(server, [player, watcher], 20);
    return watcher.client.news.effects.filter(({ kind }) => kind === UNIT_FX_KIND.weaponSwing).length;
  };
  const armed = swings();
  player.send("unequip", { bodyLoc: BODY_LOC.rightArm });
  run(server, [player, watcher], 2);
  assert.deepEqual([armed, swings()], [1, 0]);
});

test("a draught and a deal are heard, but not a deal that comes to nothing", () => {
  const { server, player, smith, standAside } = gameBesideSmith();
  standAside(2);
  const coins = data.table("Sounds").find("Sound", "gold");
  const heard = () =>
    player.client.news.events.splice(0).flatMap(({ op, a, c }) => {
      if (op === SESSION_EVENT.unitSound) return c;
      return op === SESSION_EVENT.interfaceSound ? a : [];
    });
  const potion = [...player.hero.items.values()].find(({ bits }) => bits.mode === ITEM_MODE.belt);
  player.send("useBeltItem", { item: potion!.guid, onHireling: 0 });
  assert.deepEqual(heard(), [VOICE.drinks]);

  player.send("interact", monsterNamed(smith));
  player.send("npcChatStart", monsterNamed(smith));
  player.send("request", { action: NPC_REQUEST.trade, person: smith.guid, third: 0 });
  for (const gold of [0, 5000]) {
    player.hero.stats.set(STAT.gold, gold);
    sendStats(player.hero);
    const [ware] = player.hero.talk!.goods.keys();
    player.send("buy", { person: smith.guid, item: ware!, deal: 0, cost: 0 });
    assert.deepEqual(heard(), gold > 0 ? [coins] : []);
  }
  run(server, [player], 1);
  player.send("repair", { person: smith.guid, item: 0, mode: 0, durability: REPAIR_ALL });
  assert.deepEqual(heard(), [], "nothing to mend");
});

test("a blow's sparks fly from the body, also from one that crawls on the ground", () => {
  const { server, player } = newGame();
  const { game } = server;
  const sparks = ["husk", "cinder"].map((name) => {
    const foe = makeMonster(game, game.tables.monsters.find((row) => row?.name === name)!, {});
    place(game, foe, player.hero.at);
    run(server, [player], 1);
    hurtMonster(game, foe, 1, player.hero, HIT_CLASS.blade);
    run(server, [player], 1);
    const { row } = player.client.news.effects.findLast(({ kind }) => kind === UNIT_FX_KIND.overlay)!;
    return data.table("Overlay").text(row, "Filename");
  });
  assert.deepEqual(sparks, ["hitspark", "lowspark"]);
});

test("an assassin's cast is a sound event, since the page leaves it out of the hero's own sounds", () => {
  const server = sampleServer(data);
  const player = playBothSides(data, server, server.createHero({ ...identity, playerClass: PLAYER_CLASS.Assassin }));
  setSkillLevel(server.game, player.hero, QUICK_STEP, 1);
  player.send("selectSkill", { skill: QUICK_STEP, owner: NOBODY });
  run(server, [player], 2);
  player.client.news.effects.length = 0;
  skillAt(player.client, false, player.hero.at);
  const sounds = player.client.news.effects.filter(({ kind }) => kind !== UNIT_FX_KIND.overlay);
  const shout = data.table("Sounds").find("Sound", "shout");
  assert.deepEqual(
    sounds.map(({ kind, row, delay }) => [kind, row, delay]),
    [[UNIT_FX_KIND.soundEvent, SOUND_EVENT.skillStart, shout]],
  );
});

test("a hero is drawn as a husk for as long as the state of his skill holds", () => {
  const { server, player } = newGame();
  const form = () => playerForm(player.client, heroOf(player));
  assert.equal(form(), null);
  holdState(server.game, player.hero, server.game.tables.skills[61]?.with ?? "", 10);
  run(server, [player], 5);
  assert.deepEqual([form()?.code, form()?.mode], ["HU", MONSTER_MODE.NU]);
  run(server, [player], 10);
  assert.equal(form(), null);
});

test("a hero in a husk's shape takes steps as fast as he goes, which is faster than a husk", () => {
  const { server, player } = newGame();
  const { tables, monsterPace } = player.client.staticData;
  holdState(server.game, player.hero, tables.skills[61]?.with ?? "", 100);
  const { x, y } = subtileOf(player.hero.at);
  const gaits = [false, true].map((runs) => {
    moveTo(player.client, { x: x + 9, y: runs ? y : y + 5 }, runs);
    run(server, [player], 3);
    return playerForm(player.client, heroOf(player));
  });
  assert.deepEqual(
    gaits.map((form) => form?.mode),
    [MONSTER_MODE.WL, MONSTER_MODE.RN],
  );
  assert.ok((gaits[0]?.animSpeed ?? 0) > monsterPace(5, MONSTER_MODE.WL).step);
});

test("an aura lasts for as long as the right hand holds it", () => {
  const { server, player } = newGame();
  setSkillLevel(server.game, player.hero, AURA, 1);
  const statesWith = (skill: number) => {
    player.send("selectSkill", { skill, owner: NOBODY });
    player.send("rightSkillAt", subtileOf(player.hero.at));
    run(server, [player], 20);
    return heroOf(player).states.size;
  };
  assert.deepEqual([statesWith(AURA), statesWith(0)], [1, 0]);
});

test("a roof lifts for a hero inside its house or hidden behind it", () => {
  const { tiles } = newGame().player.client.staticData;
  const house = tiles.houseAt({ x: 4097, y: 4047 });
  assert.ok(house >= 0);
  const [inside, behind, farBehind, before] = [4047, 4037, 4027, 4057].map((y) => ({ x: 4093, y }));
  assert.deepEqual([inside!, behind!, farBehind!, before!].map(tiles.liftedRoofAt), [house, house, -1, -1]);
  assert.equal(tiles.houseAt(behind!), -1);
});
