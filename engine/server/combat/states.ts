/** States on a hero, which modify his stats: timed ones, and the aura that his right hand holds. */
import { SERVER_PACKETS } from "../../../site/engine/packets/server-packets.ts";
import type { Game, Hero } from "../game.ts";
import { updateDerivedStats } from "../heroes.ts";
import { unitIdFields } from "../unit-descriptions.ts";
import { sendToWatchers } from "../visibility.ts";

function tell(game: Game, hero: Hero, name: string, on: boolean): void {
  const state = game.tables.states.find((row) => row.name === name);
  if (state)
    sendToWatchers(hero, SERVER_PACKETS.unitState.compose({ ...unitIdFields(hero), state: state.id, on: Number(on) }));
}

/** Adding a state that is already active keeps the later end. */
export function holdState(game: Game, hero: Hero, name: string, ticks: number): void {
  const until = game.tick + ticks;
  const held = hero.states.get(name);
  hero.states.set(name, Math.max(until, held ?? 0));
  if (held !== undefined) return;
  tell(game, hero, name, true);
  updateDerivedStats(game, hero);
}

/** An aura lasts while its skill is in the right hand. Before a hero has entered, his client couldn't hear of it. */
export function holdAura(game: Game, hero: Hero): void {
  const skill = game.tables.skills[hero.selected.right];
  if (skill?.aura && hero.client) holdState(game, hero, skill.with, 1);
}

/** Ends the states that are over by this tick. */
export function endStates(game: Game, hero: Hero, tick = game.tick): void {
  for (const [name, until] of hero.states) {
    if (until > tick) continue;
    hero.states.delete(name);
    tell(game, hero, name, false);
    updateDerivedStats(game, hero);
  }
}
