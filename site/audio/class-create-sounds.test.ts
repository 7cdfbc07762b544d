import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeAudio, fakeFiles } from "../lib/testing/audio.ts";
import { soundTable } from "../lib/testing/sound-table.ts";
import { settled } from "../lib/testing/until.ts";
import { shortWav } from "../lib/testing/wav.ts";
import { createClassSelectSoundPlayer } from "./class-create-sounds.ts";
import { SOUND_TABLE } from "./unit-sound-resolver.ts";

const path = (name: string) => `data\\global\\sfx\\Cursor\\intro\\${name}.wav`;

test("sounds start in the order asked, past a slow file, a missing one and a screen that was left, and follow the slider", async () => {
  const audio = fakeAudio();
  const { read } = fakeFiles({
    [path("amazon select")]: shortWav(),
    [path("druid select")]: shortWav(),
    [SOUND_TABLE]: new TextEncoder().encode(
      soundTable([{ FileName: "cursor\\intro\\amazon select.wav", Volume: 100 }]),
    ),
  });
  const slow = async ([file]: readonly string[]) => void (file === path("amazon select") && (await settled()));
  const player = createClassSelectSoundPlayer({ read, fetched: slow, AudioContextClass: audio.AudioContextClass });

  const { signal } = new AbortController();
  const results = await Promise.allSettled([
    player.play("amazon", "select", signal),
    player.play("amazon", "deselect", signal),
    player.play("jester", "select", signal),
    player.play("druid", "select", AbortSignal.abort()),
    player.play("druid", "select", signal),
  ]);
  assert.deepEqual(
    results.map((result) => (result.status === "fulfilled" ? result.value.start?.order : "failed")),
    [0, "failed", "failed", "failed", 1],
  );
  player.setVolume(0.3);
  const [withRow, withoutRow] = audio.sources.map((sound) => Math.round(audio.loudness(sound) * 255));
  assert.deepEqual([withRow, withoutRow], [30, 77]);
});
