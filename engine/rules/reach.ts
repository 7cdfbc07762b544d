/** How near a hero must stand to use a unit, in subtiles by the longer of the two ways. */
export const REACH = Object.freeze({ person: 5, exit: 4, other: 2 });
export type ReachKind = keyof typeof REACH;

/** A way up to a unit leads one step further in than it must, so that a unit that stirs stays in reach. */
export const approachTo = (kind: ReachKind): number => REACH[kind] - 1;
