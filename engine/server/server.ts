/**
 * The game server: one world generated from a seed, for any number of players. It uses no browser API and no clock:
 * its host ticks it 25 times a second and transports the packets.
 */
import { ITEM_PAGE } from "../../site/engine/values.ts";
import { runMonsters } from "./combat/monsters.ts";
import { flyMissiles } from "./combat/skill-use.ts";
import { endStates, holdAura } from "./combat/states.ts";
import { type Admission, connect } from "./connections.ts";
import { enterWorld, leaveWorld } from "./enter-and-leave.ts";
import type { Game, Hero } from "./game.ts";
import { sendSkills } from "./hero-skills.ts";
import { isAlive, recover, sendResources, sendStats } from "./heroes.ts";
import { consumeItem, type ItemPlace, receiveItem, roomForAll, storedOn } from "./items/inventory.ts";
import { endLostAim } from "./items/scrolls.ts";
import { closeDistantStash } from "./items/stash-and-cube.ts";
import { changePace, walkATick } from "./movement.ts";
import { type HeroIdentity, newHero } from "./new-hero.ts";
import { createGame, type GameOptions } from "./populate.ts";
import { loadHero, readItems, saveHero, writeItems } from "./save.ts";

export function createGameServer(options: GameOptions) {
  const game = createGame(options);
  return {
    /** The game's state, for reading. */
    game,
    /** Creates a new hero in the town. */
    createHero(identity: HeroIdentity): Hero {
      const hero = newHero(game, identity);
      enterWorld(game, hero);
      return hero;
    },
    /** The hero of a character file; a file that is refused gives a code of `SAVE_ERROR`. */
    loadHero(file: Uint8Array): Hero | number {
      const hero = loadHero(game, file);
      if (typeof hero !== "number") enterWorld(game, hero);
      return hero;
    },
    saveHero: (hero: Hero) => saveHero(game, hero),
    /** Serialises the stash's items, for the stash pages that the page stores itself. */
    readStash: (hero: Hero) => writeItems(game, storedOn(hero, ITEM_PAGE.stash)),
    /** Replaces the stash's items; returns false and changes nothing when any is invalid or doesn't fit. */
    fillStash: (hero: Hero, section: Uint8Array) => fillStash(game, hero, section),
    /** Takes a hero out of the world, with all that is his. */
    removeHero: (hero: Hero) => leaveWorld(game, hero),
    /** Opens a connection; its logon names the hero to play. */
    connect: (admit: Admission) => connect(game, admit),
    tick: () => tick(game),
  };
}
export type GameServer = ReturnType<typeof createGameServer>;

function fillStash(game: Game, hero: Hero, section: Uint8Array): boolean {
  const items = readItems(game, section);
  const places = items && roomForAll(game, { ...hero, items: new Map() }, items, ITEM_PAGE.stash);
  if (!places) return false;
  for (const item of storedOn(hero, ITEM_PAGE.stash)) consumeItem(game, hero, item);
  items.forEach((item, i) => {
    receiveItem(game, hero, item, places[i] as ItemPlace);
  });
  return true;
}

function tick(game: Game): void {
  game.tick++;
  const due = game.timers.get(game.tick);
  game.timers.delete(game.tick);
  for (const run of due ?? []) run();
  for (const hero of game.heroes) runHero(game, hero);
  runMonsters(game);
  flyMissiles(game);
  for (const hero of game.heroes) {
    endLostAim(hero);
    sendStats(hero);
    sendSkills(hero);
    sendResources(hero);
  }
}

function runHero(game: Game, hero: Hero): void {
  if (!isAlive(hero)) return;
  holdAura(game, hero);
  endStates(game, hero);
  if (hero.next && game.tick >= hero.busyUntil) {
    const { next } = hero;
    hero.next = null;
    next(game, hero);
  }
  changePace(hero);
  walkATick(game, hero);
  closeDistantStash(hero);
  recover(hero);
}
