/** The monster that a shape-shifted player is drawn as. */
import { isDeadPlayerMode, MONSTER_MODE, PLAYER_MODE } from "../../site/engine/values.ts";
import { heroPace, SHAPE_SHIFT } from "../rules/house-rules.ts";
import { frameFields, started } from "./animation-clocks.ts";
import type { ClientState, Player } from "./state.ts";

/** The form's mode by the player's. Every other mode is some use of a skill, which the form shows as a blow. */
const FORM_MODES: Readonly<Record<number, number>> = {
  [PLAYER_MODE.NU]: MONSTER_MODE.NU,
  [PLAYER_MODE.TN]: MONSTER_MODE.NU,
  [PLAYER_MODE.WL]: MONSTER_MODE.WL,
  [PLAYER_MODE.TW]: MONSTER_MODE.WL,
  [PLAYER_MODE.RN]: MONSTER_MODE.RN,
  [PLAYER_MODE.GH]: MONSTER_MODE.GH,
  [PLAYER_MODE.BL]: MONSTER_MODE.GH,
};

/** Returns the fields of a monster animation record; null for a player in his own shape, in which he also dies. */
export function playerForm({ staticData, tick }: ClientState, { guid, mode, direction, clock, states }: Player) {
  if (states.size === 0 || isDeadPlayerMode(mode)) return null;
  const state = staticData.tables.states.find(({ name }) => name === SHAPE_SHIFT.state);
  if (!state || !states.has(state.id)) return null;
  const formMode = FORM_MODES[mode] ?? MONSTER_MODE.A1;
  const { length, step } = staticData.monsterPace(SHAPE_SHIFT.classId, formMode);
  // Its feet would slide at the pace of a hero.
  const speed = staticData.tables.monsters[SHAPE_SHIFT.classId]?.speed;
  const haste = formMode === MONSTER_MODE.WL && speed ? heroPace(false) / speed : 1;
  return {
    id: guid,
    classId: SHAPE_SHIFT.classId,
    code: SHAPE_SHIFT.code,
    mode: formMode,
    direction,
    components: ["", "LIT"],
    ...frameFields(started({ length, step: Math.round(step * haste) }, clock.since, clock.loops), tick),
  };
}
