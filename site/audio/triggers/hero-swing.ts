/**
 * The sound of the weapon that the hero swings. It starts with the player's press. The attack mode in which the hero is
 * shown a moment later would start it again, so the combat sounds are told of the swing until then.
 */
import { LOCAL_ACTION, PLAYER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import { type CombatSoundEngine, ENTRY_FLAG, ROLL } from "./combat-sound-engine.ts";
import type { PlayRow } from "./trigger-tables.ts";

const BARE_HANDS = 1;
const HIT_CLASS_BITS = 15;
/** The hero is shown in his attack mode one or two client frames after he has begun it. */
const SWING_STEPS = 2;

export function playHeroSwing(play: PlayRow, modeSounds?: CombatSoundEngine["modeSounds"], hitClass = BARE_HANDS) {
  const hero = [UNIT_TYPE.player, 0, 0, 0, -1] as const;
  const weapon = hitClass & HIT_CLASS_BITS;
  for (const { row } of modeSounds?.(...hero, PLAYER_MODE.A1, 0, weapon, ENTRY_FLAG.hero, ROLL.none) ?? []) {
    play(row, { kind: "weapon", unitType: UNIT_TYPE.player, baseRow: row });
  }
}

export function createSwingMemory() {
  let steps = 0;
  return {
    /** Once a client frame, with what the hero has just begun. Returns the swing that must not sound again, or 0. */
    heardSwing(begun: number): number {
      if (begun === LOCAL_ACTION.onUnit) steps = SWING_STEPS;
      if (steps === 0) return 0;
      steps--;
      return LOCAL_ACTION.onUnit;
    },
  };
}
