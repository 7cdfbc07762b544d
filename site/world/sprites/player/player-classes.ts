/** The seven hero classes, and the two letters by which their art files are named. */

export interface PlayerClassInfo {
  readonly playerClass: number;
  readonly token: string;
  readonly name: string;
}

const CLASSES: readonly PlayerClassInfo[] = [
  { playerClass: 0, token: "AM", name: "Amazon" },
  { playerClass: 1, token: "SO", name: "Sorceress" },
  { playerClass: 2, token: "NE", name: "Necromancer" },
  { playerClass: 3, token: "PA", name: "Paladin" },
  { playerClass: 4, token: "BA", name: "Barbarian" },
  { playerClass: 5, token: "DZ", name: "Druid" },
  { playerClass: 6, token: "AI", name: "Assassin" },
];

/** An index out of range returns the nearest class. */
export const playerClassInfo = (playerClass: number | null | undefined): PlayerClassInfo =>
  CLASSES[Math.min(CLASSES.length - 1, Math.max(0, Math.trunc(Number(playerClass)) || 0))]!;
