/** What a player is drawn from, and which mode and frame that comes to. */
import { PLAYER_MODE } from "../../../engine/values.ts";
import type { Cof } from "../../../formats/cof.ts";
import type { Act } from "../unit-colours.ts";
import type { WornItem } from "./player-composite.ts";

export interface PlayerFigure {
  readonly playerClass?: number | null | undefined;
  /** `PLAYER_MODE`. */
  readonly mode: number;
  /** The facing, 0 to 63. */
  readonly direction?: number | null | undefined;
  /** The animation's position in 1/256 frames. Without it the frame follows `tick`. */
  readonly framePrecise?: number | null | undefined;
  readonly tick?: number | null | undefined;
  /** The mode and frame that a skill's sequence shows now. */
  readonly seqMode?: number | null | undefined;
  readonly seqFrame?: number | null | undefined;
  readonly act?: Act;
  /** Such as "hth" or "1hs"; required unless the player is dead. */
  readonly weaponClass?: string | null | undefined;
  readonly items?: readonly WornItem[] | null | undefined;
  /** Which of two one-handed weapons is in the leading hand. */
  readonly primaryWeaponId?: number | null | undefined;
}

const MODE_TOKENS = Object.keys(PLAYER_MODE);

/** The two letters of a mode in file names. Sequences and knockback have no art of their own. */
export function playerModeToken(mode: number): string {
  if (mode === PLAYER_MODE.sequence || mode === PLAYER_MODE.knockBack) return "GH";
  return MODE_TOKENS[mode] ?? "NU";
}

/** Replaces a sequence by the mode and frame of its current step. */
export function drawnPlayerState(state: PlayerFigure): PlayerFigure {
  const { mode, seqMode, seqFrame } = state;
  if (mode !== PLAYER_MODE.sequence || seqMode == null || !Number.isInteger(seqMode)) return state;
  return { ...state, mode: seqMode, framePrecise: (seqFrame ?? 0) * 256 };
}

export function animationFrame(
  { framesPerDirection, speed }: Pick<Cof, "framesPerDirection" | "speed">,
  { framePrecise, tick }: Pick<PlayerFigure, "framePrecise" | "tick">,
): number {
  if (framePrecise != null && Number.isFinite(framePrecise) && framePrecise >= 0) {
    return (framePrecise >>> 8) % framesPerDirection;
  }
  return Math.floor((Math.max(0, Math.floor(tick || 0)) * speed) / 256) % framesPerDirection;
}
