/** What the benchmarks of the game share: a hero, his way into the game as a player takes it, and percentiles. */
import type { Page } from "playwright-core";
import type { Hero } from "../../engine/server/game.ts";
import { freePlace, receiveItem } from "../../engine/server/items/inventory.ts";
import { makeItem, plainItem } from "../../engine/server/items/item-generation.ts";
import { newPlayer } from "../../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../../engine/testing/sample-game.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_PAGE, PLAYER_CLASS } from "../../site/engine/values.ts";
import { click, importHero, inGame } from "../../tests/player.ts";
import { injectModule, openPage } from "./page.ts";

const NAME = "Ilka";
const STURDY = 8000 << 8;
/** Large items first; rings fill what is left. */
const ITEM_CODES = ["jrk", "bow", "wsd", "cap", "bts", "mp1", "rng"];

/** She may travel anywhere, and no monster can kill her. */
export function makeTraveller(hero: Hero): void {
  for (const flags of hero.waypoints) flags.fill(0xff);
  for (const words of hero.quests) words.fill(1);
  for (const stat of [STAT.lifeMax, STAT.life, STAT.staminaMax, STAT.stamina]) hero.stats.set(stat, STURDY);
}

/** A game in Node with the traveller in its town, whose inventory and stash are full. */
export async function heroInTown() {
  const server = sampleServer(await sampleGameData());
  const { game } = server;
  const { hero } = newPlayer(server, NAME, { playerClass: PLAYER_CLASS.Sorceress });
  makeTraveller(hero);
  const store = (code: string, page: number) => {
    const item = makeItem(game, plainItem(code, game.tables, game.random));
    const at = freePlace(game, hero, item, page);
    if (at) receiveItem(game, hero, item, at);
    return at !== null;
  };
  for (const page of [ITEM_PAGE.inventory, ITEM_PAGE.stash]) {
    for (let codes = ITEM_CODES; codes.length > 0; ) codes = codes.filter((code) => store(code, page));
  }
  return { server, hero };
}

const ENGINE = { "q9.js": "play/bench/crowded-engine-in-page.ts" };

/** From a page that was just opened to character selection, with the hero chosen. */
export async function chooseHero(page: Page): Promise<void> {
  const { server, hero } = await heroInTown();
  await importHero(page, server.saveHero(hero));
  await click(page, "select", "rows", NAME);
}

/** Character selection with the hero chosen. From here on the page's frames are timed. */
export async function openSelection(
  viewport?: { width: number; height: number },
  host?: string,
  scripts: Readonly<Record<string, string>> = {},
): Promise<Page> {
  const page = await openPage("?as=player", viewport, { ...ENGINE, ...scripts }, host);
  await chooseHero(page);
  await injectModule(page, "play/bench/animation-frames-in-page.ts");
  return page;
}

export async function enterGame(page: Page): Promise<void> {
  await click(page, "select", "OK");
  await inGame(page);
}

export const percentile = (times: readonly number[], share: number): number =>
  times.toSorted((a, b) => a - b)[Math.floor(share * (times.length - 1))]!;

export const median = (times: readonly number[]): number => percentile(times, 0.5);

export const ms = (milliseconds: number): string => `${milliseconds.toFixed(1)} ms`;
