import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeAudio, fakeFiles } from "../lib/testing/audio.ts";
import { soundTable } from "../lib/testing/sound-table.ts";
import { settled } from "../lib/testing/until.ts";
import { shortWav } from "../lib/testing/wav.ts";
import { createActMusicPlayer, retailMusicChannelGain } from "./music-player.ts";

const text = (...lines: string[]) => new TextEncoder().encode(lines.join("\r\n"));
const song = (FileName: string, Volume = 255) => ({ Sound: FileName, FileName, Volume, "Music Vol": 1 });

/** Levels 1 and 2 share a song, 3 has a quieter one, 4 has none, and the file of 5 is missing. */
const FILES = {
  "data\\global\\excel\\Levels.txt": text("Id\tSoundEnv", "1\t1", "2\t2", "3\t3", "4\t0", "5\t4"),
  "data\\global\\excel\\SoundEnviron.txt": text("Index\tSong", "1\t1", "2\t1", "3\t2", "4\t3"),
  "data\\global\\excel\\Sounds.txt": text(
    soundTable([{ Sound: "none" }, song("town.wav"), song("field.wav", 200), song("lost.wav", 100)]),
  ),
  "data\\global\\music\\introedit.wav": shortWav(),
  "data\\global\\music\\town.wav": shortWav(),
  "data\\global\\music\\field.wav": shortWav(),
};

function setUp(state?: AudioContextState) {
  const audio = fakeAudio(state);
  const { read, asked } = fakeFiles(FILES);
  const engine = () => ({ has: () => false, call: () => 0, text: () => "" });
  const player = createActMusicPlayer({ read, engine, AudioContextClass: audio.AudioContextClass });
  const sounding = () => audio.sources.filter(({ started, stopAt }) => started && stopAt === null);
  const songsRead = () => asked.filter((path) => path.includes("music")).map((path) => path.split("\\").at(-1));
  return { audio, player, sounding, songsRead };
}

test("the title's song waits for the first gesture, then plays in a loop under both sliders", async () => {
  const { audio, player, sounding, songsRead } = setUp("suspended");
  player.setVolume(0.5, { sound: 1, music: 0.5 });
  const first = player.playTitle();
  const second = player.playTitle();
  await settled();
  assert.deepEqual(sounding(), []);
  audio.unlock();
  assert.equal(await first, null, "the later request plays it");
  assert.equal((await second)?.soundId, "title");
  await player.playTitle();
  assert.equal(sounding().length, 1, "it goes on when asked for again");
  assert.equal(sounding()[0]!.loop, true);
  assert.equal(audio.loudness(sounding()[0]!), 127 / 255);
  assert.deepEqual(songsRead(), ["introedit.wav"]);
});

test("the gain counts each slider in whole percent", () => {
  assert.equal(retailMusicChannelGain(255, 0.5, 1), 127 / 255);
  assert.equal(retailMusicChannelGain(100, 0.29, 1), 29 / 255);
  assert.equal(retailMusicChannelGain(255, 0.5, 0.5), 63 / 255);
  assert.equal(retailMusicChannelGain(255, 1, 0), 0);
});

test("levels with the same song share it, another song takes its place, and a silent level ends it", async () => {
  const { audio, player, sounding, songsRead } = setUp();
  await player.playLevel(1);
  const [town] = sounding();
  await player.playLevel(2);
  assert.deepEqual(sounding(), [town]);
  assert.equal(player.evidence.activeLevelId, 2);

  await player.playLevel(3);
  const [field] = sounding();
  assert.equal(sounding().length, 1);
  assert.notEqual(field, town);
  assert.equal(audio.loudness(field!), 200 / 255);

  assert.deepEqual(await player.playLevel(4), { levelId: 4, soundId: 0, path: null, volume: 0, buffer: null });
  assert.deepEqual(sounding(), []);
  assert.equal(player.volume, 0);

  await player.playLevel(1);
  assert.equal(sounding().length, 1);
  assert.deepEqual(songsRead(), ["town.wav", "field.wav", "town.wav"]);
});

test("only the song that plays stays in memory, also when another was loaded for nothing", async () => {
  const { player, songsRead } = setUp();
  await player.playTitle();
  await player.playLevel(1);
  assert.equal(player.evidence.decoded, 1);
  await player.prepare(3);
  assert.equal(player.evidence.decoded, 2);
  await player.playLevel(1);
  assert.equal(player.evidence.decoded, 1);
  assert.deepEqual(songsRead(), ["introedit.wav", "town.wav", "field.wav"]);
});

test("a song ends with its place, also where the next one can't be loaded, and the latest request wins", async () => {
  const { player, sounding } = setUp();
  await player.playTitle();
  const town = player.playLevel(1);
  assert.deepEqual(sounding(), []);
  await town;
  assert.equal(sounding().length, 1);
  await assert.rejects(player.playLevel(5), /no file .*lost\.wav/);
  assert.deepEqual(sounding(), []);

  const [late, latest] = [player.playLevel(5), player.playTitle()];
  assert.equal(await late, null, "nobody hears of the failure of a request that was given up");
  assert.equal((await latest)?.soundId, "title");
  assert.equal(sounding().length, 1);
  assert.equal(player.volume, 1);

  const stopped = player.playLevel(1);
  player.stop();
  assert.equal(await stopped, null);
  assert.deepEqual(sounding(), []);
});

test("needs a browser with sound", () => {
  const { read } = fakeFiles({});
  const engine = () => assert.fail();
  assert.throws(() => createActMusicPlayer({ read, engine }), /^Error: Web Audio is unavailable$/);
});
