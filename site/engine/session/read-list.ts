/** Reads the session's record lists. Each has one export for its address and one for its length. */
import type { Engine } from "../engine.ts";
import type { AddressExport, ExportLike } from "../exports/exports.ts";

const COUNT_EXPORTS = {
  q9_session_rooms: "q9_session_room_count",
  q9_session_units: "q9_session_unit_count",
  q9_session_unit_coords: "q9_session_unit_coord_count",
  q9_session_unit_facings: "q9_session_unit_facing_count",
  q9_session_hit_packets: "q9_session_hit_packet_count",
  q9_session_unit_overlays: "q9_session_unit_overlay_count",
  q9_session_unit_states: "q9_session_unit_state_count",
  q9_session_monster_animations: "q9_session_monster_animation_count",
  q9_session_missile_animations: "q9_session_missile_animation_count",
  q9_session_object_presentations: "q9_session_object_presentation_count",
  q9_session_item_presentations: "q9_session_item_presentation_count",
  q9_session_item_sockets: "q9_session_item_socket_count",
  q9_session_warps: "q9_session_warp_count",
} as const satisfies Partial<Record<AddressExport, ExportLike<[], number>>>;

/** Engine memory from an address on. Parse it before the next engine call, which may move or overwrite it. */
export const memoryFrom = (engine: Engine, address: number): Uint8Array => engine.module.HEAPU8.subarray(address);

/** A null address is read as an empty list. */
export function readList<T>(
  engine: Engine,
  list: keyof typeof COUNT_EXPORTS,
  parse: (bytes: Uint8Array, count: number) => T,
): T {
  const count = engine.call(COUNT_EXPORTS[list]);
  const address = engine.address(list);
  return parse(memoryFrom(engine, address), address === 0 ? 0 : count);
}

/** Reads a single record; null when the engine lacks the export or returns no address. */
export function readOptional<T>(
  engine: Engine,
  name: ExportLike<[], bigint>,
  parse: (bytes: Uint8Array) => T | null,
): T | null {
  const address = engine.has(name) ? engine.address(name) : 0;
  return address === 0 ? null : parse(memoryFrom(engine, address));
}
