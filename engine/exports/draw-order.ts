/** Sorts the units of one frame into drawing order: flat ones on the floor first, then by depth within a room. */
import { ITEM_MODE, MONSTER_MODE, PLAYER_MODE, UNIT_TYPE } from "../../site/engine/values.ts";
import type { GameData } from "../files/game-data.ts";
import type { EngineContext, Exports } from "./exports.ts";

interface Room {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

interface Unit {
  readonly room: Room;
  /** Rises toward the viewer. */
  readonly nearness: number;
  readonly isFlat: boolean;
}

const holds = ({ x, y, width, height }: Room, unitX: number, unitY: number) =>
  x <= unitX && unitX < x + width && y <= unitY && unitY < y + height;

function liesFlat(data: GameData, type: number, classId: number, mode: number): boolean {
  if (type === UNIT_TYPE.player) return mode === PLAYER_MODE.DD;
  if (type === UNIT_TYPE.monster) return mode === MONSTER_MODE.DD;
  if (type === UNIT_TYPE.object) return data.table("objects").number(classId, "DrawUnder") === 1;
  return type === UNIT_TYPE.item && mode === ITEM_MODE.ground;
}

export const drawOrderExports = ({ data }: EngineContext): Exports => {
  let rooms: Room[] = [];
  let units: Unit[] = [];
  let ranks: ReadonlyMap<Unit, number> = new Map();

  return {
    q9c_cru_frame_begin() {
      rooms = [];
      units = [];
    },
    q9c_cru_room_rect: (_level, x, y, width, height) => void rooms.push({ x, y, width, height }),
    q9c_cru_unit_at(type, _id, classId, x, y, mode, fractionX, fractionY) {
      const room = rooms.find((candidate) => holds(candidate, x, y));
      if (!room) return -1;
      const nearness = x + y + (fractionX + fractionY) / 0x10000;
      return units.push({ room, nearness, isFlat: liesFlat(data, type, classId, mode) }) - 1;
    },
    q9c_cru_frame_end() {
      const sorted = units.toSorted((a, b) => a.nearness - b.nearness);
      const counts = new Map<Room, number>();
      ranks = new Map(
        sorted.map((unit) => {
          const rank = counts.get(unit.room) ?? 0;
          counts.set(unit.room, rank + 1);
          return [unit, rank];
        }),
      );
    },
    q9c_cru_rank: (slot) => ranks.get(units[slot] as Unit) ?? 0,
    q9c_cru_a6180: (slot) => Number(units[slot]?.isFlat ?? false),
  };
};
