/** Save files of heroes and stashes, intact and damaged. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { LEFT_HAND, NOBODY, STAT } from "../../site/engine/packets/server-packets.ts";
import { SAVE_FILE_HEADER, saveChecksum } from "../../site/engine/records/engine-files.ts";
import { BODY_LOC } from "../../site/engine/values.ts";
import { readSaveHeader } from "../../site/saves/save-header.ts";
import { componentToken } from "../rules/appearance.ts";
import { give, itemOf, newPlayer } from "../testing/player.ts";
import { sampleGameData, sampleServer } from "../testing/sample-game.ts";
import { updateDerivedStats } from "./heroes.ts";
import { moveItem, wornAt } from "./items/inventory.ts";
import { SAVE_ERROR, sealSave } from "./save.ts";

const data = await sampleGameData();

test("a hero is unchanged by saving and loading", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ilka", { playerClass: 1, hardcore: true });
  const { hero } = player;
  hero.stats.set(STAT.gold, 123).set(STAT.skillPoints, 3).set(STAT.level, 4);
  player.send("addSkill", { skill: 20 });
  player.send("selectSkill", { skill: 20 + LEFT_HAND, owner: NOBODY });
  player.send("bindHotkey", { binding: (3 << 16) | 20, owner: NOBODY });
  updateDerivedStats(server.game, hero);
  const file = server.saveHero(hero);
  assert.equal(saveChecksum(file), new DataView(file.buffer).getUint32(12, true));

  const other = sampleServer(data, 8);
  const back = other.loadHero(file);
  assert.ok(typeof back !== "number");
  assert.deepEqual(other.saveHero(back), file);
  assert.equal(back.selected.left, 20);
  assert.deepEqual(back.hotkeys[3], { binding: 20, owner: NOBODY });
  assert.deepEqual([...back.derivedStats], [...hero.derivedStats]);
});

test("a hero from elsewhere keeps the bytes of his name, by which the page knows him, and can be joined", () => {
  const server = sampleServer(data);
  const { offset, size } = SAVE_FILE_HEADER.fields.name;
  for (const name of [Buffer.from("André", "latin1"), Buffer.from("Андрей")]) {
    const file = server.saveHero(newPlayer(server, "Andrej").hero);
    file.fill(0, offset, offset + size).set(name, offset);
    sealSave(file);
    const hero = server.loadHero(file);
    assert.ok(typeof hero !== "number");
    assert.deepEqual(server.saveHero(hero), file);
    assert.ok(Buffer.byteLength(hero.name) <= size, "a packet has room for it");
  }
});

test("a saved hero shows both of his weapons", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ilka");
  const shown = () => Array.from(readSaveHeader(server.saveHero(player.hero))?.appearance ?? [], componentToken);
  moveItem(server.game, player.hero, itemOf(player, "hax"), wornAt(BODY_LOC.rightArm));
  assert.deepEqual(shown().filter(Boolean), ["axe 1hs"]);
  moveItem(server.game, player.hero, give(server, player, "wsd"), wornAt(BODY_LOC.leftArm));
  assert.deepEqual(shown().slice(5, 7), ["axe 1ss", "bld 1ss"]);
});

test("a stash page is replaced completely or not at all", () => {
  const server = sampleServer(data);
  const player = newPlayer(server, "Tova");
  const { hero } = player;
  const first = server.readStash(hero);
  assert.equal(server.fillStash(hero, Uint8Array.of(0x4a, 0x4d, 0, 0)), true);
  assert.deepEqual([...server.readStash(hero)], [0x4a, 0x4d, 0, 0]);
  assert.equal(server.fillStash(hero, first.slice(0, -1)), false);
  assert.equal(server.fillStash(hero, first), true);
  assert.deepEqual(server.readStash(hero), first);
  assert.ok(player.receive().some(({ name }) => name === "item"));
});

test("a damaged save file is refused with its reason", () => {
  const server = sampleServer(data);
  const { hero } = newPlayer(server, "Ilka");
  const file = server.saveHero(hero);
  const changed = (change: (file: Uint8Array) => Uint8Array) => {
    return change(file.slice());
  };
  const cases: readonly (readonly [string, Uint8Array, number])[] = [
    ["no file", new Uint8Array(10), SAVE_ERROR.signature],
    ["cut short", file.slice(0, -1), SAVE_ERROR.size],
    ["a bit turned", changed((copy) => copy.fill(0xee, 300, 301)), SAVE_ERROR.checksum],
    ["another engine's", changed((copy) => sealSave(copy.fill(0, 0xb0, 0xb4))), SAVE_ERROR.otherEngine],
    ["its last block cut off", sealSave(file.slice(0, -1)), SAVE_ERROR.damaged],
    ["no blocks at all", changed((copy) => sealSave(copy.fill(0, 0xb4, 0xb6).slice(0, 0xb6))), SAVE_ERROR.damaged],
  ];
  for (const [what, bytes, code] of cases) assert.equal(server.loadHero(bytes), code, what);

  // Any content with a valid checksum must give either a hero or an error code.
  for (let at = 0xb4; at < file.length; at += 3) {
    const loaded = server.loadHero(changed((copy) => sealSave(copy.fill(0xff, at, at + 2))));
    if (typeof loaded !== "number") server.removeHero(loaded);
  }
});
