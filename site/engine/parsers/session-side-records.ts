/**
 * Parses the session's small extra records: precise positions of hero and units, their motion, and hits. A single
 * record of another version or size counts as absent.
 */
import { type Fields, type RecordLayout, type RecordOf, viewOf } from "../../lib/record.ts";
import {
  Q9_SESSION_MOTION,
  Q9_SESSION_PLAYER_COORDS,
  Q9_SESSION_RENDER_IDENTITY,
  Q9_SESSION_RESOURCES,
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

const WHOLE_POINTS = ~0xff;
const HIT_MESSAGE = 19;

/** Subtiles with their fractions. */
export interface PrecisePoint {
  readonly x: number;
  readonly y: number;
}

export interface SessionMotion {
  readonly framePrecise: number;
  readonly frameCountPrecise: number;
  readonly direction: number;
  readonly moving: boolean;
  readonly seqMode: number;
  readonly seqFrame: number;
}

export interface UnitFacing {
  readonly id: number;
  readonly direction: number;
  readonly hasDynamicPath: boolean;
  readonly lastHitClass: number;
  readonly typeFlags: number;
  readonly superUniqueId: number;
  /** −1 none. */
  readonly usedSkill: number;
  readonly animEvent: number;
}

function readIfSound<F extends Fields>(
  layout: RecordLayout<F>,
  bytes: ArrayBufferView,
): RecordOf<RecordLayout<F>> | null {
  const view = viewOf(bytes);
  return layout.matches(view) ? layout.read(view) : null;
}

export function parsePlayerCoords(bytes: ArrayBufferView): PrecisePoint | null {
  const coords = readIfSound(Q9_SESSION_PLAYER_COORDS, bytes);
  return coords && { x: coords.x / FIXED_SUBTILE, y: coords.y / FIXED_SUBTILE };
}

export function parseSessionMotion(bytes: ArrayBufferView): SessionMotion | null {
  const motion = readIfSound(Q9_SESSION_MOTION, bytes);
  return motion && { ...motion, moving: motion.moving !== 0 };
}

export const parseRenderIdentity = (bytes: ArrayBufferView): RenderIdentity | null =>
  readIfSound(Q9_SESSION_RENDER_IDENTITY, bytes);

/** Life and mana come in whole points, still counted in 1/256. */
export function parseSessionResources(bytes: ArrayBufferView) {
  const resources = readIfSound(Q9_SESSION_RESOURCES, bytes);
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
    ({ animEventSkillHigh, skillLow, hasDynamicPath, ...facing }) => ({
      ...facing,
      hasDynamicPath: hasDynamicPath !== 0,
      usedSkill: (((animEventSkillHigh & 0x7f) << 8) | skillLow) - 1,
      animEvent: animEventSkillHigh >> 7,
    }),
  );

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

export const parseUnitOverlays = (bytes: ArrayBufferView, count: number): Q9SessionUnitOverlay[] =>
  parseRecords(Q9_SESSION_UNIT_OVERLAY, bytes, count, { truncated: "truncated unit overlays" });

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
