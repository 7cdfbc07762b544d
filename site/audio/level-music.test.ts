import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { soundTable } from "../lib/testing/sound-table.ts";
import { settled } from "../lib/testing/until.ts";
import { resolveLevelMusic, resolveLevelMusicNative } from "./level-music.ts";
import { createLevelMusicSync } from "./level-music-sync.ts";

const lines = (...rows: string[]) => rows.join("\r\n");
const LEVELS = lines(
  "Name\t ID \tSoundEnv",
  "town\t1\t1",
  "",
  "cave\t2\t0",
  "gap\t3\t9",
  "hush\t4\t2",
  "a\t5\t3",
  "b\t5\t3",
);
const ENVIRONMENTS = lines("Index\tSong", "1\t1", "2\t0", "3\t2");
const SOUNDS = soundTable([
  { Sound: "none" },
  { Sound: "song_town ", FileName: " town.wav", Volume: 200, "Music Vol": 1 },
  { Sound: "no song", FileName: "door.wav" },
]);
const songOf = (levelId: number, sounds = SOUNDS) => resolveLevelMusic(levelId, LEVELS, ENVIRONMENTS, sounds);

test("a level's song is found through its sound environment", () => {
  const song = { levelId: 1, environmentId: 1, soundId: 1, name: "song_town", path: "town.wav", volume: 200 };
  assert.deepEqual(songOf(1), song);
  assert.equal(songOf(2), null, "no environment");
  assert.equal(songOf(4), null, "an environment without a song");
  assert.equal(resolveLevelMusic(2, LEVELS, "", ""), null, "tables that aren't needed aren't read");
});

test("inconsistent tables give an error that names them", () => {
  const cases: readonly [() => unknown, string][] = [
    [() => songOf(-1), "retail level id is required"],
    [() => songOf(7), "expected one Levels.txt row for level 7, found 0"],
    [() => songOf(5), "expected one Levels.txt row for level 5, found 2"],
    [() => songOf(3), "expected one SoundEnviron.txt row for environment 9, found 0"],
    [() => songOf(1, soundTable([])), "expected one Sounds.txt row for sound 1, found 0"],
    [() => songOf(1, SOUNDS.replace("200", "256")), "invalid music Sounds.txt row for sound 1"],
    [() => songOf(1, SOUNDS.replace("Music Vol", "Music")), "Sounds.txt is missing Music Vol"],
    [() => songOf(1, "\r\n"), "Sounds.txt is empty"],
  ];
  for (const [resolve, message] of cases) assert.throws(resolve, { message });
});

test("the engine's song takes precedence over the tables", () => {
  const engine = (fields: readonly number[], path = "cave.wav") => ({
    has: () => fields.length > 0,
    call: (_name: string, ...[, field]: unknown[]) => fields[field as number] ?? 0,
    text: () => path,
  });
  assert.deepEqual(resolveLevelMusicNative(8, engine([3, 40, 255, 1])), {
    levelId: 8,
    environmentId: 3,
    soundId: 40,
    name: "cave.wav",
    path: "cave.wav",
    volume: 255,
  });
  assert.equal(resolveLevelMusicNative(8, engine([0, 40])), null);
  assert.equal(resolveLevelMusicNative(8, engine([3, 0])), null);
  assert.equal(resolveLevelMusicNative(8, engine([-1])), undefined);
  assert.equal(resolveLevelMusicNative(8, engine([])), undefined);
  assert.throws(
    () => resolveLevelMusicNative(8, engine([3, 40, 255, 0])),
    /^Error: invalid music Sounds row for sound 40$/,
  );
});

/** A fake music player whose requests resolve when the test says so. */
function slowPlayer(t: TestContext) {
  const asked: number[] = [];
  const answers: { resolve(result: string | null): void; reject(error: Error): void }[] = [];
  const clock = { now: 0 };
  t.mock.method(performance, "now", () => clock.now);
  const music = createLevelMusicSync<string>((levelId) => {
    asked.push(levelId);
    return new Promise((resolve, reject) => answers.push({ resolve, reject }));
  });
  return { music, asked, answers, clock };
}

test("repeated level changes make one request", async (t) => {
  const { music, asked, answers } = slowPlayer(t);
  const [third, fourth] = [music.sync(3), music.sync(4)];
  assert.equal(music.sync(4), fourth);
  assert.equal(music.sync(4, { force: true }), fourth);
  assert.equal(await third, null);
  assert.deepEqual(asked, [4]);
  answers[0]!.resolve("song");
  assert.equal(await fourth, "song");
  assert.equal(music.activeLevel, 4);
  assert.equal(await music.sync(4), null);
  assert.deepEqual(asked, [4], "what plays isn't asked for again");
  await assert.rejects(music.sync(1.5), /^TypeError: retail level id must be a non-negative integer$/);
});

test("a song that failed is not retried for a few seconds", async (t) => {
  const { music, asked, answers, clock } = slowPlayer(t);
  const failing = music.sync(4);
  await settled();
  answers[0]!.reject(new Error("gone"));
  await assert.rejects(failing, /gone/);
  clock.now = 999;
  assert.equal(await music.sync(4), null);
  assert.deepEqual(asked, [4]);
  music.sync(4, { force: true }).catch(() => {});
  await settled();
  answers[1]!.reject(new Error("gone"));
  await settled();
  clock.now = 5999;
  music.sync(4).catch(() => {});
  await settled();
  assert.deepEqual(asked, [4, 4, 4]);
});

test("returning to the level whose song plays cancels the song that is loading", async (t) => {
  const { music, asked, answers } = slowPlayer(t);
  music.sync(2);
  await settled();
  answers[0]!.resolve("song 2");
  await settled();
  const other = music.sync(3);
  await settled();
  music.sync(2);
  await settled();
  assert.deepEqual(asked, [2, 3, 2]);
  answers[1]!.resolve("song 3");
  assert.equal(await other, "song 3");
  assert.equal(music.activeLevel, 2);

  music.reset();
  answers[2]!.resolve("song 2");
  await settled();
  assert.equal(music.activeLevel, -1, "an answer to the game before");
});
