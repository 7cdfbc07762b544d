/** Who stands, walks forward or walks back on the creation screen. `now` is the screen's count of 60 Hz updates. */
import { TICK_MS } from "../../lib/game-tick.ts";
import { frontEndTicks } from "../front-end-clock.ts";

const HERO_STANCE = Object.freeze({
  IDLE: "Idle",
  /** At its place, under the pointer. */
  IDLE_SELECTED: "IdleSelected",
  APPROACHING: "Approaching",
  SELECTED: "Selected",
  RETREATING: "Retreating",
});
export type HeroStance = (typeof HERO_STANCE)[keyof typeof HERO_STANCE];
const { IDLE, IDLE_SELECTED, APPROACHING, SELECTED, RETREATING } = HERO_STANCE;

interface Walker {
  readonly forward: { readonly count: number };
  readonly forwardMs: number;
  readonly backMs: number;
}

export const durationInTicks = (ms: number): number => Math.max(1, Math.round(ms / TICK_MS));

export function createHeroStances(heroes: readonly Walker[]) {
  const states = heroes.map((hero) => ({ hero, stance: IDLE as HeroStance, since: 0 }));
  const anyone = (wanted: HeroStance) => states.some(({ stance }) => stance === wanted);

  /** Ends the walks whose time is up. */
  function settle(now: number): typeof states {
    for (const state of states) {
      const { hero, stance, since } = state;
      const walked = frontEndTicks(now - since);
      if (stance === APPROACHING && walked >= (hero.forward.count || durationInTicks(hero.forwardMs))) {
        state.stance = SELECTED;
      }
      if (stance === RETREATING && walked >= durationInTicks(hero.backMs)) state.stance = IDLE;
    }
    return states;
  }

  function canSelect(now: number): boolean {
    settle(now);
    return !anyone(APPROACHING) && !anyone(RETREATING);
  }

  return {
    canSelect,
    reset(): void {
      for (const state of states) Object.assign(state, { stance: IDLE, since: 0 });
    },
    stance: (index: number, now: number): HeroStance => settle(now)[index]?.stance ?? IDLE,
    /** Front-end ticks since the hero's last walk began. */
    elapsed: (index: number, now: number): number => frontEndTicks(now - (states[index]?.since ?? now)),
    /** Returns whether the choice was accepted. */
    choose(index: number, now: number): boolean {
      const chosen = settle(now)[index];
      if (!chosen || anyone(APPROACHING) || chosen.stance === SELECTED) return false;
      for (const state of states) {
        if (state.stance === SELECTED) Object.assign(state, { stance: RETREATING, since: now });
      }
      Object.assign(chosen, { stance: APPROACHING, since: now });
      return true;
    },
    hover(index: number, now: number): void {
      const state = states[index];
      if (canSelect(now) && state?.stance === IDLE) state.stance = IDLE_SELECTED;
    },
    unhover(index: number, now: number): void {
      const state = settle(now)[index];
      if (state?.stance === IDLE_SELECTED) state.stance = IDLE;
    },
    evidence: (now: number): HeroStance[] => settle(now).map(({ stance }) => stance),
  };
}
