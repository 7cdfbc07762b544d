/**
 * Drives the player's page with seeded random input, far faster than real time: the page's clock is held, and the
 * events are made inside the page (`in-page/`). This half opens the page, gives it a hero and measures its memory.
 */
import assert from "node:assert/strict";
import type { Page } from "playwright-core";
import { findUnit, give, newPlayer, person } from "../../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../../engine/testing/sample-game.ts";
import { STASH } from "../../engine/testing/sample-ids.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_QUALITY } from "../../site/engine/values.ts";
import { TICK_MS } from "../../site/lib/game-tick.ts";
import { HANG_TIMEOUT_MS } from "../../site/lib/testing/until.ts";
import { AS_PLAYER, importHero, targetOf } from "../../tests/player.ts";
import { bundle } from "../bench/page.ts";
import { doLess, type ServedPage } from "../browser.ts";
import type { Soak } from "./in-page/main.ts";
import type { Places } from "./in-page/visitor.ts";

const HERO_NAME = "Ulf";
export const TICKS_PER_MINUTE = 60_000 / TICK_MS;

const data = await sampleGameData();
export const newServer = () => sampleServer(data);

const BELONGINGS = ["gax", "shd", "lbl", "rng", "gmr", "tbk", "tps", "ids", "hp1", "hp1", "mp1", "mp1"];

/** A hero with things to move and points to spend, and the places of his world. */
function newHero(playerClass: number): { file: Uint8Array; places: Places } {
  const server = newServer();
  const player = newPlayer(server, HERO_NAME, { playerClass });
  player.hero.stats.set(STAT.gold, 5000).set(STAT.strength, 60).set(STAT.statPoints, 20).set(STAT.skillPoints, 5);
  for (const code of BELONGINGS) give(server, player, code);
  give(server, player, "cap", { flags: 0, quality: ITEM_QUALITY.magic, prefix: 1 });
  const unitsOf = (level: number) => [...server.game.units.values()].filter(({ room }) => room?.level === level);
  // Stairs count several times, or the hero would hardly ever change the level.
  const goalsOf = (level: number) => unitsOf(level).flatMap(({ kind, at }) => Array(kind === "exit" ? 6 : 1).fill(at));
  const places = {
    stash: findUnit(server, "object", ({ row }) => row.classId === STASH).at,
    smith: person(server, "smith").at,
    townspeople: unitsOf(1).flatMap(({ kind, at }) => (kind === "monster" ? [at] : [])),
    wilds: { 2: goalsOf(2), 3: goalsOf(3) },
  };
  return { file: server.saveHero(player.hero), places };
}

export type Driver = Awaited<ReturnType<typeof startDriver>>;

/** Opens the page at character selection. The seed decides the hero's class and all input. */
export async function startDriver({ browser, address }: ServedPage, seed: number) {
  const page = await browser.newPage({ viewport: AS_PLAYER.viewport });
  const errors: string[] = [];
  page.on("pageerror", (error) => errors.push(error.stack ?? error.message));
  page.setDefaultTimeout(HANG_TIMEOUT_MS);
  await page.addInitScript(doLess);
  await page.addInitScript(await bundle("play/soak/in-page/main.ts"));
  await page.goto(address + AS_PLAYER.query);
  const { file, places } = newHero(seed % data.rows.classes.length);
  await importHero(page, file);
  await targetOf(page, "select", "rows", HERO_NAME);
  await page.evaluate(([seed, places]) => window.startSoak(seed, places), [seed, places] as const);

  /** Calls a function of the page's half. It fails on a frame error, and on any exception that nobody caught. */
  async function run<Name extends keyof Soak>(name: Name, ...args: Parameters<Soak[Name]>) {
    const result = await page.evaluate(`window.soak.${name}(...${JSON.stringify(args)})`);
    assert.deepEqual(errors, []);
    return result as Awaited<ReturnType<Soak[Name]>>;
  }
  return { page, run, measure: async () => ({ ...(await measureHeap(page)), ...(await run("countResources")) }) };
}

/** The heap's size includes the contents of typed arrays; the nodes include every cached canvas. */
async function measureHeap(page: Page) {
  const session = await page.context().newCDPSession(page);
  // The first collection only releases what the second one frees.
  for (let i = 0; i < 2; i++) await session.send("HeapProfiler.collectGarbage");
  const { usedSize, backingStorageSize } = await session.send("Runtime.getHeapUsage");
  const { nodes, jsEventListeners } = await session.send("Memory.getDOMCounters");
  await session.detach();
  return { heapKB: usedSize >> 10, buffersKB: backingStorageSize >> 10, nodes, listeners: jsEventListeners };
}

export type Usage = Awaited<ReturnType<Driver["measure"]>>;

/**
 * Asserts that no figure grows by more than its allowance, which is 0 unless given. Caches fill and empty, and sounds
 * come and go, so it compares the lowest figure of the last third with the highest of the first third.
 */
export function assertFlat(usages: readonly Usage[], allowance: Partial<Usage>): void {
  const third = Math.ceil(usages.length / 3);
  assert.ok(usages.length > 1, "too short to tell whether memory is flat");
  for (const name of Object.keys(usages[0]!) as (keyof Usage)[]) {
    const figures = usages.map((usage) => usage[name]);
    const growth = Math.min(...figures.slice(-third)) - Math.max(...figures.slice(0, third));
    assert.ok(growth <= (allowance[name] ?? 0), `${name} grows: ${figures.join(", ")}`);
  }
}
