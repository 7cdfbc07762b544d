/** The engine's own walk over the rooms near the player and their floors. Rain ripples are spawned in its order. */
import type { Engine } from "../../engine/engine.ts";
import { recordsAt } from "../../engine/engine-records.ts";
import {
  Q9_SESSION_ACTIVE_NEAR_FEED_RECORD as FEED_RECORD,
  type Q9SessionActiveNearFeedRecord as FeedRecord,
} from "../../engine/records/terrain.ts";
import { floorSelector, type PlacedTile } from "./terrain-records.ts";

export type ActiveNearFeed = readonly FeedRecord[];

const ROOM = 0;
const FLOOR = 1;
const UNMAPPED = 0xffffffff;

export const isFloorArray = (selector: number): boolean => selector === 1 || selector === 2;
const floorKey = (room: number, ordinal: number, selector: number) => `${room}:${ordinal}:${selector}`;

const parseSessionActiveNearFeed = (engine: Engine, address: number, count: number): FeedRecord[] =>
  address === 0 ? [] : recordsAt(engine, FEED_RECORD, address, count);

/** Null when the engine has no feed. */
export function readSessionActiveNearFeed(engine: Engine): ActiveNearFeed | null {
  if (!engine.has("q9_session_active_near_feed_count") || !engine.has("q9_session_active_near_feed")) return null;
  const count = engine.call("q9_session_active_near_feed_count");
  return count > 0 ? parseSessionActiveNearFeed(engine, engine.address("q9_session_active_near_feed"), count) : [];
}

/** The floors that the feed lists, in its order; without a feed, all of them as they came. */
export function orderFloorsByActiveNearFeed<
  Floor extends { readonly tile: Pick<PlacedTile, "room" | "ordinal" | "flags"> },
>(floors: readonly Floor[], feed: ActiveNearFeed | null | undefined): Floor[] {
  if (!feed) return [...floors];
  const ranks = new Map<string, number>();
  feed.forEach(({ kind, roomOrdinal, floorOrdinal, selector }, rank) => {
    if (kind !== FLOOR || roomOrdinal === UNMAPPED || !isFloorArray(selector)) return;
    ranks.set(floorKey(roomOrdinal, floorOrdinal, selector), rank);
  });
  return floors
    .flatMap((floor) => {
      const rank = ranks.get(floorKey(floor.tile.room, floor.tile.ordinal, floorSelector(floor.tile)));
      return rank === undefined ? [] : [{ floor, rank }];
    })
    .sort((a, b) => a.rank - b.rank)
    .map(({ floor }) => floor);
}

const sameRoom = (a: FeedRecord, b: FeedRecord) =>
  a.roomOrdinal === b.roomOrdinal && a.levelId === b.levelId && a.tileX === b.tileX && a.tileY === b.tileY;

/** Lists what is malformed in a feed. A diagnostic: too slow for every frame. The page doesn't call it. */
export function auditSessionActiveNearFeed(feed: ActiveNearFeed | null | undefined) {
  if (!feed) return { available: false, roomCount: 0, floorCount: 0, errors: ["feed-unavailable"] };
  const rooms = new Set<number>();
  const floors = new Set<string>();
  const errors: string[] = [];
  let room: FeedRecord | null = null;
  let previous = { selector: 0, floorOrdinal: -1 };

  for (const [n, record] of feed.entries()) {
    const { kind, roomOrdinal, floorOrdinal, selector } = record;
    if (kind === ROOM) {
      if (roomOrdinal === UNMAPPED) errors.push(`room-${n}-unmapped`);
      if (rooms.has(roomOrdinal)) errors.push(`room-${n}-duplicate-ordinal`);
      rooms.add(roomOrdinal);
      room = record;
      previous = { selector: 0, floorOrdinal: -1 };
    } else if (kind === FLOOR) {
      const key = floorKey(roomOrdinal, floorOrdinal, selector);
      const step = selector - previous.selector || floorOrdinal - previous.floorOrdinal;
      if (!room || !sameRoom(room, record)) errors.push(`floor-${n}-room-identity-mismatch`);
      if (roomOrdinal === UNMAPPED) errors.push(`floor-${n}-unmapped`);
      if (!isFloorArray(selector)) errors.push(`floor-${n}-invalid-selector`);
      if (step <= 0) errors.push(`floor-${n}-out-of-order`);
      if (floors.has(key)) errors.push(`floor-${n}-duplicate-identity`);
      floors.add(key);
      previous = record;
    } else {
      errors.push(`record-${n}-unknown-kind`);
    }
  }
  return { available: true, roomCount: rooms.size, floorCount: floors.size, errors };
}
