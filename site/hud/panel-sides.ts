/** Which halves of the screen the open panels cover, and where that puts the world's centre. */
import { panelShift } from "./hud-origin.ts";

/** The open panels that cover a half of the screen. */
export interface PanelFlags {
  /** The character screen or the hireling screen. */
  readonly character: boolean;
  readonly quest: boolean;
  readonly stash: boolean;
  readonly cube: boolean;
  readonly waypoint: boolean;
  readonly vendor: boolean;
  readonly skills: boolean;
  readonly inventory: boolean;
}

export type PanelSides = readonly [left: boolean, right: boolean];

export const panelSides = (flags: Partial<PanelFlags>): PanelSides => [
  Boolean(flags.character || flags.quest || flags.stash || flags.cube || flags.waypoint || flags.vendor),
  Boolean(flags.skills || flags.inventory),
];

/** The canvas column of the world's centre. */
export const viewCentreX = (width: number, [left, right]: PanelSides): number =>
  width / 2 + panelShift(width, left, right);
