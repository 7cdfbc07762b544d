/** Chat and parties. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { PARTY_ACTION, RELATION } from "../../../site/engine/packets/client-packets.ts";
import { CHAT_KIND, EVENT_LINE, RELATION_FLAG, RELATION_NOTICE } from "../../../site/engine/packets/server-packets.ts";
import { newPlayer, type Player } from "../../testing/player.ts";
import { sampleGameData, sampleServer } from "../../testing/sample-game.ts";
import { subtile, type Unit } from "../game.ts";
import { gainExperience } from "../heroes.ts";
import { openPortal, travelTo } from "../travel.ts";
import { PARTY_STATE } from "./parties.ts";
import { relationTo } from "./relations.ts";

const data = await sampleGameData();

function twoPlayers() {
  const server = sampleServer(data);
  const [tova, odo] = [newPlayer(server, "Tova"), newPlayer(server, "Odo", { playerClass: 1 })];
  tova.receive();
  return { server, tova, odo };
}
const notices = (player: Player) =>
  player.receiveOnly("eventLine").map(({ kind, detail }) => (kind === EVENT_LINE.relation ? detail : `kind ${kind}`));

test("whoever joins or travels gets a walkable spot near the others, and a portal opens beside them", () => {
  const [TOWN, FIELD] = [1, 2];
  const { server, tova } = twoPlayers();
  const { game } = server;
  for (const name of ["Ada", "Bo", "Cy", "Dag", "Eli", "Fen"]) newPlayer(server, name);
  const heroes = [...game.heroes];
  const assertApart = (units: readonly Unit[]) => {
    const spots = units.map(subtile);
    for (const [i, { x, y }] of spots.entries()) {
      assert.ok(!game.ground.isBlocked(x, y));
      if (i === 0) continue;
      const nearest = Math.min(...spots.slice(0, i).map((other) => Math.hypot(other.x - x, other.y - y)));
      assert.ok(nearest >= 3 && nearest < 6, `number ${i} stands ${nearest} from the nearest`);
    }
  };
  assertApart(heroes);
  for (const hero of heroes) travelTo(game, hero, FIELD);
  assertApart(heroes);

  const home = heroes.filter((hero) => hero !== tova.hero);
  for (const hero of home) travelTo(game, hero, TOWN);
  assert.equal(openPortal(game, tova.hero), "done");
  assertApart([...home, tova.hero.portal!.ends[1]]);
});

test("chat from a silenced player is not delivered", () => {
  const { tova, odo } = twoPlayers();
  const say = (kind: number, name: string) => odo.send("chat", { kind, language: 0, text: "hello", name });
  const received = () => tova.receiveOnly("chat").map(({ text }) => text);
  say(CHAT_KIND.said, "");
  say(CHAT_KIND.whisper, "tova");
  assert.deepEqual(received(), ["hello", "hello"]);

  tova.send("relation", { relation: RELATION.hear, on: 1, guid: odo.hero.guid });
  assert.deepEqual(
    tova.receiveOnly("relation").map(({ flags }) => flags),
    [RELATION_FLAG.mute],
  );
  say(CHAT_KIND.said, "");
  odo.send("overheadLine", { kind: 0, language: 0, text: "hello", name: "" });
  odo.receive();
  say(CHAT_KIND.whisper, "Tova");
  assert.deepEqual(received(), []);
  assert.deepEqual(notices(odo), [`kind ${EVENT_LINE.notListening}`]);
});

test("all players hear of a hero's new level, and keep their order and how he stands to their party", () => {
  const { server, tova, odo } = twoPlayers();
  tova.send("party", { action: PARTY_ACTION.invite, guid: odo.hero.guid });
  odo.receive();
  gainExperience(server.game, tova.hero, server.game.tables.experience[8] ?? 0);
  assert.deepEqual(
    odo.receiveOnly("roster").map(({ name, level, partyState }) => [name, level, partyState]),
    [
      ["Tova", 9, PARTY_STATE.invitesMe],
      ["Odo", 1, PARTY_STATE.none],
    ],
  );
});

test("a party is offered, joined and left, and a corpse lent to a friend", () => {
  const { tova, odo } = twoPlayers();
  const ask = (player: Player, action: number, other: Player) =>
    player.send("party", { action, guid: other.hero.guid });
  assert.equal(ask(odo, PARTY_ACTION.accept, tova), 0, "he wasn't invited");
  ask(tova, PARTY_ACTION.invite, odo);
  ask(odo, PARTY_ACTION.accept, tova);
  assert.equal(tova.hero.social.party, odo.hero.social.party);
  assert.deepEqual(
    [notices(tova), notices(odo)],
    [[RELATION_NOTICE.joinedParty], [RELATION_NOTICE.invites, RELATION_NOTICE.allied]],
  );
  odo.send("relation", { relation: RELATION.loot, on: 1, guid: tova.hero.guid });
  ask(tova, PARTY_ACTION.leave, tova);
  assert.deepEqual([tova.hero.social.party, odo.hero.social.party], [null, null]);
  assert.deepEqual([notices(tova), notices(odo)], [[RELATION_NOTICE.lootHer], [RELATION_NOTICE.leftParty]]);
});

test("two who invited each other at once can part and invite each other again", () => {
  const { tova, odo } = twoPlayers();
  const ask = (player: Player, action: number, other: Player) =>
    player.send("party", { action, guid: other.hero.guid });
  ask(tova, PARTY_ACTION.invite, odo);
  ask(odo, PARTY_ACTION.invite, tova);
  ask(odo, PARTY_ACTION.accept, tova);
  ask(odo, PARTY_ACTION.leave, odo);
  for (const [player, other] of [
    [tova, odo],
    [odo, tova],
  ] as const) {
    assert.equal(player.receiveOnly("partyState").at(-1)?.state, PARTY_STATE.none);
    assert.equal(ask(player, PARTY_ACTION.invite, other), 1);
    assert.equal(ask(player, PARTY_ACTION.cancel, other), 1);
  }
});

test("who may not declare hostility hears how he stands to the other", () => {
  const { tova, odo } = twoPlayers();
  tova.send("relation", { relation: RELATION.loot, on: 1, guid: odo.hero.guid });
  tova.receive();
  assert.equal(tova.send("relation", { relation: RELATION.hostile, on: 1, guid: odo.hero.guid }), 0);
  assert.deepEqual(tova.receiveOnly("relation"), [
    { guid: tova.hero.guid, other: odo.hero.guid, flags: RELATION_FLAG.loot },
  ]);
});

test("the boxes of the party screen show what holds, however fast they are clicked", () => {
  const { tova, odo } = twoPlayers();
  const taken = new Set<number>();
  for (let on = 1; taken.size < 2; on = 1 - on) {
    taken.add(tova.send("relation", { relation: RELATION.loot, on, guid: odo.hero.guid }));
    assert.equal(tova.receiveOnly("relation").at(-1)?.flags, relationTo(tova.hero, odo.hero));
  }
});

test("who can't invite a player or accept an invitation hears why", () => {
  const { server, tova, odo } = twoPlayers();
  const ada = newPlayer(server, "Ada");
  const ask = (action: number) => (player: Player, other: Player) => {
    player.receive();
    player.send("party", { action, guid: other.hero.guid });
    return player.receiveOnly("chat").map(({ kind, text }) => (kind === CHAT_KIND.system ? text : kind));
  };
  const [invite, accept] = [ask(PARTY_ACTION.invite), ask(PARTY_ACTION.accept)];
  odo.hero.social.relations.set(tova.hero, RELATION_FLAG.hostile);
  assert.deepEqual([invite(tova, odo), invite(tova, ada)], [["Odo and you are enemies."], []]);
  const bo = newPlayer(server, "Bo");
  assert.deepEqual([invite(bo, ada), invite(odo, ada)], [[], []]);
  odo.hero.social.relations.set(ada.hero, RELATION_FLAG.hostile);
  assert.deepEqual([accept(ada, odo), accept(ada, tova)], [["Odo and you are enemies."], []]);
  assert.deepEqual(accept(ada, bo), ["You are in a party already."]);
  const cy = newPlayer(server, "Cy");
  assert.deepEqual([invite(cy, ada), invite(tova, cy)], [["Ada is in a party already."], []]);
  cy.hero.social.relations.set(ada.hero, RELATION_FLAG.hostile);
  assert.deepEqual(accept(cy, tova), ["Ada and you are enemies."], "also when the enemy is another member");
});
