/** The sound of a game, measured at the outputs of the page's audio contexts. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { bundle } from "../play/bench/page.ts";
import { SAMPLE_RATE, writeWav } from "../sample/writers/wav.ts";
import { until } from "../site/lib/testing/until.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  clickUntil,
  type Probe,
  playSavedHero,
  saveAndExit,
  startNewHero,
  waitFor,
} from "./player.ts";

const { open } = useBrowser();
const SOUNDS = "**/q9sfx.mpq*";

declare global {
  interface Window {
    /** The current peak of each open audio context that has an output. */
    audioPeaks(): number[];
  }
}

/** Puts a meter on everything that is connected to the speakers. */
const METERS = `{
  const meters = [];
  const { connect } = AudioNode.prototype;
  AudioNode.prototype.connect = function (target, ...ports) {
    if (target instanceof AudioDestinationNode) meters.push(connect.call(this, this.context.createAnalyser()));
    return connect.call(this, target, ...ports);
  };
  window.audioPeaks = () => meters.filter(({ context }) => context.state !== "closed").map((meter) => {
    const samples = new Float32Array(meter.fftSize);
    meter.getFloatTimeDomainData(samples);
    return Math.max(...samples.map(Math.abs));
  });
}`;

const waitForAudible = (page: Page, count: number) =>
  waitFor(page, (_, count) => window.audioPeaks().filter((peak) => peak > 0).length === count, count);

/** Walks east until the sound of the rain has been asked for. */
const walkIntoRain = (page: Page) =>
  clickUntil(
    page,
    ({ snapshot }) => [{ x: snapshot!.player.x + 8, y: snapshot!.player.y - 0.5 }],
    ({ soundEvents }) => soundEvents.some((sound) => "handle" in sound && sound.handle?.startsWith("rain")),
  );

/** Whether a sound whose name begins like this has been heard. */
const isHeard: Probe<{ name: string }, boolean> = ({ soundEvents }, { name }) =>
  soundEvents.some((sound) => "handle" in sound && sound.started && sound.handle?.startsWith(name));

/** To and fro, since a step whose file comes too late stays silent. */
async function walkUntilStepHeard(page: Page): Promise<void> {
  const { x, y } = await ask(page, ({ snapshot }) => snapshot!.player);
  await clickUntil(page, ({ snapshot }, { x, y }) => [{ x: snapshot!.player.x > x + 2 ? x : x + 4, y }], isHeard, {
    name: "step_heavy",
    x,
    y,
  });
}

test("a game has music, wind, steps and rain, and leaves neither a sound nor an audio context behind", async () => {
  const page = await open({ ...AS_PLAYER, realTime: true, sound: true, prepare: (page) => page.addInitScript(METERS) });
  await startNewHero(page);
  await walkUntilStepHeard(page);
  let refused = 0;
  await page.route(SOUNDS, (route) => {
    refused++;
    return route.fulfill({ status: 503 });
  });
  await walkIntoRain(page);
  refused = 0;
  await until("the host refuses the sound", () => refused > 2);
  await page.unroute(SOUNDS);
  await waitFor(page, isHeard, { name: "rain" });
  // The music, the ambience and the effects each have a context.
  await waitForAudible(page, 3);
  const contexts = await ask(page, () => window.audioPeaks().length);

  await saveAndExit(page);
  await waitFor(page, ({ music }) => music?.activeSoundId === "title");
  await waitForAudible(page, 1);

  await playSavedHero(page, "Ulf");
  await waitFor(page, ({ ambience, music }) => ambience?.loopId && music?.activeSoundId !== "title");
  assert.equal(await ask(page, () => window.audioPeaks().length), contexts);
  assert.equal(await ask(page, ({ soundEvents }) => soundEvents.some(({ kind }) => kind === "weather")), false);
  await assertNoFrameErrors(page);
  await page.close();
});

test("a song begins, loops and is turned down without a click or a gap, although the browser resamples it", async () => {
  // Forty whole waves, cut at a crest.
  const wave = (seconds: number) => 0.5 * Math.cos(2 * Math.PI * 100 * seconds);
  const file = writeWav(Float32Array.from({ length: 0.4 * SAMPLE_RATE }, (_, i) => wave(i / SAMPLE_RATE)));
  const page = await open({ sound: true, query: "manifest.webmanifest" });
  await page.addScriptTag({ content: await bundle("tests/song-in-page.ts") });
  for (const rate of [44_100, 48_000]) {
    const heard = await page.evaluate(({ file, rate }) => window.renderSong(file, rate), { file, rate });
    const jump = heard.findIndex((sample, i) => Math.abs(sample - (heard[i - 1] ?? 0)) > 0.02);
    assert.equal(jump, -1, `a jump at ${rate} Hz`);
    const isLoud = (seconds: number) => seconds > 0.03 && seconds < 0.5;
    const wrong = heard.findIndex((sample, i) => isLoud(i / rate) && Math.abs(sample - wave(i / rate)) > 0.01);
    assert.equal(wrong, -1, `at ${rate} Hz`);
  }
  await page.close();
});
