/** What each class of townsperson does for the hero: the page's menus offer it, and the game's server allows it. */

export type Service = "talk" | "trade" | "tradeAndRepair" | "gamble" | "hire" | "identify";

/** In the order of their menus. */
const SERVICES: readonly (readonly [services: readonly Service[], classes: readonly number[]])[] = [
  [["talk"], [146, 150, 155, 175, 176, 200, 201, 210, 251, 264, 266, 297, 331, 367, 377, 378, 406, 408]],
  [["talk"], [515, 521, 527, 537, 538, 539]],
  [
    ["talk", "trade"],
    [148, 177, 202, 255, 513],
  ],
  [
    ["talk", "tradeAndRepair"],
    [154, 178, 253, 511],
  ],
  [
    ["talk", "trade", "gamble"],
    [147, 199, 254, 512],
  ],
  [["talk", "gamble"], [514]],
  [["talk", "hire"], [198]],
  [["talk", "hire", "trade"], [252]],
  [
    ["talk", "identify"],
    [244, 245, 246, 265, 520],
  ],
  [["tradeAndRepair"], [257]],
  [["trade", "gamble"], [405]],
];

/** Empty for a class without a menu. */
export const servicesOf = (classId: number): readonly Service[] =>
  SERVICES.find(([, classes]) => classes.includes(classId))?.[0] ?? [];

/** By class: the quest after which this person has hirelings too. */
export const HIRE_QUESTS: Readonly<Partial<Record<number, readonly [act: number, quest: number]>>> = {
  150: [1, 2],
  515: [5, 1],
};

export const hasHirelings = (classId: number): boolean =>
  servicesOf(classId).includes("hire") || HIRE_QUESTS[classId] !== undefined;

/** Whoever has hirelings also raises a fallen one, and so does class 367. */
export const raisesHirelings = (classId: number): boolean => hasHirelings(classId) || classId === 367;

/** The way to another act that a townsperson knows. */
export interface Road {
  readonly level: number;
  /** The quest word whose bit 0 opens the road; none for one that is always open. */
  readonly questWord?: number;
  readonly expansionOnly?: true;
}

/** By class. */
export const ROADS: Readonly<Partial<Record<number, Road>>> = {
  155: { level: 40, questWord: 6 },
  175: { level: 1 },
  210: { level: 75, questWord: 14 },
  264: { level: 40 },
  367: { level: 109, questWord: 28, expansionOnly: true },
};

export const isOpenRoad = (road: Road, questBit: (word: number) => boolean, expansion: boolean): boolean =>
  (road.questWord === undefined || questBit(road.questWord)) && (expansion || !road.expansionOnly);
