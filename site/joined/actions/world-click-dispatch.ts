/** Small rules for what a click in the world does, shared by the engine's session and a joined game. */
import { SKILL_PLAN } from "../../engine/values.ts";

/**
 * What a held left button repeats. "pickup" repeats nothing: one click picks one item. The page doesn't call it: its rule
 * is in `realm-input.ts`.
 */
export function heldWorldAction(
  resolved?: { readonly unitId: number; readonly item: object | null } | null,
): "strike" | "pickup" | "walk" {
  if (resolved?.unitId) return "strike";
  return resolved?.item ? "pickup" : "walk";
}

/** Every skill but the plain attack (0) has an animation of its own. The page doesn't call it. */
export const leftHandCommand = (leftSkillId: unknown): "left-skill" | "primary-attack" =>
  Number(leftSkillId) > 0 ? "left-skill" : "primary-attack";

export const rightGroundWalks = (plan: number, stand: boolean): boolean => plan === SKILL_PLAN.walk && !stand;
