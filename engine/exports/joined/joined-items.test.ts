import assert from "node:assert/strict";
import { test } from "node:test";
import { WINDOW_BUTTON } from "../../../site/engine/packets/client-packets.ts";
import { STAT } from "../../../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_PAGE, UNIT_TYPE } from "../../../site/engine/values.ts";
import { gridBoxSlot } from "../../../site/items/grid-highlight.ts";
import type { Item } from "../../server/game.ts";
import { playBothSides } from "../../testing/both-sides.ts";
import { give } from "../../testing/player.ts";
import { sampleGameData, sampleServer } from "../../testing/sample-game.ts";
import type { EngineContext } from "../exports.ts";
import { joinedItemExports } from "./joined-items.ts";

const data = await sampleGameData();

test("the box behind an item is red while the hero can't use it, whoever's it is, or aims with it", () => {
  const server = sampleServer(data);
  const join = (name: string) => {
    const hero = server.createHero({ name, playerClass: 4, hardcore: false, expansion: true });
    hero.stats.set(STAT.strength, 50);
    const player = playBothSides(data, server, hero);
    const { q9_realm_client_item_box_state: read } = joinedItemExports({ joined: player.joined } as EngineContext);
    return { ...player, boxOf: ({ guid }: Item) => gridBoxSlot(read?.(guid) ?? 0, false) };
  };
  const [tova, odo] = [join("Tova"), join("Odo")];
  const [axe, scroll] = [give(server, tova, "gax"), give(server, tova, "ids")];
  const found = give(server, tova, "rng", { flags: 0 });
  const ring = give(server, tova, "rng", { properties: [{ stat: STAT.strength, parameter: 0, values: [5] }] });
  tova.listen();
  const boxes = () => [axe, scroll, found].map(tova.boxOf);
  assert.deepEqual(boxes(), ["red", "blue", "brown"]);
  tova.send("fromGrid", { item: ring.guid });
  tova.send("equip", { item: ring.guid, bodyLoc: BODY_LOC.leftRing });
  assert.deepEqual(boxes(), ["blue", "blue", "brown"]);

  tova.send("interact", { type: UNIT_TYPE.player, guid: odo.hero.guid });
  odo.send("button", { button: WINDOW_BUTTON.acceptRequest, amountHigh: 0, amountLow: 0 });
  tova.send("fromGrid", { item: axe.guid });
  tova.send("toGrid", { item: axe.guid, x: 0, y: 0, page: ITEM_PAGE.ownOffer });
  odo.listen();
  tova.send("useItem", { item: scroll.guid, x: 0, y: 0 });
  assert.deepEqual([...boxes(), odo.boxOf(axe)], ["blue", "red", "brown", "red"]);
});
