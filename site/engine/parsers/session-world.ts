/** Rooms, units and level exits as the engine lists them. */
import {
  Q9_SESSION_ROOM,
  Q9_SESSION_UNIT,
  Q9_SESSION_WARP,
  type Q9SessionRoom,
  type Q9SessionUnit,
} from "../records/session-world.ts";
import { UNIT_TYPE } from "../values.ts";
import { parseRecords } from "./parse-records.ts";

export type UnitKind = "player" | "monster" | "object" | "missile" | "item" | "tile";

const KINDS: readonly UnitKind[] = ["player", "monster", "object", "missile", "item"];

export interface SessionUnit extends Q9SessionUnit {
  readonly kind: UnitKind;
  readonly hostile: boolean;
}

/** Where an exit is picked: pixels from its anchor, edges inclusive. */
export interface SelectBox {
  readonly x: number;
  readonly y: number;
  readonly dx: number;
  readonly dy: number;
}

export interface SessionWarp {
  readonly slot: number;
  readonly room: number;
  readonly sourceLevel: number;
  readonly destinationLevel: number;
  readonly warpId: number;
  readonly enabled: boolean;
  readonly direction: number;
  readonly x: number;
  readonly y: number;
  readonly select: SelectBox | null;
  /** The subtile that the selection box is anchored to. */
  readonly originX: number;
  readonly originY: number;
  /** False while the exit's point is unknown. */
  readonly located?: boolean;
  /** The exit has a tile unit of its own, which can be clicked. */
  readonly unitTile?: boolean;
  /** That unit's guid, in a joined game. */
  readonly id?: number;
}

const NO_ROOM = 0xffffffff;
const OWN_TILE = 1;

export const parseSessionRooms = (bytes: ArrayBufferView, count: number): Q9SessionRoom[] =>
  parseRecords(Q9_SESSION_ROOM, bytes, count, { truncated: "truncated session rooms" });

export const kindOfUnit = (type: number) => ({ kind: KINDS[type] ?? "tile", hostile: type === UNIT_TYPE.monster });

export const parseSessionUnits = (bytes: ArrayBufferView, count: number): SessionUnit[] =>
  parseRecords(Q9_SESSION_UNIT, bytes, count, { truncated: "truncated session units" }).map((unit) => ({
    ...unit,
    ...kindOfUnit(unit.type),
  }));

/** `origins` holds the anchors, x then y for each exit; without them an exit's own point is its anchor. */
export const parseSessionWarps = (
  bytes: ArrayBufferView,
  count: number,
  origins: ArrayLike<number> | null = null,
): SessionWarp[] =>
  parseRecords(Q9_SESSION_WARP, bytes, count, { truncated: "truncated session warps" }).map(
    ({ selectX, selectY, selectDx, selectDy, ...warp }, i) => ({
      ...warp,
      enabled: warp.enabled !== 0,
      located: warp.room !== NO_ROOM,
      unitTile: warp.enabled === OWN_TILE,
      select: { x: selectX, y: selectY, dx: selectDx, dy: selectDy },
      originX: origins?.[2 * i] ?? warp.x,
      originY: origins?.[2 * i + 1] ?? warp.y,
    }),
  );
