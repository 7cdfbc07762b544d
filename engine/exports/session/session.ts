/** Exports for the local game's lifecycle: creating it for a new or saved hero, ticking it and ending it. */
import { SAVE_FLAG } from "../../../site/engine/records/engine-files.ts";
import { EXPANSION_GAME } from "../../../site/engine/values.ts";
import { gameTick } from "../../client/state.ts";
import { reachOf } from "../../map/ground.ts";
import { periodOfDay } from "../../rules/time-of-day.ts";
import { setSkillLevel } from "../../server/heroes.ts";
import type { EngineContext, Exports } from "../exports.ts";

const CLASS_SHIFT = 16;

export const sessionExports = ({ memory, local, joined }: EngineContext): Exports => ({
  // Its presence says that games can be played here.
  q9_session_create: () => 0,
  q9_session_create_stream() {},
  q9_session_join_units() {},
  // A join always reveals the rooms around the hero.
  q9_session_join_reveal() {},
  q9_session_client_map_start() {},
  q9_set_view_size: (width, height) => local.setReach(reachOf(width, height)),

  q9_session_create_class: (seed, difficulty, _act, level, playerClass) =>
    Number(local.create({ seed: seed >>> 0, difficulty, level, playerClass })),
  q9_session_create_from_save: (file, length, difficulty) =>
    local.restore(memory.HEAPU8.slice(file, file + length), difficulty),
  q9_session_creates: () => local.made,

  q9_session_set_character_name(name) {
    local.heroName = memory.text(name);
    return 1;
  },
  q9_session_character_name: () => local.session?.hero.name ?? local.heroName,
  q9_session_set_client_flags(expansion, hardcore) {
    local.heroKind = { expansion: expansion !== 0, hardcore: hardcore !== 0 };
    return 1;
  },
  q9_session_client_flags() {
    const { expansion, hardcore } = local.session?.hero ?? local.heroKind;
    return (expansion ? SAVE_FLAG.expansion : 0) | (hardcore ? SAVE_FLAG.hardcore : 0);
  },
  q9_session_game_flags() {
    if (!local.session) return 0;
    const { server, hero } = local.session;
    return server.game.difficulty | (hero.expansion ? EXPANSION_GAME : 0) | (hero.playerClass << CLASS_SHIFT);
  },

  q9_session_fixture_skill_level(skill, level) {
    if (local.session) setSkillLevel(local.session.server.game, local.session.hero, skill, level);
  },

  q9_session_tick(ticks) {
    for (let i = 0; i < ticks; i++) local.session?.server.tick();
    return ticks;
  },
  q9_session_destroy: () => local.end(),

  q9_session_period_of_day: () => periodOfDay(local.session?.server.game.tick ?? gameTick(joined.client)),
});
