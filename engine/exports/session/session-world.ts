/**
 * Exports that read the local game's units straight from the server, for the rooms around the hero. The page draws
 * them until its own join has completed.
 */

import { codeNumber } from "../../../site/engine/item-code.ts";
import { LOCKED, STAT } from "../../../site/engine/packets/server-packets.ts";
import { MOST_RECORDS } from "../../../site/engine/records/limits.ts";
import {
  Q9_SESSION_ROOM,
  Q9_SESSION_UNIT,
  Q9_SESSION_UNIT_COORD,
  Q9_SESSION_UNIT_FACING,
  Q9_SESSION_WARP,
  Q9_SESSION_WARP_ORIGIN,
  SESSION_SNAPSHOT_HEADER,
  UNIT_KIND_BYTE,
} from "../../../site/engine/records/session-world.ts";
import {
  ITEM_COLOUR_BYTE,
  ITEM_PRESENTATION_RECORD,
  MISSILE_ANIMATION_RECORD,
  MONSTER_ANIMATION_RECORD,
  OBJECT_PRESENTATION_RECORD,
  Q9_SESSION_ITEM_SOCKETS,
} from "../../../site/engine/records/sprites.ts";
import { ITEM_MODE, isDeadMonsterMode, NO_STAT, UNIT_FLAG, UNIT_TYPE } from "../../../site/engine/values.ts";
import type { Fields, RecordLayout } from "../../../site/lib/record.ts";
import { frameFields, type Pace, started } from "../../client/animation-clocks.ts";
import { keptRecords } from "../../memory.ts";
import { isEnemy } from "../../server/combat/combat.ts";
import { derivedStat, type Item, type Room, stat, subtile, type Unit } from "../../server/game.ts";
import { statsInWorld } from "../../server/hirelings.ts";
import { unitIdFields } from "../../server/unit-descriptions.ts";
import { roomsNear } from "../../server/visibility.ts";
import type { EngineContext, Exports } from "../exports.ts";
import { precise } from "../joined/joined-units.ts";
import { roomRecord, WARP_BOX } from "../joined/joined-world.ts";

const KIND = { person: 1, hostile: 2 };
const NO_COLOUR = 0xff;
const NO_UNIQUE = -1;
const IN_CLIENT_ROOM = 4;

const CELL = 29;

/** Spreads the sockets over the item's cells: the left column and the bottom row of each, in pixels. */
function socketPlaces(count: number, { width, height }: { readonly width: number; readonly height: number }) {
  const rows = Math.min(count, height);
  const columns = Math.ceil(count / rows);
  return Array.from({ length: count }, (_, i) => ({
    offX: Math.round(((width - columns) / 2 + (i % columns)) * CELL),
    offY: Math.round(((height - rows) / 2 + Math.floor(i / columns) + 1) * CELL) - 1,
  }));
}

export const sessionWorldExports = ({ memory, data, local, joined }: EngineContext): Exports => {
  const snapshot = keptRecords(memory, SESSION_SNAPSHOT_HEADER);

  /** A list that the page reads with two calls: one for its address, one for its length. */
  function listing<F extends Fields>(
    layout: RecordLayout<F>,
    most: number,
    records: () => readonly Parameters<RecordLayout<F>["write"]>[2][],
  ) {
    const keep = keptRecords(memory, layout);
    return { count: () => Math.min(most, records().length), list: () => keep(...records().slice(0, most)) };
  }

  const game = () => local.session?.server.game;
  const seenRooms = () => (local.session ? roomsNear(local.session.server.game, local.session.hero) : []);
  const ordinalOf = ({ room }: Unit) => seenRooms().indexOf(room as Room);
  const units = (): readonly Unit[] => seenRooms().flatMap((room) => [...room.units]);
  const ofKind = <Kind extends Unit["kind"]>(kind: Kind) =>
    units().filter((unit): unit is Extract<Unit, { kind: Kind }> => unit.kind === kind);

  /** All animations follow the game's tick, since the server doesn't record when they began. */
  const clockOf = (pace: Pace, loops: boolean) => frameFields(started(pace, 0, loops), game()?.tick ?? 0);

  const rooms = listing(Q9_SESSION_ROOM, MOST_RECORDS.q9_session_rooms, () =>
    seenRooms().map(({ key, level }, ordinal) => roomRecord(key, level, ordinal)),
  );

  const classOf = (unit: Unit): number => {
    if (unit.kind === "hero") return unit.playerClass;
    if (unit.kind === "corpse") return unit.owner.playerClass;
    if (unit.kind === "item") return data.rows.items.get(unit.item.bits.code)?.classId ?? 0;
    return unit.kind === "exit" ? unit.warpId : unit.row.classId;
  };
  const lifeOf = (unit: Unit) => {
    if (unit.kind === "monster") return { hp: unit.life, hpMax: unit.lifeMax };
    if (unit.kind !== "hero") return { hp: 0, hpMax: 0 };
    return { hp: stat(unit, STAT.life) >> 8, hpMax: derivedStat(unit, STAT.lifeMax) >> 8 };
  };
  const unitList = listing(Q9_SESSION_UNIT, MOST_RECORDS.q9_session_units, () =>
    units().map((unit) => ({
      id: unit.guid,
      type: unitIdFields(unit).type,
      classId: classOf(unit),
      ...subtile(unit),
      ...lifeOf(unit),
      mode: "mode" in unit ? unit.mode : unit.kind === "item" ? unit.item.bits.mode : 0,
      flags: unit.kind === "monster" && unit.life === 0 ? UNIT_FLAG.dead : UNIT_FLAG.targetable,
      roomOrdinal: ordinalOf(unit),
    })),
  );
  const coords = listing(Q9_SESSION_UNIT_COORD, MOST_RECORDS.q9_session_units, () =>
    units().map((unit) => ({ id: unit.guid, ...precise(unit.at) })),
  );
  const facings = listing(Q9_SESSION_UNIT_FACING, MOST_RECORDS.q9_session_units, () =>
    units().map((unit) => ({
      id: unit.guid,
      direction: "direction" in unit ? unit.direction : 0,
      typeFlags: unit.kind === "monster" ? unit.typeFlags : 0,
      superUniqueId: NO_UNIQUE,
    })),
  );

  const monsters = listing(MONSTER_ANIMATION_RECORD, MOST_RECORDS.q9_session_units, () =>
    ofKind("monster").map(({ guid, row, mode, direction }) => ({
      id: guid,
      classId: row.classId,
      mode,
      direction,
      flags: IN_CLIENT_ROOM,
      components: ["", "LIT"],
      code: data.table("monstats").text(row.classId, "Code"),
      ...clockOf(joined.client.staticData.monsterPace(row.classId, mode), !isDeadMonsterMode(mode)),
    })),
  );
  // Missiles are drawn from the client's state; the server only decides their hits.
  const missiles = listing(MISSILE_ANIMATION_RECORD, MOST_RECORDS.q9_session_units, () => []);
  const objects = listing(OBJECT_PRESENTATION_RECORD, MOST_RECORDS.q9_session_object_presentations, () =>
    ofKind("object").map((object) => ({
      id: object.guid,
      classId: object.row.classId,
      mode: object.mode,
      ...subtile(object),
      token: data.table("objects").text(object.row.classId, "token"),
      componentMask: 0xffff,
      inClientRoom: true,
      selectable: object.row.selectable[object.mode] === true,
      portalLevel: object.row.operate === "portal" ? object.detail : 0,
      locked: object.row.operate === "open" && object.detail === LOCKED,
      ...clockOf(
        joined.client.staticData.objectPace(object.row.classId, object.mode),
        loops(object.row.classId, object.mode),
      ),
    })),
  );
  const loops = (classId: number, mode: number) => data.table("objects").number(classId, `loop${mode}`) === 1;

  const everyItem = (): readonly Item[] => [
    ...(local.session?.hero.items.values() ?? []),
    ...ofKind("item").map(({ item }) => item),
  ];
  function art(code: string, column: "flippyfile" | "invfile"): string {
    const table = data.table(data.rows.items.get(code)?.table ?? "misc");
    return table.text(table.find("code", code), column);
  }
  const items = listing(ITEM_PRESENTATION_RECORD, MOST_RECORDS.q9_session_item_presentations, () =>
    everyItem().map(({ guid, bits }) => {
      const row = data.rows.items.get(bits.code);
      const isLying = bits.mode === ITEM_MODE.ground;
      return {
        id: guid,
        classId: row?.classId ?? 0,
        code: codeNumber(bits.code),
        mode: bits.mode,
        ...(isLying ? { x: bits.x, y: bits.y } : { gridX: bits.x, gridY: bits.y }),
        quality: bits.quality,
        itemFlags: bits.flags,
        invPage: bits.page,
        bodyLoc: bits.bodyLoc,
        flippyFile: art(bits.code, "flippyfile"),
        invFile: art(bits.code, "invfile"),
        invWidth: row?.width ?? 1,
        invHeight: row?.height ?? 1,
      };
    }),
  );
  const sockets = listing(Q9_SESSION_ITEM_SOCKETS, MOST_RECORDS.q9_session_item_presentations, () =>
    everyItem().flatMap(({ guid, bits, fillings }) => {
      const row = data.rows.items.get(bits.code);
      if (bits.sockets === 0 || !row) return [];
      return {
        id: guid,
        count: bits.sockets,
        offsets: socketPlaces(bits.sockets, row),
        gems: fillings.map(({ code }) => art(code, "invfile")),
      };
    }),
  );
  const colours = listing(ITEM_COLOUR_BYTE, MOST_RECORDS.q9_session_item_presentations, () =>
    everyItem().map(() => ({ colourByte: NO_COLOUR })),
  );

  const warps = listing(Q9_SESSION_WARP, MOST_RECORDS.q9_session_warps, () =>
    ofKind("exit").map((exit, slot) => ({
      slot,
      room: ordinalOf(exit),
      sourceLevel: exit.level,
      warpId: exit.warpId,
      destinationLevel: exit.destination,
      enabled: 1,
      ...subtile(exit),
      ...WARP_BOX,
    })),
  );
  const origins = listing(Q9_SESSION_WARP_ORIGIN, MOST_RECORDS.q9_session_warps, () =>
    ofKind("exit").map((exit) => ({ originX: subtile(exit).x, originY: subtile(exit).y })),
  );

  return {
    q9_session_snapshot() {
      const { hero, server } = local.session ?? {};
      if (!hero || !server) return 0n;
      const { seed, tick, difficulty, ground } = server.game;
      const level = hero.room?.level ?? 0;
      return snapshot({
        seed,
        tick,
        difficulty,
        level,
        act0: ground.levels.get(level)?.row.act0 ?? 0,
        playerClass: hero.playerClass,
        playerId: hero.guid,
        mode: hero.mode,
        ...subtile(hero),
        hp: stat(hero, STAT.life),
        hpMax: derivedStat(hero, STAT.lifeMax),
        monsterCount: ofKind("monster").length,
      });
    },

    q9_session_room_count: rooms.count,
    q9_session_rooms: rooms.list,
    q9_session_unit_count: unitList.count,
    q9_session_units: unitList.list,
    q9_session_unit_coord_count: coords.count,
    q9_session_unit_coords: coords.list,
    q9_session_unit_facing_count: facings.count,
    q9_session_unit_facings: facings.list,
    q9_session_monster_animation_count: monsters.count,
    q9_session_monster_animations: monsters.list,
    q9_session_missile_animation_count: missiles.count,
    q9_session_missile_animations: missiles.list,
    q9_session_object_presentation_count: objects.count,
    q9_session_object_presentations: objects.list,
    q9_session_item_presentation_count: items.count,
    q9_session_item_presentations: items.list,
    q9_session_item_socket_count: sockets.count,
    q9_session_item_sockets: sockets.list,
    q9_session_item_colours: colours.list,
    q9_session_warp_count: warps.count,
    q9_session_warps: warps.list,
    q9_session_warp_origins: origins.list,

    q9_session_unit_kinds(out, count) {
      const kinds = units().slice(0, count);
      kinds.forEach((unit, i) => {
        const isPerson = unit.kind === "monster" && unit.row.isPerson;
        const isHostile = unit.kind === "monster" && isEnemy(unit);
        const kind = (isPerson ? KIND.person : 0) | (isHostile ? KIND.hostile : 0);
        UNIT_KIND_BYTE.write(memory.view, out + i, { kind });
      });
      return kinds.length;
    },
    q9_session_unit_stat(type, id, wanted) {
      if (type === UNIT_TYPE.item && wanted === STAT.gold) {
        return everyItem().find(({ guid }) => guid === id)?.bits.gold ?? NO_STAT;
      }
      const unit = type === UNIT_TYPE.monster ? game()?.units.get(id) : undefined;
      if (unit?.kind !== "monster") return NO_STAT;
      const hireling = unit.owner?.hireling;
      if (hireling?.unit === unit) return statsInWorld(hireling, unit).get(wanted) ?? NO_STAT;
      return { [STAT.life]: unit.life * 256, [STAT.lifeMax]: unit.lifeMax * 256 }[wanted] ?? NO_STAT;
    },
    // States are sent to clients when they begin, and none begins twice.
    q9_session_state_set_seq: () => 0,
  };
};
