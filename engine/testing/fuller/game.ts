/** What the engine says of the game as a whole: its age, its songs, and the art of its monsters. */
import { MONSTER_MODE } from "../../../site/engine/values.ts";
import type { Family } from "../../exports/exports.ts";

const MODE_TOKENS = Object.keys(MONSTER_MODE);
const MUSIC = { environment: 0, sound: 1, volume: 2 };

export const gameExports: Family = ({ data, local }) => {
  function songOf(levelId: number) {
    const [levels, environments] = [data.table("Levels"), data.table("SoundEnviron")];
    const environment = levels.number(levels.find("Id", String(levelId)), "SoundEnv");
    return { environment, sound: environments.number(environments.find("Index", String(environment)), "Song") };
  }

  return {
    q9_session_game_frame: () => local.session?.server.game.tick ?? 0,
    q9_session_hold_world() {},
    q9_realm_skill_count: () => data.rows.skills.length,

    q9_client_level_music(levelId, field) {
      const { environment, sound } = songOf(levelId);
      if (field === MUSIC.environment) return environment;
      if (field === MUSIC.sound) return sound;
      return data.table("Sounds").number(sound, field === MUSIC.volume ? "Volume" : "Music Vol");
    },
    q9_client_level_music_path: (levelId) => data.table("Sounds").text(songOf(levelId).sound, "FileName"),

    q9_realm_client_monster_cof_path(classId, mode) {
      const code = data.table("monstats").text(classId, "Code");
      const token = mode === MONSTER_MODE.KB ? "GH" : MODE_TOKENS[mode];
      const path = `data\\global\\monsters\\${code}\\cof\\${code}${token}hth.cof`;
      return data.open(path) ? path : "";
    },
  };
};
