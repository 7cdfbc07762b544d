import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { useBrowser } from "./browser.ts";
import { click, clickAt, clickWindow, pointAt, targetOf } from "./player.ts";

const { open } = useBrowser();

/** A list of regions in place of the empty one that is served. */
const withRegions = (page: Page) =>
  page.route("**/assets/skar-servers.json", (route) =>
    route.fulfill({
      json: { servers: ["Ashport", "U.S. East"].map((region) => ({ region, host: "127.0.0.1", ws: "" })) },
    }),
  );

/** Drops the page's timers of 10 s and more: on a slow machine the notice would end before the test clicks it. */
const withoutLongTimers = (page: Page) =>
  page.addInitScript(`{
    const start = setTimeout;
    window.setTimeout = (handler, ms, ...rest) => (ms >= 10_000 ? 0 : start(handler, ms, ...rest));
  }`);

const until = (page: Page, condition: () => unknown) => page.waitForFunction(condition, undefined, { polling: 20 });

/** Waits for a film and stops the page's clock in its midst: it can't end before the test skips it. */
async function holdFilm(page: Page, phase: "vrelmark" | "vrelholt" | "menu") {
  await page.waitForFunction(
    (phase) => {
      const shell = window.__q9Shell;
      const film = phase === "menu" ? shell?.cinematicsScreenEvidence.film : shell?.cinematicsEvidence;
      if (shell?.titlePhase !== phase || film?.waiting !== false) return false;
      const middle = performance.now() + 500;
      performance.now = () => middle;
      return true;
    },
    phase,
    { polling: "raf" },
  );
  await until(page, () => {
    const { cinematicsEvidence, cinematicsScreenEvidence } = window.__q9Shell!;
    return Number((cinematicsScreenEvidence.film ?? cinematicsEvidence).drawnIndex) > 3;
  });
}

const restartClock = (page: Page) => page.evaluate(() => Reflect.deleteProperty(performance, "now"));

test("films, notice, menu and everything behind it, by mouse and keys", async () => {
  const prepare = (fresh: Page) => Promise.all([withRegions(fresh), withoutLongTimers(fresh)]);
  const page = await open({ query: "?as=player", sound: true, prepare, viewport: { width: 1280, height: 720 } });
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(String(error)));

  // The first film runs; Escape skips it, a click the second one.
  await holdFilm(page, "vrelmark");
  await page.keyboard.press("Escape");
  await holdFilm(page, "vrelholt");
  await clickWindow(page, 640, 300);
  await restartClock(page);
  await until(page, () => window.__q9Shell?.titleEvidence.trademark?.lines?.every(({ text }) => text !== ""));
  await page.keyboard.press("Escape");
  assert.equal(await page.evaluate(() => window.__q9Shell?.titlePhase), "trademark", "Escape doesn't end the notice");

  // The click that ends the notice presses nothing in the menu behind it.
  await clickWindow(page, 640, 300);
  await until(page, () => window.__q9Shell?.titlePhase === "menu");
  await until(page, () => window.__q9Shell?.titleEvidence.gateway?.enabled);
  assert.deepEqual(await page.evaluate(() => window.__q9Shell?.titlePhaseLog.map(({ phase }) => phase)), [
    "vrelmark",
    "vrelholt",
    "trademark",
    "menu",
  ]);

  // A press that ends elsewhere does nothing.
  const credits = await targetOf(page, "title", "CREDITS");
  await pointAt(page, credits);
  await page.mouse.down();
  await until(page, () => window.__q9Shell?.titleEvidence.pressed === "CREDITS");
  await pointAt(page, [credits[0]!, credits[1]! - 200]);
  await page.mouse.up();
  assert.equal(await page.evaluate(() => window.__q9Shell?.screen), "title");

  await click(page, "title", "CREDITS");
  await until(page, () => Number(window.__q9Shell?.creditsEvidence.events) > 5);
  await page.keyboard.press("Escape");
  await until(page, () => window.__q9Shell?.screen === "title");
  await click(page, "title", "CREDITS");
  await until(page, () => window.__q9Shell?.screen === "credits");
  await click(page, "credits", "EXIT");
  await until(page, () => window.__q9Shell?.screen === "title");

  // A film from the menu, skipped by a click, and back by the button.
  await click(page, "title", "CINEMATICS");
  await click(page, "cinematics", "row0");
  await holdFilm(page, "menu");
  await clickWindow(page, 300, 300);
  await until(page, () => window.__q9Shell?.cinematicsScreenEvidence.playing === null);
  await restartClock(page);
  await click(page, "cinematics", "cancel");
  await until(page, () => window.__q9Shell?.screen === "title");

  // The regions: a row moves the highlight, OK keeps it.
  assert.equal(await page.evaluate(() => window.__q9Shell?.titleEvidence.gateway?.bar), "GATEWAY: U.S. EAST");
  await click(page, "title", "GATEWAY");
  await click(page, "titleGateways", "Ashport");
  const underDialog = await page.evaluate(() => {
    const shell = window.__q9Shell!;
    return Object.keys(shell.uiTargets().title!).filter((label) => shell.titleClick(label) !== -1);
  });
  assert.deepEqual(underDialog, [], "a script can't click the menu through the dialog");
  await page.keyboard.press("Enter");
  assert.equal(await page.evaluate(() => window.__q9Shell?.titleEvidence.gateway?.bar), "GATEWAY: ASHPORT");

  await click(page, "title", "EXIT QUORVATH");
  await until(page, () => window.__q9Shell?.exitEvidence.sequence?.phase === "panel");
  await clickAt(page, credits);
  // Nothing acts any more, but the hand still follows the mouse.
  await until(page, () => window.__q9Shell?.titleEvidence.hot === "CREDITS");
  assert.equal(await page.evaluate(() => window.__q9Shell?.screen), "title", "the menu is closed for good");

  assert.deepEqual(errors, []);
  assert.equal(await page.evaluate(() => window.__q9Shell?.frameErrors), 0);
});

test("the hand follows the mouse over the painted sides, whole, and leaves with it", async () => {
  const page = await open({ query: "?as=player", viewport: { width: 1280, height: 720 } });
  await until(page, () => window.__q9Shell?.titleEvidence.boxes);
  await page.evaluate(() => {
    window.__q9Shell!.titlePhase = "menu";
  });
  /** The corner of the canvas, and what lies left and right of the scene's edge: nothing moves there but the hand. */
  const look = () =>
    page.evaluate(() => {
      window.__q9Shell!.renderNow();
      const context = (document.getElementById("game") as HTMLCanvasElement).getContext("2d")!;
      const places = [
        [0, 0],
        [130, 300],
        [160, 300],
      ] as const;
      return places.map(([x, y]) => context.getImageData(x, y, 30, 40).data.join());
    });
  const black = new Array(30 * 40).fill("0,0,0,255").join();
  while ((await look()).includes(black)) await page.waitForTimeout(50);

  const bare = await look();
  await page.mouse.move(145, 300);
  const pointed = await look();
  assert.deepEqual(
    pointed.map((place, i) => place !== bare[i]),
    [false, true, true],
  );
  await page.evaluate(() => document.getElementById("game")?.dispatchEvent(new PointerEvent("pointerleave")));
  assert.deepEqual(await look(), bare);
});

test("without its archive no film holds the visitor up", async () => {
  const page = await open({
    query: "?as=player",
    prepare: (page) => page.route("**/retail/q9video.mpq", (route) => route.fulfill({ status: 404 })),
  });
  await until(page, () => window.__q9Shell?.titlePhaseLog.some(({ phase }) => phase === "trademark"));
  await until(page, () => window.__q9Shell?.titleEvidence.boxes);
  assert.equal(await page.evaluate(() => document.body.classList.contains("unsupported")), false);
});

test("a hidden tab builds the title without frames and without short timers", async () => {
  const page = await open({
    query: "?as=player",
    prepare: (page) =>
      page.addInitScript(`
        Object.defineProperty(document, "hidden", { value: true });
        window.requestAnimationFrame = () => 0;
        const timeout = window.setTimeout;
        window.setTimeout = (run, ms) => (ms || !window.__q9?.ready ? timeout(run, ms) : 0);`),
  });
  await until(page, () => window.__q9Shell?.titleEvidence.boxes);
});

test("a menu entry builds its screen at once, and a script's steps are measured", async () => {
  const page = await open({ query: "?perf=1" });
  await until(page, () => window.__q9Shell?.titleEvidence.boxes && window.__q9Shell.perfReport().on);
  for (const [label, evidence] of [
    ["CREDITS", "creditsEvidence"],
    ["CINEMATICS", "cinematicsScreenEvidence"],
    ["OTHER MULTIPLAYER", "otherMultiplayerEvidence"],
  ] as const) {
    const error = await page.evaluate(
      ([label, evidence]) => {
        window.__q9Shell!.titlePhase = "menu";
        window.__q9Shell!.titleClick(label);
        return window.__q9Shell![evidence].error;
      },
      [label, evidence] as const,
    );
    assert.equal(error, "", label);
    await page.keyboard.press("Escape");
  }
  const { exits, updates } = await page.evaluate(() => {
    const shell = window.__q9Shell!;
    shell.perfReset();
    shell.step();
    shell.stepClock(3);
    return { exits: shell.exitEvidence, updates: shell.perfReport().passes.update?.n };
  });
  assert.deepEqual(exits, { count: 3, screen: "title", sequence: null });
  assert.equal(updates, 2);

  await page.evaluate(() => window.__q9Shell!.titleClick("OTHER MULTIPLAYER"));
  await click(page, "otherMultiplayer", "tcpip");
  await click(page, "otherMultiplayer", "host");
  await until(page, () => window.__q9Shell?.screen === "select");
  assert.equal(await page.evaluate(() => window.__q9Shell?.otherMultiplayerEvidence.error), "not built");
});
