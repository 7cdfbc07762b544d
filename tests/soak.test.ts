/** Long and careless play, stepped inside the page. `npm run soak` is the long form of the first test. */
import assert from "node:assert/strict";
import { after, type TestContext, test } from "node:test";
import { HERO } from "../engine/rules/house-rules.ts";
import { servePage, startTestBrowser } from "../play/browser.ts";
import { assertFlat, startDriver, TICKS_PER_MINUTE } from "../play/soak/driver.ts";
import { assertNothingDoubled, assertShownAsHeld, eventsOfLosses, wealthOf } from "../play/soak/item-checks.ts";
import { ask, assertNoFrameErrors } from "./player.ts";

const served = await servePage(startTestBrowser);
after(() => served.close());

async function start(t: TestContext, seed: number) {
  const driver = await startDriver(served, seed);
  t.after(() => driver.page.close());
  return driver;
}

test("minutes of random input in the town and the field cause no error, and take nothing without an event", async (t) => {
  const { page, run } = await start(t, 1);
  await run("enterGame");
  // Chance decides when the hero first leaves the town.
  let levels: readonly number[] = [];
  for (let minute = 0; minute < 3 || (!levels.includes(2) && minute < 15); minute++) {
    const played = await run("play", TICKS_PER_MINUTE);
    eventsOfLosses(played.looks);
    levels = played.levels;
  }
  assert.deepEqual(levels.slice(0, 2), [1, 2]);
  await assertNoFrameErrors(page);
});

test("fourteen games in one page leave nothing behind", async (t) => {
  const { page, run, measure } = await start(t, 2);
  // The engine lays out its table of objects when the pointer first rests on one, in whichever game that is.
  await page.evaluate(() => window.Module!.ccall("q9_datatbl", "string", ["string"], ["objects"]));
  const usages = [];
  for (let game = 1; game <= 14; game++) {
    await run("leaveLoadingGame");
    await run("enterGame");
    // So does the page with its buffer for tooltips, at the first one.
    if (game === 1) assert.ok((await ask(page, (shell) => shell.carriedItems)).length > 0);
    await run("saveAndExit");
    if (game > 5) usages.push(await measure());
  }
  assertFlat(usages, { heapKB: 1400, buffersKB: 1400, nodes: 33 });
});

test("random input on the item panels, death, and Save and Exit neither lose nor double anything", async (t) => {
  const { run } = await start(t, 4);
  await run("enterGame");
  const missed = new Set(["swapCursorBuffer", "unequip", "beltPlace", "dropGold", "buy", "sell"]);
  // Short turns, so that he comes to the shop before all he has is in the stash; more of them until chance has
  // reached every kind of request.
  for (let round = 0; round < 4 || (missed.size > 0 && round < 16); round++) {
    for (const window of ["cube", "shop", "stash"] as const) {
      const looks = await run("playWithItems", window, 50);
      eventsOfLosses(looks);
      for (const [i, look] of looks.entries()) {
        assertShownAsHeld(look);
        assertNothingDoubled(looks[i - 1] ?? look, look);
        for (const name of look.accepted) missed.delete(name);
      }
    }
  }
  assert.deepEqual([...missed], [], "the input reached every kind of request");

  await run("liftAnItem");
  const alive = wealthOf(await run("look"));
  await run("die");
  const risen = await run("look");
  assertShownAsHeld(risen);
  assert.deepEqual(wealthOf(risen), { ...alive, gold: alive.gold - Math.floor(alive.gold * HERO.goldLost) });

  await run("liftAnItem");
  await run("saveAndExit");
  await run("enterGame");
  const back = await run("look");
  assertShownAsHeld(back);
  assert.deepEqual(wealthOf(back), wealthOf(risen));
});

test("a hero who dies with a scroll at the ready gets up again", async (t) => {
  const { page, run } = await start(t, 4);
  await run("enterGame");
  await run("readyScroll");
  await run("die");
  assert.equal(await ask(page, (shell) => shell.snapshot!.level), 1);
});

test("Escape leaves the menu of a hero who has a scroll at the ready", async (t) => {
  const { page, run } = await start(t, 4);
  await run("enterGame");
  await run("readyScroll");
  await run("openMenuByMouse");
  await run("closeEverything");
  assert.equal(await ask(page, (shell) => shell.gameMenuEvidence.open), false);
});

const BROKEN = [
  { what: "sprites and tile libraries", pattern: "global.(chars|monsters|objects|items|missiles|overlays|tiles)" },
  { what: "tables", pattern: "\\.(txt|bin)$" },
];

for (const { what, pattern } of BROKEN) {
  test(`missing and damaged ${what} cost their own picture, never the frame`, async (t) => {
    const { page, run } = await start(t, 3);
    await run("breakFiles", pattern, 0.4);
    await run("enterGame");
    await run("play", TICKS_PER_MINUTE / 2);
    const faults = new Set(Object.values(await run("brokenFiles")));
    assert.deepEqual([...faults].sort(), ["cut short", "garbled", "missing"]);
    assert.ok(await ask(page, (shell) => shell.controlPanelEvidence), "the frame is drawn to its end");
  });
}
