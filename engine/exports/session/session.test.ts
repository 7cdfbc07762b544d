/** A game inside the engine from its making to its end, as the page asks for it. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { STAT } from "../../../site/engine/packets/server-packets.ts";
import { MA0_FILE, SAVE_FILE_HEADER, SAVE_FLAG } from "../../../site/engine/records/engine-files.ts";
import { AUTOMAP_SAVE_CELL } from "../../../site/engine/records/hud.ts";
import { SESSION_SNAPSHOT_HEADER } from "../../../site/engine/records/session-world.ts";
import { readSessionHirelingRoster } from "../../../site/engine/session/read-hireling.ts";
import { readItemSockets } from "../../../site/engine/session/read-snapshot.ts";
import { ITEM_FLAG } from "../../../site/engine/values.ts";
import { joinBytes, viewOf } from "../../../site/lib/record.ts";
import { createSessionHirelingSource, hirelingMercFrom } from "../../../site/panels/hireling/hireling-stats.ts";
import { createLocalGame } from "../../local-game.ts";
import { hire, makeOffers } from "../../server/hirelings.ts";
import { SAVE_ERROR } from "../../server/save.ts";
import { engineWithSampleGame } from "../../testing/engine.ts";
import { give, joinGame, newPlayer } from "../../testing/player.ts";
import { sampleGameData, sampleServer } from "../../testing/sample-game.ts";

const { engine } = await engineWithSampleGame();
const data = await sampleGameData();

/** What an export writes into a buffer, as long as it says. */
const filled = (capacity: number, fill: (out: bigint, capacity: number) => number) =>
  engine.withScratch(capacity, (out) => engine.copy(out, fill(BigInt(out), capacity)));
const restore = (file: Uint8Array) =>
  engine.withBytes(file, (at) => engine.call("q9_session_create_from_save", BigInt(at), file.length, 0));
const snapshot = () => SESSION_SNAPSHOT_HEADER.read(engine.view(engine.address("q9_session_snapshot"), 68));

test("a hero is saved, and comes back to the same map with the same items", () => {
  assert.equal(engine.address("q9_session_snapshot"), 0, "there is no game yet");
  engine.call("q9_session_set_character_name", "Tova");
  engine.call("q9_session_set_client_flags", 1, 0);
  assert.equal(engine.call("q9_session_create_class", 1234, 0, 0, 3, 4), 1);
  assert.deepEqual([snapshot().seed, snapshot().level, snapshot().playerClass], [1234, 3, 4]);
  engine.call("q9_session_set_stat", 14, 777);
  const stash = filled(16384, (...buffer) => engine.call("q9_session_stash_export", ...buffer));
  const file = filled(16384, (...buffer) => engine.call("q9_session_save_q9s", ...buffer));
  const { name, flags, playerClass, fileSize } = SAVE_FILE_HEADER.read(viewOf(file));
  assert.deepEqual([name, flags, playerClass, fileSize], ["Tova", SAVE_FLAG.expansion, 4, file.length]);

  engine.call("q9_session_destroy");
  assert.equal(filled(16384, (...buffer) => engine.call("q9_session_save_q9s", ...buffer)).length, 0);
  assert.notEqual(engine.call("q9_session_save_q9s_error"), 0);
  assert.equal(restore(file), 0);
  assert.equal(engine.call("q9_session_creates"), 2);
  assert.deepEqual([snapshot().seed, snapshot().level], [1234, 1]);
  assert.equal(engine.call("q9_session_player_gold"), 777);
  assert.deepEqual(
    filled(16384, (...buffer) => engine.call("q9_session_stash_export", ...buffer)),
    stash,
  );

  assert.equal(restore(file.slice(0, -1)), SAVE_ERROR.size);
  assert.equal(engine.call("q9_session_player_gold"), 777, "a file that is refused leaves the game as it is");
});

test("an item's sockets are listed with the art of their gems", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Odo");
  const axe = give(server, player, "hax", { flags: ITEM_FLAG.identified | ITEM_FLAG.socketed, sockets: 2 });
  const gem = give(server, player, "gmr");
  player.send("fromGrid", { item: gem.guid });
  player.send("socketItem", { cursor: gem.guid, target: axe.guid });
  assert.equal(restore(server.saveHero(player.hero)), 0);
  const sockets = [...readItemSockets(engine)!.values()];
  assert.deepEqual(sockets, [
    {
      off: [
        [0, 43],
        [0, 72],
      ],
      gem: ["invgmr", ""],
    },
  ]);
});

test("a hireling comes back with his hero, and the page reads him", () => {
  const server = sampleServer(data);
  const { hero } = newPlayer(server, "Odo");
  hero.stats.set(STAT.gold, 50_000);
  hire(server.game, hero, makeOffers(server.game, hero)[0]);
  assert.equal(restore(server.saveHero(hero)), 0);
  const merc = hirelingMercFrom(
    createSessionHirelingSource(engine, () => new Uint8Array()),
    readSessionHirelingRoster(engine),
  );
  const { lifeMax = 0 } = hero.hireling?.unit ?? {};
  assert.deepEqual([merc?.life, merc?.stat(STAT.strength)], [{ current: lifeMax, max: lifeMax }, 32]);
});

test("a player's client is shown more rooms once his view is larger, and fewer once it is small again", () => {
  const local = createLocalGame(data);
  assert.ok(local.create({ seed: 7, difficulty: 0, playerClass: 0, level: 2 }));
  const { server, hero } = local.session!;
  const player = joinGame(server, hero);
  player.send("enterGame", {});
  const before = player.receiveOnly("revealRoom");
  local.setReach(3);
  const more = player.receiveOnly("revealRoom");
  assert.ok(more.length > 0);
  local.setReach(2);
  assert.equal(player.receiveOnly("hideRoom").length, more.length);
  assert.equal(hero.client?.rooms.size, before.length);
});

test("the stash can be emptied and filled again, and grow", () => {
  const before = filled(16384, (...buffer) => engine.call("q9_session_stash_export", ...buffer));
  const insert = (section: Uint8Array) =>
    engine.withBytes(section, (at) => engine.call("q9_session_stash_insert", BigInt(at), section.length));
  assert.notEqual(insert(before), 0, "nothing is laid over what is there");
  assert.equal(engine.call("q9_session_stash_clear"), 0);
  assert.deepEqual(
    [...filled(16384, (...buffer) => engine.call("q9_session_stash_export", ...buffer))],
    [0x4a, 0x4d, 0, 0],
  );
  assert.equal(insert(before), 0);
  assert.deepEqual(
    filled(16384, (...buffer) => engine.call("q9_session_stash_export", ...buffer)),
    before,
  );

  const size = () =>
    engine.withScratch(48, (out) => {
      engine.call("q9_session_inventory_layout", 12, 1, BigInt(out), 12);
      return [4, 5].map((word) => engine.view(out, 48).getInt32(word * 4, true));
    });
  assert.deepEqual(size(), [6, 8]);
  engine.call("q9_session_configure_coffrel_stash_grid", 1, 1);
  assert.deepEqual(size(), [10, 10]);
  engine.call("q9_session_configure_coffrel_stash_grid", 0, 0);
  assert.deepEqual(size(), [6, 8]);
});

test("the automap's file has a chunk for each layer, floors before walls", () => {
  const cells = [
    { layer: 2, frame: 7, x: -16, y: 8, wall: 1 },
    { layer: 1, frame: 1, x: 0, y: 0, wall: 0 },
    { layer: 2, frame: 9, x: 32, y: -4, wall: 0 },
  ];
  const words = joinBytes(cells.map((cell) => AUTOMAP_SAVE_CELL.bytes(cell)));
  const file = engine.withBytes(words, (at) =>
    filled(65536, (...buffer) => engine.call("q9_session_save_ma0", BigInt(at), cells.length, ...buffer)),
  );
  const view = viewOf(file);
  const { layers } = MA0_FILE.read(view);
  assert.deepEqual([layers[1], layers[2], layers[3]], [400, 438, 0]);
  assert.equal(file.length, 438 + 32 + 12);
  assert.deepEqual([view.getUint16(470, true), view.getInt16(472, true), view.getInt16(474, true)], [9, 32, -4]);
  assert.equal(view.getUint16(476, true), 7);
});
