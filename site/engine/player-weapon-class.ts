/** The engine's weapon class numbers, as the tokens by which animation files are named. */
import type { Engine } from "./engine.ts";

const WEAPON_CLASS = "hth bow 1hs 1ht stf 2hs 2ht xbw 1js 1jt 1ss 1st ht1 ht2".split(" ");

/** The class of two one-handed weapons, by that of the left and of the right one. */
const PAIR_CLASS: Readonly<Record<string, string>> = {
  "1hs 1hs": "1ss",
  "1hs 1ht": "1st",
  "1ht 1hs": "1js",
  "1ht 1ht": "1jt",
  "ht1 ht1": "ht2",
};

/** Returns undefined for weapons that have no animations as a pair. */
export const pairWeaponClass = (left: string, right: string): string | undefined => PAIR_CLASS[`${left} ${right}`];

function playerWeaponClassToken(id: number): string {
  const token = WEAPON_CLASS[id];
  if (token === undefined) throw new RangeError(`unknown engine weapon class id ${id}`);
  return token;
}

/** The weapon class that the session's hero has in this mode with what he holds now. */
export function weaponClassTokenForMode(engine: Engine, mode: number): { id: number; token: string } {
  const id = engine.call("q9_session_player_weapon_class_id_for_presentation_mode", mode);
  return { id, token: playerWeaponClassToken(id) };
}
