/** What a joined game gives the area's sounds, the event sounds and the automap. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../engine/parsers/session-snapshot.ts";
import { createRealmAreaAudio } from "./area-audio.ts";
import { createRealmEventSoundFeed } from "./realm-event-sounds.ts";
import { createRealmAutomapSource } from "./realm-world-automap.ts";

test("the ambience is asked for on every step in a level, and the song is timed from the level change", () => {
  const log: string[] = [];
  const ambience: number[] = [];
  let tick = 0;
  const audio = createRealmAreaAudio({
    music: { activeLevel: 9 },
    musicDue: (_level, _active, changedTick, now) => now - changedTick === 75,
    playMusic: (level) => log.push(`song ${level} at ${tick}`),
    followAmbience: (level) => ambience.push(level),
  });
  for (tick = 10; tick <= 100; tick++) audio.step(tick === 30 ? -1 : 3, tick);
  assert.deepEqual([log, ambience], [["song 3 at 85"], Array(90).fill(3)]);
});

test("gold counts as gained only when it rises within one game", () => {
  const gains: boolean[] = [];
  const feed = createRealmEventSoundFeed({
    update: (_snapshot, _level, { goldGained }) => gains.push(goldGained),
    resetObjects() {},
  });
  const tick = (gold: number) => feed.tick(normalizeSnapshot(null), 1, { gold, cursorId: 0 });
  [10, 60, 60, 5].forEach(tick);
  feed.reset();
  tick(500);
  assert.deepEqual(gains, [false, true, false, false, false]);
});

test("the automap asks once for each room, and again only when the tiles change", (t) => {
  const tiles = [0, 0, 1].map((room) => ({ room, worldX: 12 + room * 100, worldY: 8 }));
  const roomInfo = t.mock.fn((x: number) =>
    x === 60 ? { level: 2, tileX: 12, tileY: 8, tileWidth: 8, tileHeight: 8 } : null,
  );
  const source = createRealmAutomapSource({ tiles: () => tiles, roomInfo, levelType: () => 1, currentLevel: () => 2 });
  assert.deepEqual([source.rooms(2), source.rooms(3)], [[{ x: 60, y: 40, w: 40, h: 40 }], []]);
  assert.equal(roomInfo.mock.callCount(), 2);
  tiles.push({ room: 2, worldX: 12, worldY: 16 });
  assert.equal(source.rooms(2).length, 2);
});
