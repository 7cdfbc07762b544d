/** What the skill buttons know of the game, and the four ways in which they act on it. */
import type { Point } from "../../lib/scene.ts";
import type { GameFunction } from "../game-functions.ts";
import type { TargetCandidate } from "../pad-targeting.ts";

export const ATTACK = 0;

export interface PadSkill {
  readonly id: number;
  readonly passive: boolean;
  /** It may go into the left hand. */
  readonly leftSkill: boolean;
  readonly aura: boolean;
}

export type Target = Pick<TargetCandidate, "kind" | "id" | "screen"> & Partial<Pick<TargetCandidate, "isAside">>;

/** Read afresh for every poll. */
export interface SkillHost {
  /** The character's name; empty while there is none. */
  readonly name: string;
  readonly choices: readonly PadSkill[];
  /** The skills in the two hands; -1 for none. */
  readonly selected: { readonly left: number; readonly right: number };
  readonly hotkeys: readonly { readonly skill: number }[];
  /** False for a classic character, who has no second pair of weapons. Only scripts set it. */
  readonly expansion?: boolean;
  readonly inTown: boolean;
  readonly dead: boolean;
  /** The targets in reach, the best first. */
  readonly ranked: readonly Target[];
  readonly hero: Point | null;
  /** The stick is pushed, and so says where a skill goes. */
  readonly steered?: boolean;
  /** Where a skill goes when there is no monster. */
  readonly ahead: Point | null;
}

export interface MouseButton {
  readonly button: 0 | 2;
  readonly shiftKey: boolean;
}

export interface SkillPlayIo {
  selectSkill(id: number, side: "left" | "right"): void;
  pointer(type: "pointermove" | "pointerdown" | "pointerup", x: number, y: number, options: MouseButton): void;
  fnKey(name: GameFunction | "escape"): void;
  keyHold(name: GameFunction, down: boolean): void;
}

/** Returns the monster that a skill is for. Attack takes one beside or behind the hero even while he walks on. */
export const foeOf = ({ ranked, steered }: SkillHost, skill: number) =>
  ranked.find(({ kind, isAside }) => kind === "unit" && !(isAside && steered && skill !== ATTACK));
/** Returns what Attack is for: a monster, or a thing ahead of the hero. */
export const attackTarget = ({ ranked }: SkillHost) => ranked.find(({ kind, isAside }) => kind === "unit" || !isAside);
/** The best target that can be talked to, used or picked up. */
export const firstUsable = ({ ranked }: SkillHost) => ranked.find(({ kind }) => kind !== "unit");
