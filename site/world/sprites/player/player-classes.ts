/** The two letters by which the art files of each hero class are named. */
import { CLASS_NAMES } from "../../../engine/values.ts";
import { clamp } from "../../../lib/numbers.ts";

/** By `PLAYER_CLASS`. */
const TOKENS = ["AM", "SO", "NE", "PA", "BA", "DZ", "AI"] as const;

/** An index out of range returns the nearest class. */
export function playerClassInfo(index: number | null | undefined) {
  const playerClass = clamp(Math.trunc(Number(index)) || 0, 0, TOKENS.length - 1);
  return { playerClass, token: TOKENS[playerClass]!, name: CLASS_NAMES[playerClass]! };
}
