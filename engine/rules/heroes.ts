/** How fast a hero walks and tires, and what he can carry. */

/** Subtiles a second. */
const WALK = 7;
const RUN = 11;

/** In 1/256 points a tick. */
export const STAMINA = Object.freeze({ runningCosts: 40, walkingGives: 20, standingGives: 60 });

/** An exhausted hero walks, whatever he means to do. */
export const heroPace = (runs: boolean, stamina: number): number => (runs && stamina > 0 ? RUN : WALK);

export const goldLimit = (level: number): number => level * 10_000;
export const stashGoldLimit = (level: number): number => 50_000 * (1 + Math.floor(level / 10));

/** How long a hero's hands are busy with a blow or a spell, and when it comes to something, in ticks. */
export const HANDS = Object.freeze({ blow: 14, cast: 15, effect: 6 });
