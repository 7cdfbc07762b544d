import assert from "node:assert/strict";
import { test } from "node:test";
import { createAudioVolume } from "./audio-volume.ts";

function storageWith(text: string | null) {
  const storage = {
    text,
    getItem: () => storage.text,
    setItem(_key: string, value: string) {
      storage.text = value;
    },
  };
  return storage;
}

test("each stored volume is validated separately", () => {
  const cases: readonly [string | null, number, number][] = [
    [null, 1, 0.5],
    ["nonsense", 1, 0.5],
    ["null", 1, 0.5],
    ['{"sound":1.5,"music":0.2}', 1, 0.2],
    ['{"sound":"0.5","music":0}', 1, 0],
    ['{"sound":0.25,"music":1,"other":1}', 0.25, 1],
  ];
  for (const [text, sound, music] of cases) {
    assert.deepEqual(createAudioVolume({ storage: storageWith(text) }).values, { sound, music }, String(text));
  }
});

test("what is set is clamped, and both values are written", () => {
  const storage = storageWith("nonsense");
  const volume = createAudioVolume({ storage });
  assert.equal(volume.set("music", 0.3), 0.3);
  assert.equal(storage.text, '{"sound":1,"music":0.3}');
  assert.equal(volume.set("music", 2), 1);
  assert.equal(volume.set("sound", Number.NaN), 0);
  const before = storage.text;
  assert.throws(() => volume.set("master" as "sound", 0.3), /^Error: unknown audio channel master$/);
  assert.equal(storage.text, before);
});

test("players follow their sliders, also when nothing can be stored", () => {
  const calls: unknown[] = [];
  const player = (name: string) => ({ setVolume: (...values: unknown[]) => void calls.push([name, ...values]) });
  const full = () => {
    throw new Error("full");
  };
  const volume = createAudioVolume({ storage: { getItem: () => null, setItem: full } });
  const song = volume.attach("music", player("song"));
  volume.attach("music", song);
  volume.attach("sound", player("click"));
  assert.deepEqual(calls.splice(0), [
    ["song", 0.5, { sound: 1, music: 0.5 }],
    ["click", 1, { sound: 1, music: 0.5 }],
  ]);
  volume.set("sound", 0.4);
  assert.deepEqual(calls.splice(0), [
    ["click", 0.4, { sound: 0.4, music: 0.5 }],
    ["song", 0.2, { sound: 0.4, music: 0.5 }],
  ]);
  volume.set("music", 1);
  assert.deepEqual(calls.splice(0), [["song", 0.4, { sound: 0.4, music: 1 }]]);

  volume.silence(true);
  volume.attach("sound", player("late"));
  volume.set("sound", 0.5);
  assert.deepEqual(
    calls.splice(0).map((call) => (call as unknown[])[1]),
    [0, 0, 0, 0, 0, 0],
  );
  volume.silence(false);
  assert.deepEqual(calls.splice(0), [
    ["click", 0.5, { sound: 0.5, music: 1 }],
    ["late", 0.5, { sound: 0.5, music: 1 }],
    ["song", 0.5, { sound: 0.5, music: 1 }],
  ]);
});
