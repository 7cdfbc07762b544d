/** Weapon classes, which select the hero's animation files. */
import type { Engine } from "./engine.ts";

/** Three-letter tokens, by the engine's weapon class id. */
export const WEAPON_CLASS_TOKENS: readonly string[] = Object.freeze(
  "hth bow 1hs 1ht stf 2hs 2ht xbw 1js 1jt 1ss 1st ht1 ht2".split(" "),
);

/** Returns the weapon class that the local hero is drawn with in this mode. */
export function weaponClassTokenForMode(engine: Pick<Engine, "call">, mode: number): { id: number; token: string } {
  const id = engine.call("q9_session_player_weapon_class_id_for_presentation_mode", mode);
  const token = WEAPON_CLASS_TOKENS[id];
  if (token === undefined) throw new RangeError(`unknown engine weapon class id ${id}`);
  return { id, token };
}
