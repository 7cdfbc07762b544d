/** How near a hero must stand to use a unit, in subtiles: the larger of the x and y distances. */
export const REACH = Object.freeze({ person: 5, exit: 4, other: 2 });
export type ReachKind = keyof typeof REACH;

/** A hero approaches one subtile closer than needed, so that a unit that moves a little stays in reach. */
export const approachTo = (kind: ReachKind): number => REACH[kind] - 1;
