/**
 * Parses the session's small extra records: precise positions of hero and units, their motion, and hits. A single
 * record of another version or size counts as absent.
 */
import { viewOf } from "../../lib/record.ts";
import { matchingRecord } from "../engine-records.ts";
import {
  Q9_SESSION_MOTION,
  Q9_SESSION_PLAYER_COORDS,
  Q9_SESSION_RENDER_IDENTITY,
  Q9_SESSION_RESOURCES,
  type Q9SessionMotion,
} from "../records/session-hero.ts";
import {
  Q9_SESSION_HIT_PACKET,
  Q9_SESSION_UNIT_COORD,
  Q9_SESSION_UNIT_FACING,
  Q9_SESSION_UNIT_OVERLAY,
  Q9_SESSION_UNIT_STATE,
  type Q9SessionUnitOverlay,
  type Q9SessionUnitState,
} from "../records/session-world.ts";
import { Q9_SESSION_ITEM_SOCKETS } from "../records/sprites.ts";
import { FIXED_SUBTILE } from "../values.ts";
import type { ItemSockets } from "./item-presentations.ts";
import { parseRecords } from "./parse-records.ts";
import type { RenderIdentity } from "./session-snapshot.ts";

/**
 * Clears the low eight bits, the fraction of a point: 300 becomes 256, which is one whole point.
 */
const WHOLE_POINTS = ~0xff;
/**
 * `parseHitPackets` drops packets with another message number, so its result can be shorter than
 * the count passed in.
 */
const HIT_MESSAGE = 19;

/** Subtiles with their fractions. */
export interface PrecisePoint {
  readonly x: number;
  readonly y: number;
}

export type SessionMotion = Readonly<Q9SessionMotion>;

/**
 * Mostly the record as read; `usedSkill` and `animEvent` are unpacked by `parseUnitFacings` from
 * two packed fields.
 */
export interface UnitFacing {
  readonly id: number;
  readonly direction: number;
  readonly hasDynamicPath: boolean;
  readonly lastHitClass: number;
  readonly typeFlags: number;
  readonly superUniqueId: number;
  /** −1 none. */
  readonly usedSkill: number;
  /**
   * The top bit of the field whose low seven bits carry the high part of the skill.
   */
  readonly animEvent: number;
}

/**
 * The result is null when the record doesn't match, so a caller needs another position to fall
 * back on, such as the snapshot's own x and y.
 */
export function parsePlayerCoords(bytes: ArrayBufferView): PrecisePoint | null {
  const coords = matchingRecord(Q9_SESSION_PLAYER_COORDS, viewOf(bytes));
  // `&&` hands a null straight through, so the division runs on a matching record only.
  return coords && { x: coords.x / FIXED_SUBTILE, y: coords.y / FIXED_SUBTILE };
}

/**
 * Returns the fields as they are stored, with no conversion to subtiles here.
 */
export const parseSessionMotion = (bytes: ArrayBufferView): SessionMotion | null =>
  matchingRecord(Q9_SESSION_MOTION, viewOf(bytes));

/**
 * The result has the shape that `SnapshotPlayer.renderIdentity` takes, and `normalizeSnapshot`
 * leaves that field out when it is given null.
 */
export const parseRenderIdentity = (bytes: ArrayBufferView): RenderIdentity | null =>
  matchingRecord(Q9_SESSION_RENDER_IDENTITY, viewOf(bytes));

/** Life and mana come in whole points, still counted in 1/256. */
export function parseSessionResources(bytes: ArrayBufferView) {
  const resources = matchingRecord(Q9_SESSION_RESOURCES, viewOf(bytes));
  // Only hp and mana are rounded down; the other fields pass unchanged. The scale stays at 1/256,
  // so the results still compare directly with values such as the snapshot's hpMax.
  return resources && { ...resources, hp: resources.hp & WHOLE_POINTS, mana: resources.mana & WHOLE_POINTS };
}

/** One for each unit, in the units' order; null where the engine has no precise point. */
export const parseUnitCoords = (bytes: ArrayBufferView, count: number): (({ id: number } & PrecisePoint) | null)[] =>
  parseRecords(Q9_SESSION_UNIT_COORD, bytes, count, { truncated: "truncated unit coordinates" }).map(({ id, x, y }) =>
    x === 0 && y === 0 ? null : { id, x: x / FIXED_SUBTILE, y: y / FIXED_SUBTILE },
  );

/** One for each unit, in the units' order. */
export const parseUnitFacings = (bytes: ArrayBufferView, count: number): UnitFacing[] =>
  parseRecords(Q9_SESSION_UNIT_FACING, bytes, count, { truncated: "truncated unit facings" }).map(
    ({ animEventSkillHigh, skillLow, ...facing }) => ({
      ...facing,
      usedSkill: (((animEventSkillHigh & 0x7f) << 8) | skillLow) - 1,
      animEvent: animEventSkillHigh >> 7,
    }),
  );

/**
 * Names the unit by type and id together. The message number is left out because every hit that
 * gets here has the same one.
 */
export interface UnitHit {
  readonly type: number;
  readonly id: number;
  readonly hitClass: number;
}

/** The hits among the tick's messages. */
export const parseHitPackets = (bytes: ArrayBufferView, count: number): UnitHit[] =>
  parseRecords(Q9_SESSION_HIT_PACKET, bytes, count, { truncated: "truncated hit packets" })
    .filter(({ message }) => message === HIT_MESSAGE)
    .map(({ type, id, hitClass }) => ({ type, id, hitClass }));

/**
 * The rows stay flat and in the order given; grouping them by unit is left to the caller. Unlike
 * the single records above, a list that is too short or holds a mismatching record throws instead
 * of giving null.
 */
export const parseUnitOverlays = (bytes: ArrayBufferView, count: number): Q9SessionUnitOverlay[] =>
  parseRecords(Q9_SESSION_UNIT_OVERLAY, bytes, count, { truncated: "truncated unit overlays" });

/**
 * Also a flat list in the given order. `SnapshotEntity.states` wants a Set for each unit, so these
 * rows can't be put there as they are.
 */
export const parseUnitStates = (bytes: ArrayBufferView, count: number): Q9SessionUnitState[] =>
  parseRecords(Q9_SESSION_UNIT_STATE, bytes, count, { truncated: "truncated unit states" });

/** By item id. */
export const parseItemSockets = (bytes: ArrayBufferView, count: number): ReadonlyMap<number, ItemSockets> =>
  new Map(
    parseRecords(Q9_SESSION_ITEM_SOCKETS, bytes, count, { truncated: "truncated item sockets" }).map((item) => [
      item.id,
      {
        off: item.offsets.slice(0, item.count).map(({ offX, offY }) => [offX, offY] as const),
        gem: item.gems.slice(0, item.count),
      },
    ]),
  );
