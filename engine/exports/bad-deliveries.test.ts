/** Deliveries that are cut, out of order or name unknown ids: the client of a joined game survives them. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { CLIENT_PACKETS, EDITION, LOGON_VERSION } from "../../site/engine/packets/client-packets.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { mutants } from "../../site/lib/testing/mutate.ts";
import { bindEngineProtocol } from "../../site/online/protocol/engine-protocol.ts";
import { travel } from "../server/travel.ts";
import { createCrowd } from "../testing/crowd.ts";
import { engineWithSampleGame } from "../testing/engine.ts";
import { sampleGameData } from "../testing/sample-game.ts";

/** The join of a hero who arrives in the midst of a fight, and a few seconds of what follows. */
async function recordFight() {
  const { server, players, tick } = createCrowd(await sampleGameData(), { players: 2, monsters: 40 });
  const hero = server.createHero({ name: "Tova", playerClass: 1, hardcore: false, expansion: true });
  const [fighter] = players;
  const field = server.game.ground.levels.get(fighter?.hero.room?.level ?? 0);
  assert.ok(fighter && field);
  travel(server.game, hero, field, fighter.hero.at);
  const connection = server.connect(() => hero);
  const take = () => {
    const chunks: Uint8Array[] = [];
    for (let chunk = connection.take(); chunk.length > 0; chunk = connection.take()) chunks.push(chunk);
    return joinBytes(chunks);
  };
  const logon = { gameHash: 0, gameToken: 0, charClass: 1, version: LOGON_VERSION, edition: EDITION.expansion };
  connection.receive(CLIENT_PACKETS.logon.compose({ ...logon, language: 0, name: hero.name }));
  connection.receive(CLIENT_PACKETS.enterGame.compose({}));
  const join = take().subarray(2);
  for (let i = 0; i < 100; i++) tick();
  const fight = take();
  assert.ok(fight.length > 1000);
  return { hero, join, fight };
}

test("whatever a delivery holds, the hero stays, and everything can be read back", async () => {
  const { hero, join, fight } = await recordFight();
  const { module } = await engineWithSampleGame();
  const protocol = bindEngineProtocol(module);
  const readBack = () => {
    assert.equal(protocol.q9gsClientPlayerState()?.guid, hero.guid);
    for (const name of READ_BACKS) protocol[name]();
    protocol.q9gsSkillChoices(hero.guid);
  };
  for (const delivery of [fight, ...mutants(joinBytes([join, fight]), 300)]) {
    protocol.q9gsClientPlayerReset();
    assert.ok(protocol.q9gsClientPlayerFeed(join) > 0);
    assert.ok(protocol.q9gsClientPlayerFeed(delivery) >= 0);
    for (let i = 0; i < 3; i++) protocol.q9gsClientMotionTick();
    readBack();
  }
  protocol.free();
});

const READ_BACKS = [
  ...(["q9gsClientPlayers", "q9gsClientMonsters", "q9gsClientObjects", "q9gsClientMissiles"] as const),
  ...(["q9gsClientRooms", "q9gsClientWarps", "q9gsClientSnapshot", "q9gsClientCorpses"] as const),
  ...(["q9gsClientTakeUnitFx", "q9gsClientTakeMissileSounds", "q9gsClientTakeObjectEvents"] as const),
  ...(["q9gsClientTakeSessionEvents", "q9gsClientItems", "q9gsClientGroundItems", "q9gsClientPets"] as const),
  ...(["q9gsClientNpcAlerts", "q9gsClientQuests", "q9gsClientWorldState", "q9gsClientResources"] as const),
] as const;
