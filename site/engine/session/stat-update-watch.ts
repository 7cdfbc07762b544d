/** Polls the hero's stats and reports what the game client would check again because of their changes. */

const STAT_UPDATE = Object.freeze({ EQUIPPED: 1, UNIT: 2, INVENTORY: 4, DEAD_HP: 8 });

/** The actions after which item requirements may be met differently. */
export const ITEM_RECHECK = STAT_UPDATE.EQUIPPED | STAT_UPDATE.UNIT | STAT_UPDATE.INVENTORY;

/** Attributes, points, life, mana, stamina, level, experience and gold. */
const BASIC_STATS = Array.from({ length: 16 }, (_, stat) => stat);

/** Returns the `STAT_UPDATE` bits of all stats that changed since the last call; 0 on the first call. */
export type StatUpdateWatch = () => number;

export function createStatUpdateWatch(
  readStat: (stat: number) => number,
  actions: (stat: number, value: number) => number,
  stats: readonly number[] = BASIC_STATS,
): StatUpdateWatch {
  let previous: readonly number[] | null = null;
  return () => {
    const values = stats.map((stat) => readStat(stat));
    let mask = 0;
    values.forEach((value, i) => {
      if (previous && value !== previous[i]) mask |= actions(stats[i]!, value);
    });
    previous = values;
    return mask;
  };
}
