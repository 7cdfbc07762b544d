import assert from "node:assert/strict";
import { test } from "node:test";
import { LIGHTMAP_BLOCK } from "../../../site/engine/records/terrain.ts";
import { subtileOf } from "../../map/pathfinding.ts";
import { createMemory } from "../../memory.ts";
import { openSpot } from "../../server/populate.ts";
import { travel, travelTo } from "../../server/travel.ts";
import { playBothSides, run } from "../../testing/both-sides.ts";
import { sampleGameData, sampleServer } from "../../testing/sample-game.ts";
import { CRYPT } from "../../testing/sample-ids.ts";
import type { EngineContext } from "../exports.ts";
import { joinedWorldExports } from "./joined-world.ts";

const data = await sampleGameData();

test("in the dark a friend is lit too, wherever he goes", () => {
  const server = sampleServer(data);
  const join = (name: string) =>
    playBothSides(data, server, server.createHero({ name, playerClass: 4, hardcore: false, expansion: true }));
  const [tova, odo] = [join("Tova"), join("Odo")];
  travelTo(server.game, tova.hero, CRYPT);
  const memory = createMemory();
  const { q9_realm_client_lightmap: read } = joinedWorldExports({ memory, joined: tova.joined } as EngineContext);
  for (const away of [12, -16]) {
    const beside = { x: tova.hero.at.x + away, y: tova.hero.at.y };
    travel(server.game, odo.hero, server.game.ground.levels.get(CRYPT)!, openSpot(server.game, beside, 0));
    run(server, [tova, odo], 2);
    const { originX, originY, cells } = LIGHTMAP_BLOCK.read(memory.view, Number(read?.(-1, 2)));
    const { x, y } = subtileOf(odo.hero.at);
    assert.ok((cells[(y - originY) * 48 + x - originX] ?? 0) > 200, `${away}`);
  }
});
