/** The monsters and people of the joined game, read back from the engine's client. */
import { parseRecords } from "../../engine/parsers/parse-records.ts";
import {
  REALM_DEATH_MODE_EVENT,
  REALM_MONSTER_RECORD,
  type RealmDeathModeEvent,
  type RealmMonsterRecord,
  type UnitLife,
} from "../../engine/records/joined-units.ts";
import { MONSTER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import type { Fields, RecordLayout } from "../../lib/record.ts";
import type { ProtocolMemory } from "./memory.ts";
import { lifeOf, type PrecisePlace, preciseOf } from "./units.ts";

export interface JoinedMonster extends RealmMonsterRecord, PrecisePlace, Partial<UnitLife> {
  /** The layout file that the engine names for its class and mode. */
  readonly cofPath?: string;
  /** Its deaths and returns, the oldest first. */
  readonly modeEvents: readonly RealmDeathModeEvent[];
}

const IN_SEQUENCE = 1;
const MONSTER = "q9_realm_client_monster";
const DEATH = "q9_realm_client_monster_death_mode_event";

export function monsterMembers(memory: ProtocolMemory) {
  const { engine, keptList } = memory;
  // The paths follow from the game's tables alone, so none is ever asked for twice.
  const cofPaths = new Map<number, string>();

  function cofPathOf({ classId, mode, animationFlags }: RealmMonsterRecord): { cofPath?: string } {
    if (!engine.has("q9_realm_client_monster_cof_path")) return {};
    const drawsStep = mode === MONSTER_MODE.SQ && (animationFlags & IN_SEQUENCE) !== 0;
    const drawnMode = drawsStep ? animationFlags >> 4 : mode;
    const key = classId * 16 + drawnMode;
    const cofPath = cofPaths.get(key) ?? engine.text("q9_realm_client_monster_cof_path", classId, drawnMode);
    cofPaths.set(key, cofPath);
    return cofPath === "" ? {} : { cofPath };
  }

  function listOf<F extends Fields>(layout: RecordLayout<F>, name: typeof MONSTER | typeof DEATH, what: string) {
    const [address, count] = keptList(`${name}_count`, `${name}s`, `${what}s`);
    return parseRecords(layout, engine.view(address, count * layout.size), count, { truncated: `invalid ${what}` });
  }

  const deathModeEvents = (): RealmDeathModeEvent[] =>
    engine.has(`${DEATH}_count`) && engine.has(`${DEATH}s`)
      ? listOf(REALM_DEATH_MODE_EVENT, DEATH, "monster death-mode event")
      : [];

  return {
    q9gsClientMonsters(): JoinedMonster[] {
      const events = deathModeEvents();
      return listOf(REALM_MONSTER_RECORD, MONSTER, "remote-monster record").map((monster) => ({
        ...monster,
        ...cofPathOf(monster),
        modeEvents: events.filter(({ guid }) => guid === monster.guid),
        ...preciseOf(memory, UNIT_TYPE.monster, monster.guid),
        ...lifeOf(memory, UNIT_TYPE.monster, monster.guid),
      }));
    },
  };
}
