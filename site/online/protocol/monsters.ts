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
import type { ProtocolMemory } from "./memory.ts";
import { lifeOf, type PrecisePlace, preciseOf } from "./units.ts";

export interface JoinedMonster extends RealmMonsterRecord, PrecisePlace, Partial<UnitLife> {
  /** The layout file that the engine names for its class and mode. */
  readonly cofPath?: string;
  /** Its deaths and returns, the oldest first. */
  readonly modeEvents: readonly RealmDeathModeEvent[];
}

const IN_SEQUENCE = 1;

export function monsterMembers(memory: ProtocolMemory) {
  const { engine } = memory;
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

  function deathModeEvents(): RealmDeathModeEvent[] {
    const name = "q9_realm_client_monster_death_mode_event";
    if (!engine.has(`${name}_count`) || !engine.has(`${name}s`)) return [];
    const count = engine.call(`${name}_count`);
    if (count === 0) return [];
    const address = engine.address(`${name}s`);
    if (address === 0) throw new Error("engine returned no monster death-mode events");
    const invalid = "invalid monster death-mode event";
    const records = engine.view(address, count * REALM_DEATH_MODE_EVENT.size);
    return parseRecords(REALM_DEATH_MODE_EVENT, records, count, { truncated: invalid, invalid });
  }

  return {
    q9gsClientMonsters(): JoinedMonster[] {
      const count = engine.call("q9_realm_client_monster_count");
      const events = deathModeEvents();
      if (count === 0) return [];
      const address = engine.address("q9_realm_client_monsters");
      if (address === 0) throw new Error("engine returned no remote-monster records");
      const invalid = "invalid remote-monster record";
      const records = engine.view(address, count * REALM_MONSTER_RECORD.size);
      return parseRecords(REALM_MONSTER_RECORD, records, count, { truncated: invalid, invalid }).map((monster) => ({
        ...monster,
        ...cofPathOf(monster),
        modeEvents: events.filter(({ guid }) => guid === monster.guid),
        ...preciseOf(memory, UNIT_TYPE.monster, monster.guid),
        ...lifeOf(memory, UNIT_TYPE.monster, monster.guid),
      }));
    },
  };
}
