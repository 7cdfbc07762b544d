/** Exports for each area's music, ambient loops, random sounds, rain and floor material. */
import { AMBIENT_KIND, AMBIENT_PAIR } from "../../site/engine/records/sounds.ts";
import { createWeatherCycle } from "../../site/engine/weather-cycle.ts";
import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";
import { clamp } from "../../site/lib/numbers.ts";
import { writeRecords } from "../memory.ts";
import type { EngineContext, Exports } from "./exports.ts";

/** Ticks that the hero must stay in a level before its song begins. */
const SETTLED_TICKS = 74;

/** The page polls the ambience 60 times a second, while the tables count in ticks of 1/25 s. */
const TAKES_PER_TICK = 60 / TICKS_PER_SECOND;
/** Most change of the rain's volume per poll: two seconds from silence to full. */
const RAIN_STEP = 2;

const ENVIRONMENT_FIELDS = Object.freeze({ environment: 0, loop: 1, event: 2, delay: 3 });

export const areaSoundExports = ({ memory, data, local, joined }: EngineContext): Exports => {
  let level = 0;
  let takesToEvent = 0;
  /** Each game begins in the rain. The page draws it by the same cycle and clock. */
  const newRain = () => ({ session: local.session, cycle: createWeatherCycle(), tick: 0, level: 0 });
  let rain = newRain();

  function environmentOf(levelId: number) {
    const levels = data.table("Levels");
    const environments = data.table("SoundEnviron");
    const index = levels.text(levels.find("Id", String(levelId)), "SoundEnv");
    const row = environments.find("Index", index);
    return { row, number: (column: string) => environments.number(row, column) };
  }

  /** Random sounds come at uneven intervals, or they would sound like a clock. */
  const nextWait = (delay: number) => delay * TAKES_PER_TICK * (0.5 + Math.random());

  /** How hard it rains in this level. */
  function rainfall(): number {
    const { session } = local;
    // The page counts the session's own ticks while the game isn't joined.
    const { tick } = session?.connection === null ? session.server.game : joined.client;
    rain.cycle.tick(tick - rain.tick);
    rain.tick = tick;
    const levels = data.table("Levels");
    return levels.number(levels.find("Id", String(level)), "Rain") === 0 ? 0 : rain.cycle.intensity;
  }

  return {
    q9_client_level_music_due: (_level, active, changed, tick) => Number(active < 0 || tick - changed > SETTLED_TICKS),

    q9_client_ambient_select(levelId, period, field) {
      const environment = environmentOf(levelId);
      if (environment.row < 0) return -1;
      if (field === ENVIRONMENT_FIELDS.environment) return environment.row;
      if (field === ENVIRONMENT_FIELDS.event) return environment.number("Event");
      if (field === ENVIRONMENT_FIELDS.delay) return environment.number("Event Delay");
      return environment.number(period === 0 ? "Day Ambience" : "Night Ambience");
    },

    q9_session_floor_class_level: (_type, _id, levelId) => environmentOf(levelId).number("Material 1"),

    q9_ambient_level(levelId) {
      if (levelId === level) return;
      level = levelId;
      takesToEvent = nextWait(environmentOf(level).number("Event Delay"));
    },

    q9_ambient_take(out) {
      const pairs: { row: number; kind: number }[] = [];
      const event = environmentOf(level).number("Event");
      if (event > 0 && --takesToEvent <= 0) {
        pairs.push({ row: event, kind: AMBIENT_KIND.oneShot });
        takesToEvent = nextWait(environmentOf(level).number("Event Delay"));
      }
      if (local.session !== rain.session) rain = newRain();
      const wanted = rainfall();
      if (wanted > 0 && rain.level === 0) {
        pairs.push({ row: data.table("Sounds").find("Sound", "rain"), kind: AMBIENT_KIND.weather });
      }
      rain.level += clamp(wanted - rain.level, -RAIN_STEP, RAIN_STEP);
      return writeRecords(memory, out, AMBIENT_PAIR, pairs);
    },

    q9_ambient_weather_level: () => rain.level,
  };
};
