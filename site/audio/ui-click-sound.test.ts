import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeAudio, fakeFiles } from "../lib/testing/audio.ts";
import { soundTable } from "../lib/testing/sound-table.ts";
import { settled } from "../lib/testing/until.ts";
import { shortWav } from "../lib/testing/wav.ts";
import { createUiClickSoundPlayer, isUiButtonClick, UI_BUTTON_CLICK } from "./ui-click-sound.ts";

const TABLE = "data\\global\\excel\\Sounds.txt";

function setUp({ fileName = "Cursor\\Button.wav", canvas = new EventTarget(), audio = fakeAudio() } = {}) {
  const files: Record<string, Uint8Array> = {
    [TABLE]: new TextEncoder().encode(soundTable([{ Sound: UI_BUTTON_CLICK.handle, FileName: fileName }])),
    [UI_BUTTON_CLICK.path]: shortWav(),
  };
  const { read, asked } = fakeFiles(files);
  const player = createUiClickSoundPlayer({ read, canvas, AudioContextClass: audio.AudioContextClass });
  return { audio, player, canvas, files, asked };
}

/** What the canvas hears once the shell has dealt with a press. */
function press(spent: string | null, { button = 0, taken = true } = {}) {
  const event = new Event("pointerdown", { cancelable: true });
  if (taken) event.preventDefault();
  return Object.assign(event, { button, __q9ClickRecord: { spent } });
}

test("a press on a button clicks, but not one that does nothing, acts on the world or has a sound of its own", () => {
  for (const spent of [null, "belt", "gameMenu"]) assert.equal(isUiButtonClick(press(spent)), true, `${spent}`);
  for (const spent of ["world", "corpse", "warp", "npc", "object", "weaponTab", "trade", "dead"]) {
    assert.equal(isUiButtonClick(press(spent)), false, spent);
  }
  assert.equal(isUiButtonClick(press(null, { button: 2 })), false);
  assert.equal(isUiButtonClick(press(null, { taken: false })), false);
});

test("quick presses overlap, from one reading of the file, at the slider's volume", async () => {
  const { audio, player, canvas, asked } = setUp();
  player.setVolume(0.5, { sound: 0.5, music: 1 });
  canvas.dispatchEvent(press("belt"));
  canvas.dispatchEvent(press("belt"));
  canvas.dispatchEvent(press("world"));
  await settled();
  assert.equal(audio.sources.length, 2);
  assert.deepEqual(asked, [UI_BUTTON_CLICK.path, TABLE]);
  const [click] = audio.sources;
  assert.equal(audio.loudness(click!), 127 / 255);
  player.setVolume(0);
  assert.equal(audio.loudness(click!), 0);
  const { requested, started, decoded, error } = player.evidence();
  assert.deepEqual({ requested, started, decoded, error }, { requested: 2, started: 2, decoded: true, error: "" });
});

test("the file is there before the first press", async () => {
  const { player } = setUp();
  await settled();
  assert.equal(player.evidence().decoded, true);
});

test("presses from before the file had come aren't heard together once it has", async () => {
  const { audio, player } = setUp();
  const early = [player.play(), player.play()];
  audio.context.currentTime += 2;
  await Promise.all([...early, player.play()]);
  assert.equal(audio.sources.length, 1);
});

test("presses from before the first gesture, or while headphones connect, aren't heard together", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  for (const state of ["suspended", "running"] as const) {
    const { audio, player } = setUp({ audio: fakeAudio(state) });
    await player.play();
    t.mock.timers.tick(1000);
    await player.play();
    audio.unlock();
    audio.context.currentTime += 1;
    t.mock.timers.tick(1000);
    const isConnected = audio.sources.map(({ outputs }) => outputs.length > 0);
    assert.deepEqual(isConnected, [false, true], state);
  }
});

test("a damaged file keeps presses silent until it can be read", async () => {
  const { audio, player, canvas, files } = setUp();
  const wav = files[UI_BUTTON_CLICK.path]!;
  files[UI_BUTTON_CLICK.path] = wav.slice(0, 20);
  canvas.dispatchEvent(press("belt"));
  await settled();
  assert.deepEqual([player.evidence().decoded, player.evidence().error], [false, "WAV RIFF length exceeds input"]);
  files[UI_BUTTON_CLICK.path] = wav;
  canvas.dispatchEvent(press("belt"));
  await settled();
  assert.equal(audio.sources.length, 1);
});

test("the sound table must name the file that is played", async () => {
  const { audio, player } = setUp({ fileName: "cursor\\other.wav" });
  await assert.rejects(player.play(), /^Error: Sounds\.txt cursor_button_click source row is missing or mismatched$/);
  assert.equal(audio.sources.length, 0);
});

test("a new game's player takes the place of the one before", async () => {
  const first = setUp();
  const second = setUp({ canvas: first.canvas });
  assert.equal(first.audio.context.state, "closed");
  first.canvas.dispatchEvent(press("belt"));
  await settled();
  assert.deepEqual([first.audio.sources.length, second.audio.sources.length], [0, 1]);
});
