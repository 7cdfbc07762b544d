/** The rest of the joined game's scene: missiles, objects, effects, rooms, exits and corpses. */
import { recordAt, recordsAt } from "../../engine/engine-records.ts";
import { parseRealmMissileSoundEvents } from "../../engine/parsers/realm-missile-sounds.ts";
import { type JoinedMissile, parseRealmMissiles } from "../../engine/parsers/realm-missiles.ts";
import {
  type JoinedObject,
  OBJECT_UNIT_BYTES,
  parseRealmObjectEvents,
  parseRealmObjectUnits,
} from "../../engine/parsers/realm-objects.ts";
import { parseRealmUnitFx } from "../../engine/parsers/realm-unit-fx.ts";
import { parseRealmUnitInfo } from "../../engine/parsers/realm-unit-info.ts";
import { parseSessionSnapshot, type SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { parseSessionRooms, parseSessionWarps, type SessionWarp } from "../../engine/parsers/session-world.ts";
import {
  JOINED_CORPSE,
  JOINED_CORPSE_LIST,
  type JoinedCorpse,
  REALM_MISSILE_RECORD,
  REALM_MISSILE_SOUND_RECORD,
  REALM_OBJECT_EVENT,
  REALM_UNIT_FX_RECORD,
  REALM_UNIT_INFO,
  type RealmMissileSoundRecord,
  type RealmObjectEvent,
  type RealmUnitFxRecord,
  type RealmUnitInfo,
} from "../../engine/records/joined-units.ts";
import { MOST_RECORDS } from "../../engine/records/limits.ts";
import {
  Q9_SESSION_ROOM,
  Q9_SESSION_WARP,
  type Q9SessionRoom,
  SESSION_SNAPSHOT_HEADER,
  WARP_TILE_GUID,
} from "../../engine/records/session-world.ts";
import type { RecordLayout } from "../../lib/record.ts";
import type { ProtocolMemory } from "./memory.ts";

/** A level exit, with the guid that a click on it names to the server. */
export type JoinedWarp = SessionWarp & { readonly id: number };

type Queue = `q9_realm_client_take_${"missile_sounds" | "object_events" | "unit_fx"}`;
type Parser<T> = (records: DataView, count: number) => T[];

export function sceneMembers({ engine, scratch, output, composer, keptList, writtenCount }: ProtocolMemory) {
  /** Empties one of the engine's queues, `MOST_RECORDS` at a time. */
  function take<T>(name: Queue, layout: RecordLayout, parse: Parser<T>, what: string): T[] {
    const most = MOST_RECORDS[name];
    const count = writtenCount(engine.call(name, composer, most), most, what);
    return parse(engine.view(Number(composer), count * layout.size), count);
  }

  return {
    q9gsClientMissiles(): JoinedMissile[] {
      const name = "q9_realm_client_missile";
      const [address, count] = keptList(`${name}_count`, `${name}s`, "client missile records");
      return parseRealmMissiles(engine.view(address, count * REALM_MISSILE_RECORD.size), count);
    },
    q9gsClientTakeMissileSounds: (): RealmMissileSoundRecord[] =>
      take(
        "q9_realm_client_take_missile_sounds",
        REALM_MISSILE_SOUND_RECORD,
        parseRealmMissileSoundEvents,
        "missile sound",
      ),
    q9gsClientObjects(): JoinedObject[] {
      const name = "q9_realm_client_object_units";
      if (!engine.has(name)) throw new Error(`the engine does not export ${name}`);
      const most = Math.floor(scratch / OBJECT_UNIT_BYTES);
      const count = writtenCount(engine.call(name, output, most), most, "object");
      return parseRealmObjectUnits(engine.view(Number(output), count * OBJECT_UNIT_BYTES), count);
    },
    q9gsClientTakeObjectEvents: (): RealmObjectEvent[] =>
      take("q9_realm_client_take_object_events", REALM_OBJECT_EVENT, parseRealmObjectEvents, "object event"),
    /** Effects and the tick they are timed against. */
    q9gsClientTakeUnitFx(): { tick: number; events: RealmUnitFxRecord[] } {
      const events = take("q9_realm_client_take_unit_fx", REALM_UNIT_FX_RECORD, parseRealmUnitFx, "unit effect");
      return { tick: engine.call("q9_realm_client_unit_fx_tick") >>> 0, events };
    },
    q9gsClientUnitInfo(unitType: number, guid: number): RealmUnitInfo | null {
      if (!engine.has("q9_realm_client_unit_info")) return null;
      const address = engine.address("q9_realm_client_unit_info", unitType, guid);
      return address === 0 ? null : parseRealmUnitInfo(engine.view(address, REALM_UNIT_INFO.size));
    },
    q9gsClientUnitHitClass: (unitType: number, guid: number): number =>
      engine.call("q9_realm_client_unit_hit_class", unitType, guid) >>> 0,
    /** One step of every unit that the client moves, 25 times a second. */
    q9gsClientMotionTick: (): number => engine.call("q9_realm_client_motion_tick"),
    q9gsClientRooms(): Q9SessionRoom[] {
      const most = Math.floor(scratch / Q9_SESSION_ROOM.size);
      const count = writtenCount(Math.max(0, engine.call("q9_realm_client_rooms", output, scratch)), most, "room");
      return parseSessionRooms(engine.view(Number(output), count * Q9_SESSION_ROOM.size), count);
    },
    q9gsClientWarps(): JoinedWarp[] {
      const most = Math.floor(scratch / (Q9_SESSION_WARP.size + WARP_TILE_GUID.size));
      const count = writtenCount(Math.max(0, engine.call("q9_realm_client_warps", output, scratch)), most, "exit");
      const guids = recordsAt(engine, WARP_TILE_GUID, Number(output) + count * Q9_SESSION_WARP.size, count);
      const warps = parseSessionWarps(engine.view(Number(output), count * Q9_SESSION_WARP.size), count);
      return warps.map((warp, i) => ({ ...warp, id: guids[i]!.id }));
    },
    q9gsClientSnapshot(): SessionSnapshot | null {
      const address = engine.address("q9_realm_client_snapshot");
      return address === 0 ? null : parseSessionSnapshot(engine.view(address, SESSION_SNAPSHOT_HEADER.size));
    },
    q9gsClientCorpses(): JoinedCorpse[] {
      if (!engine.has("q9_realm_client_corpses")) return [];
      const address = engine.address("q9_realm_client_corpses");
      const list = recordAt(engine, JOINED_CORPSE_LIST, address);
      return list ? recordsAt(engine, JOINED_CORPSE, address + JOINED_CORPSE_LIST.size, list.count) : [];
    },
  };
}
