import assert from "node:assert/strict";
import { test } from "node:test";
import type { SoundPlayEvent } from "../sound-requests.ts";
import { createEventSounds, type EventSoundRules } from "./non-combat-sounds.ts";
import { OBJECT_MODE_SOUNDS, OBJECT_SELECT_SOUNDS } from "./object-mode-sounds.ts";
import { objectModeRow } from "./object-sounds.ts";

const [FLIP, PICKUP, LEVEL_UP, CLANG] = [10, 11, 12, 13];
const SOUNDS = `Sound\tIndex\nitem_flippy\t${FLIP}\nitem_pickup\t${PICKUP}\ncursor_level_up\t${LEVEL_UP}\nclang\t${CLANG}`;
const ITEMS = "code\tdropsound\tdropsfxframe\nhax\tclang\t5";

function listen(rules?: EventSoundRules) {
  const played: (SoundPlayEvent & { row: number })[] = [];
  const read = (path: string) => new TextEncoder().encode(path.endsWith("Sounds.txt") ? SOUNDS : ITEMS);
  const sounds = createEventSounds(read, (row, event) => played.push({ row, ...event }), rules);
  return { sounds, played, takeRows: () => played.splice(0).map(({ row }) => row) };
}

test("the hero steps a tick after he starts, then when the engine says, by class, gait and floor", () => {
  const { sounds, takeRows } = listen({
    floorClass: () => 4,
    stepDue: (_p, _t, _s, _f, _z, since) => Number(since === 2),
  });
  const steps = (modes: number[], explicitMove: boolean) =>
    modes.map((mode) => {
      sounds.update({ player: { x: 0, y: 0, mode, classId: 4, explicitMove } });
      return takeRows()[0] ?? 0;
    });
  assert.deepEqual(steps([5, 6, 6, 6, 6, 6, 5, 5, 5], true), [0, 0, 2828, 0, 2828, 0, 2828, 0, 0]);
  assert.deepEqual(steps([3, 3, 3, 3, 1], false), [0, 2852, 0, 2852, 0]);
  assert.deepEqual(steps([2, 1], true), [0, 2852]);
});

test("a monster steps only while it moves, with both of its sounds", () => {
  const { sounds, played } = listen({ monsterStep: () => 2768, monsterLayer: () => 70 });
  const walk = (pace: number) => {
    for (let tick = 0; tick < 12; tick++) {
      const animation = {
        mode: 2,
        framePrecise: 256 * tick,
        frameCountPrecise: 4096,
        animSpeed: 256,
      };
      sounds.update({
        entities: [{ type: 1, id: 3, classId: 148, mode: 2, preciseX: pace * tick, preciseY: 0, animation }],
      });
    }
  };
  walk(0);
  assert.equal(played.length, 0);
  walk(1);
  assert.equal(played.length, 22);
  assert.deepEqual(played[1], { row: 70, kind: "footstep", id: 3, unitId: 3, unitType: 1, classId: 148 });
});

const item = (id: number, mode: number, code = "hax ") => ({ id, classId: 0, code, mode, invPage: 255, x: 0, y: 0 });

test("an item sounds once when it falls, when it is picked up, and when it is put down again", () => {
  const { sounds, played, takeRows } = listen();
  sounds.update({ level: 2, items: [item(1, 3)] });
  for (const mode of [5, 5, 3, 3]) sounds.update({ level: 2, items: [item(1, 3), item(2, mode)] });
  assert.equal(played[1]?.delay, 5);
  assert.deepEqual(takeRows(), [FLIP, CLANG]);
  for (const mode of [4, 3]) sounds.update({ level: 2, items: [item(1, mode), item(2, 3)] });
  assert.deepEqual(takeRows(), [PICKUP, CLANG]);
  for (const mode of [5, 4]) sounds.update({ level: 2, items: [item(1, 3), item(2, 3), item(3, mode)] });
  assert.deepEqual(takeRows(), [FLIP, CLANG, PICKUP], "it can be picked up while it falls");
  sounds.update({ level: 3, items: [item(7, 3)] });
  assert.deepEqual(takeRows(), [], "a new area is taken as found");
  const player = { x: 90, y: 0, mode: 1, classId: 0 };
  for (const items of [[], [item(7, 3)], [item(7, 3)]]) sounds.update({ level: 3, items, player });
  assert.deepEqual(takeRows(), [], "an item that goes out of range and comes back is neither picked up nor dropped");
  sounds.resetObjects();
  sounds.update({ level: 3, items: [item(7, 3), item(8, 5), item(9, 3)] });
  assert.deepEqual(takeRows(), [], "what has fallen during a pause isn't heard after it");
  sounds.update({ level: 2, items: [item(8, 5)] });
  assert.deepEqual(takeRows(), [], "nor what still lies there when the hero crosses into another area");
});

test("in a remote game only the hero's own pickups sound", () => {
  const { sounds, takeRows } = listen();
  const ground = [item(1, 3), item(2, 3), item(3, 3, "gld"), item(4, 3, "gld")];
  const heard = [0, 1, 2, 3, 4].map((gone) => {
    sounds.update({ items: ground.slice(gone) }, 1, { cursorId: 1, goldGained: gone === 3 });
    return takeRows().length;
  });
  assert.deepEqual(heard, [0, 1, 0, 1, 0]);
  for (const mode of [3, 0]) sounds.update({ items: [item(5, mode)] }, 1, { cursorId: 0, goldGained: false });
  assert.equal(takeRows().at(-1), PICKUP, "also when it goes straight to the inventory");
});

test("a chest sounds when it opens, a torch whenever it comes into sight", () => {
  const { sounds, takeRows } = listen();
  for (const mode of [0, 0, 1, 1, 2]) sounds.update({ objects: [{ id: 1, classId: 181, mode, x: 0, y: 0 }] });
  assert.deepEqual(takeRows(), [2547]);
  const torch = (id: number, inClientRoom: boolean) => {
    sounds.update({ objects: [{ id, classId: 37, mode: 0, x: 4, y: 4, inClientRoom }] });
    return takeRows();
  };
  assert.deepEqual(
    [torch(1, true), torch(1, true), torch(2, true), torch(2, false), torch(2, true)],
    [[2578], [], [], [], [2578]],
  );
  sounds.update({ objects: [] });
  assert.deepEqual(torch(2, true), [2578], "a joined game drops what is out of sight from its list");
});

test("after a pause an open chest is taken as found, and a torch goes on", () => {
  const { sounds, takeRows } = listen();
  const see = (mode: number) => {
    const chest = { id: 1, classId: 181, mode, x: 0, y: 0 };
    sounds.update({ objects: [chest, { id: 2, classId: 37, mode: 0, x: 4, y: 4, inClientRoom: true }] });
    return takeRows();
  };
  assert.deepEqual(see(0), [2578]);
  sounds.resetObjects();
  assert.deepEqual(see(1), []);
});

test("the object tables are complete", () => {
  const modes = [0, 1, 2, 3, 4, 5, 6, 7];
  const sounding = [...OBJECT_MODE_SOUNDS.keys()].flatMap((classId) =>
    modes.flatMap((from) => modes.filter((to) => objectModeRow(classId, from, to) !== 0)),
  );
  assert.deepEqual([OBJECT_MODE_SOUNDS.size, OBJECT_SELECT_SOUNDS.size, sounding.length], [373, 89, 2832]);
});

test("a level-up sounds once, unless the server has sounded it", () => {
  const { sounds, takeRows } = listen();
  for (const level of [0, 5, 5, 7, 7]) sounds.update({}, level);
  assert.deepEqual(takeRows(), [LEVEL_UP]);
  sounds.noteServerLevelUp();
  for (const level of [8, 9]) sounds.update({}, level);
  assert.deepEqual(takeRows(), [LEVEL_UP]);
});
