/** The page's trade controllers of two players against the stand-in's server. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { stat } from "../engine/server/game.ts";
import { give, newPlayer, standBeside } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { measureServerPacket, STAT } from "../site/engine/packets/server-packets.ts";
import { ITEM_PAGE, UNIT_TYPE } from "../site/engine/values.ts";
import type { CanvasPoint } from "../site/lib/scene.ts";
import { routeSocialPackets } from "../site/social/realm-social-packets.ts";
import { createRealmTrade } from "../site/social/trade/realm-trade.ts";

const data = await sampleGameData();
const ACCEPT: CanvasPoint = [319, 460, 800, 600];
const CANCEL: CanvasPoint = [371, 460, 800, 600];

function twoTraders() {
  const server = sampleServer(data);
  function trader(name: string, gold: number) {
    const player = newPlayer(server, name);
    player.hero.stats.set(STAT.gold, gold);
    const ignore = () => {};
    const trade = createRealmTrade({
      byFinger: () => false,
      ...{ onOpen: ignore, onClose: ignore, onEvent: ignore, onLeave: () => assert.fail("left the game") },
      ...{ now: () => 0, string: String, measure: () => 40, ownGrid: () => null },
      send: (packet) => player.connection.receive(packet),
      carried: () => stat(player.hero, STAT.gold),
    });
    function click(button: CanvasPoint): void {
      trade.press(button);
      trade.release(button);
    }
    const owns = () => ({ gold: stat(player.hero, STAT.gold), items: [...player.hero.items.keys()].sort() });
    return { ...player, trade, click, owns };
  }
  const [tova, odo] = [trader("Tova", 500), trader("Odo", 300)];
  standBeside(server, tova, odo.hero);
  const gift = give(server, tova, "hp1").guid;
  function play(...steps: (() => unknown)[]): void {
    for (const step of steps) {
      step();
      server.tick();
      for (const { connection, trade } of [tova, odo, tova, odo]) {
        for (let bytes = connection.take(); bytes.length > 0; bytes = connection.take()) {
          routeSocialPackets(bytes, (rest) => measureServerPacket(Uint8Array.from(rest)), { trade: trade.feed });
        }
      }
    }
  }
  /** All but Odo's accept. */
  const steps = [
    () => tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid }),
    () => odo.trade.answer(true),
    () => tova.send("fromGrid", { item: gift }),
    () => tova.send("toGrid", { item: gift, x: 0, y: 0, page: ITEM_PAGE.ownOffer }),
    () => odo.trade.setGold(120),
    () => tova.click(ACCEPT),
  ];
  return { tova, odo, gift, play, steps };
}

test("an item is exchanged for gold once both have accepted", () => {
  const { tova, odo, gift, play, steps } = twoTraders();
  play(...steps, () => odo.click(ACCEPT));
  const outcome = [tova, odo].map(({ owns, trade }) => [owns().gold, owns().items.includes(gift), trade.state.done]);
  assert.deepEqual(outcome, [
    [620, false, true],
    [180, true, true],
  ]);
});

test("whoever cancels or loses his connection, at whichever step, both keep what they had", () => {
  for (let count = 1; count <= 6; count++) {
    for (const who of ["tova", "odo"] as const) {
      for (const how of ["cancels", "is cut off"]) {
        const { tova, odo, play, steps } = twoTraders();
        const [quitter, other] = who === "tova" ? [tova, odo] : [odo, tova];
        const before = [tova.owns(), odo.owns()];
        play(...steps.slice(0, count));
        assert.ok(other.trade.state.ui);
        const cancel = () => (quitter.trade.box ? quitter.trade.answer(false) : quitter.click(CANCEL));
        play(how === "cancels" ? cancel : () => quitter.connection.close(), () => other.click(ACCEPT));
        const where = `${who} ${how} after step ${count}`;
        assert.deepEqual([tova.owns(), odo.owns(), other.trade.state.ui], [...before, false], where);
      }
    }
  }
});

test("an accept that crosses a lowered gold offer doesn't count, and isn't shown as standing", () => {
  const { tova, odo, play, steps } = twoTraders();
  play(...steps.slice(0, -1));
  odo.trade.setGold(1);
  play(
    () => tova.click(ACCEPT),
    () => odo.click(ACCEPT),
  );
  assert.deepEqual([tova.owns().gold, tova.trade.state.theirGold, tova.trade.state.latch], [500, 1, false]);
});

test("an accept that crosses the other's second thoughts counts for nobody", () => {
  const { tova, odo, play, steps } = twoTraders();
  const crossing = () => {
    tova.click(ACCEPT);
    odo.click(ACCEPT);
  };
  play(...steps, crossing, () => tova.click(ACCEPT));
  assert.deepEqual([odo.trade.state.latch, odo.trade.state.done, odo.owns().gold], [false, false, 300]);
  play(() => odo.click(ACCEPT));
  assert.deepEqual([tova.trade.state.done, odo.owns().gold], [true, 180]);
});
