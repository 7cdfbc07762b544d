import assert from "node:assert/strict";
import { test } from "node:test";
import { type RecordLayout, viewOf } from "../../lib/record.ts";
import { facingOf } from "../values.ts";
import * as connection from "./connection.ts";
import * as diagnostics from "./diagnostics.ts";
import * as engineFiles from "./engine-files.ts";
import * as hud from "./hud.ts";
import * as itemsPeopleQuests from "./items-people-quests.ts";
import * as joinedGame from "./joined-game.ts";
import * as joinedUnits from "./joined-units.ts";
import * as panels from "./panels.ts";
import * as sessionHero from "./session-hero.ts";
import * as sessionWorld from "./session-world.ts";
import * as skills from "./skills.ts";
import * as sounds from "./sounds.ts";
import * as sprites from "./sprites.ts";
import * as terrain from "./terrain.ts";

const sections = {
  ...connection,
  ...diagnostics,
  ...engineFiles,
  ...hud,
  ...itemsPeopleQuests,
  ...joinedGame,
  ...joinedUnits,
  ...panels,
  ...sessionHero,
  ...sessionWorld,
  ...skills,
  ...sounds,
  ...sprites,
  ...terrain,
};
const isLayout = (value: unknown): value is RecordLayout =>
  typeof value === "object" && value !== null && "fields" in value && "read" in value;

test("no two fields of a record share a byte", () => {
  const layouts = Object.entries(sections).filter(([, value]) => isLayout(value)) as [string, RecordLayout][];
  assert.ok(layouts.length > 80);
  for (const [name, { fields }] of layouts) {
    const spans = Object.values(fields).sort((a, b) => a.offset - b.offset);
    spans.slice(1).forEach((span, i) => {
      const before = spans[i]!;
      assert.ok(before.offset + before.size <= span.offset, `${name} at ${span.offset}`);
    });
  }
});

test("a snapshot header reads from bytes written by hand", () => {
  const words = [
    1,
    68,
    0x1234,
    77,
    1 | (2 << 16) | (3 << 24),
    6,
    42,
    -5,
    9,
    0,
    0,
    0x4000,
    0x8000,
    1,
    0x20,
    3,
    0xffffffff,
  ];
  const view = viewOf(new Uint8Array(68));
  words.forEach((word, i) => view.setInt32(4 * i, word, true));
  assert.ok(sessionWorld.SESSION_SNAPSHOT_HEADER.matches(view));
  const { x, y, level, difficulty, act0, hp, hpMax, hash } = sessionWorld.SESSION_SNAPSHOT_HEADER.read(view);
  assert.deepEqual(
    { x, y, level, difficulty, act0, hp, hpMax, hash },
    { x: -5, y: 9, level: 1, difficulty: 2, act0: 3, hp: 0x4000, hpMax: 0x8000, hash: 0xffffffff },
  );
});

test("the save checksum rotates its sum left and skips itself", () => {
  assert.equal(engineFiles.saveChecksum(Uint8Array.of(1, 2, 3)), 11);
  const file = new Uint8Array(40).fill(0xff);
  const sum = engineFiles.saveChecksum(file);
  file.fill(7, 12, 16);
  assert.equal(engineFiles.saveChecksum(file), sum);
});

test("facings turn from the viewer to the left, away and to the right", () => {
  const steps = [
    [1, 1, 0],
    [-1, 1, 16],
    [-1, -1, 32],
    [1, -1, 48],
    [0, 1, 8],
  ] as const;
  for (const [dx, dy, facing] of steps) assert.equal(facingOf(dx, dy), facing, `step ${dx}, ${dy}`);
});

test("names of session events and of gem art have one byte a character", () => {
  const event = new Uint8Array(52).fill(0x41, 36);
  event.set([0xc3, 0xa9], 20);
  const { name1, name2 } = joinedGame.REALM_SESSION_EVENT.read(viewOf(event));
  assert.deepEqual([name1, name2], ["Ã©", ""], "a name without its NUL is empty");

  const sockets = new Uint8Array(224).fill(0xe9, 32, 65);
  assert.deepEqual(sprites.Q9_SESSION_ITEM_SOCKETS.read(viewOf(sockets)).gems.slice(0, 2), ["é".repeat(32), "é"]);
});
