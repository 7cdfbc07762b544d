/** Exports for the sounds of the hero's actions and of idle monsters. */
import type { EngineContext, Exports } from "../exports.ts";

/** Chance of an idle sound per call; the page calls several times a second. */
const IDLE_CHANCE = 1 / 400;

export const sessionSoundExports = ({ data, joined }: EngineContext): Exports => ({
  // Units' sounds are reported as effects of the joined game instead.
  q9_session_take_sounds: () => 0,

  q9_session_monster_idle_take(guid) {
    const monster = joined.client.monsters.get(guid);
    if (!monster || monster.life === 0 || Math.random() > IDLE_CHANCE) return 0;
    const name = data.table("monstats").text(monster.classId, "idle");
    return name === "" ? 0 : Math.max(0, data.table("Sounds").find("Sound", name));
  },

  q9_client_take_local_action() {
    const { lastAction } = joined.client;
    joined.client.lastAction = 0;
    return lastAction;
  },
  q9_client_explicit_move: () => Number(joined.client.hero?.walk != null),
});
