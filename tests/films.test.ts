/*
 * Follows the title's films from the decoder's worker to the canvas, when all goes well and when
 * the decoder is absent, fails midway or gets no data. Films run by the clock, so the tests that
 * look at single pictures pin a frame first and release or replace it later. Progress is read from
 * the shell's evidence and its log of phases, and the network is faked by routes on the browser's
 * context.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { bootOf, useBrowser } from "./browser.ts";
import { clickWindow } from "./player.ts";

const { open } = useBrowser();

const decoders = (page: Page) => page.workers().filter((worker) => worker.url().includes("film"));

/** Holds the first film from the page's start: a film ends by the wall clock, however slowly the test follows it. */
const holdFirstFilm = (page: Page) =>
  page.addInitScript(`Object.defineProperty(window, "__q9Shell", {
    configurable: true,
    set(value) {
      Object.defineProperty(window, "__q9Shell", { value });
      value.pinMovieFrame(0);
    },
  })`);

/**
 * Reliable only while the film is held at frame 0, because a running film could pass that frame
 * between two polls.
 */
const untilFilmIsOpen = (page: Page) =>
  page.waitForFunction(() => window.__q9Shell?.cinematicsEvidence.drawnIndex === 0);
/**
 * Searches the log and not the current phase, which may already have moved on by the time of a
 * poll.
 */
const untilPhaseEntered = (page: Page, phase: string) =>
  page.waitForFunction((phase) => window.__q9Shell?.titlePhaseLog.some((entry) => entry.phase === phase), phase);

/** The browser reports a worker's end some time after the page has ended it. */
const untilDecodersEnd = (page: Page) =>
  Promise.all(decoders(page).map((worker) => new Promise((resolve) => worker.once("close", resolve))));

test("films are shown pixel by pixel, and leave no worker behind", async () => {
  const page = await open({ prepare: holdFirstFilm });
  // Each name is the phase to go to after the checks, so the first pass samples the opening film
  // and the second the film of "vrelholt".
  for (const next of ["vrelholt", "trademark"] as const) {
    await untilFilmIsOpen(page);
    assert.equal(await page.evaluate(() => window.__q9Shell!.pinMovieFrame(10)), 10);
    const samples = await page.evaluate(() => {
      window.__q9Shell?.renderNow();
      return window.__q9Shell?.movieSamples();
    });
    // Without this count, an empty or absent list would pass the comparison below unseen.
    assert.equal(samples?.length, 5);
    for (const { source, output } of samples ?? []) assert.deepEqual(output, source);
    // The phase changes and the pin is set in one turn, so the next film can't run on before it is
    // held.
    await page.evaluate((next) => {
      window.__q9Shell!.titlePhase = next;
      return window.__q9Shell!.pinMovieFrame(0);
    }, next);
  }
  await untilDecodersEnd(page);
});

test("without a decoder the page goes on to its notice", async () => {
  const page = await open({
    prepare: (page) => page.context().route("**/film-decoder.js", (route) => route.fulfill({ status: 404 })),
  });
  await bootOf(page);
  await untilPhaseEntered(page, "trademark");
  await untilDecodersEnd(page);
});

/** The decoder's worker for a film that fails at the second frame. */
const damagedFilm = `
  const picture = { yuv: new Uint8Array(640 * 480 * 1.5).fill(128), strides: [640, 320, 320] };
  postMessage({ canDecode: true });
  postMessage({ frame: { picture, sounds: [] } });
  postMessage({ error: "damaged" });`;

test("a film that fails on the way holds its picture for its time", async () => {
  const page = await open({
    async prepare(page) {
      await holdFirstFilm(page);
      await page.context().route("**/film-decoder.js", async (route) => {
        // A worker needs the headers of the real response.
        await route.fulfill({ response: await route.fetch(), body: damagedFilm });
      });
    },
  });
  await untilFilmIsOpen(page);
  // Frame 1 is where the damaged film reports its error, so it can't be reached and the answer is
  // -1, while frame 0 stays drawn.
  assert.equal(await page.evaluate(() => window.__q9Shell!.pinMovieFrame(1)), -1);
  const film = await page.evaluate(() => window.__q9Shell!.cinematicsEvidence);
  assert.deepEqual([film.drawnIndex, film.error], [0, ""], "a lasting error would bring up the failure screen");
  // The hold has to end before the title can move on to its next phase.
  await page.evaluate(() => window.__q9Shell!.pinMovieFrame(-1));
  await untilPhaseEntered(page, "vrelholt");
  const endedAt = await page.evaluate(() => window.__q9Shell!.titlePhaseLog[1]!.at);
  // The second log entry marks the end of the first film. Rounding up forgives a fraction of a
  // millisecond: 4999.3 counts as 5000 against a duration of 5000.
  assert.ok(Math.ceil(endedAt - film.startedAt!) >= film.durationMs!);
});

test("while a film is on its way the page says so, and Escape leads back", async () => {
  const page = await open({ query: "?as=player" });
  await page.waitForFunction(() => window.__q9Shell?.titleEvidence.boxes);
  // The network gives no more of the films.
  await page.context().route("**/q9video.mpq*", () => {});
  await page.evaluate(() => {
    window.__q9Shell!.titlePhase = "menu";
    window.__q9Shell!.titleClick("CINEMATICS");
  });
  await page.waitForFunction(() => JSON.stringify(window.__q9Shell?.uiTargets()).includes("row0"));
  const [x, y] = await page.evaluate(
    () => (window.__q9Shell!.uiTargets().cinematics as unknown as { row0: number[] }).row0,
  );
  await clickWindow(page, x!, y!);
  const playing = () => page.evaluate(() => window.__q9Shell?.cinematicsScreenEvidence.playing);
  // Row 0 is playing although none of its data has come. Null would mean that no film is playing,
  // so 0 must not be taken for that.
  assert.equal(await playing(), 0);
  // The notice is all that there is on the black canvas.
  await page.waitForFunction(() => {
    const canvas = document.querySelector<HTMLCanvasElement>("#game")!;
    // Reads the middle half of the width, in the ten rows just above the centre. On a canvas of
    // 640 × 480 that is 320 pixels from x = 160, in rows 230 to 239. Alpha is left out below,
    // since an opaque black pixel would otherwise count as text.
    const [x, y] = [canvas.width / 4, canvas.height / 2 - 10];
    const { data } = canvas.getContext("2d")!.getImageData(x, y, 2 * x, 10);
    return data.some((value, i) => i % 4 < 3 && value > 100);
  });
  await page.keyboard.press("Escape");
  assert.equal(await playing(), null);
});
