/** Reads the local game's world from the engine's records into one snapshot. */
import type { Engine } from "../engine.ts";
import { STAT } from "../packets/server-packets.ts";
import { type ItemPresentation, type ItemSockets, parseItemPresentations } from "../parsers/item-presentations.ts";
import { parseMonsterAnimations } from "../parsers/monster-animations.ts";
import { parseObjectPresentations } from "../parsers/object-presentations.ts";
import { parseItemSockets, parseRenderIdentity, parseSessionResources } from "../parsers/session-side-records.ts";
import { normalizeSnapshot, parseSessionSnapshot, type SessionSnapshot } from "../parsers/session-snapshot.ts";
import { parseSessionRooms, parseSessionWarps, type SessionWarp } from "../parsers/session-world.ts";
import { vrelmarkClient } from "../parsers/vrelmark-ice.ts";
import { weaponClassTokenForMode } from "../player-weapon-class.ts";
import { UNIT_TYPE } from "../values.ts";
import { memoryFrom, readList, readOptional } from "./read-list.ts";
import { readUnits, type UnitDraft } from "./read-units.ts";

const GOLD_ART = "flpgld";

/** `addEffects` adds the overlays, which the page and not the engine keeps track of. */
export function readSessionSnapshot(
  engine: Engine,
  addEffects: (units: UnitDraft[], tick: number) => void,
): SessionSnapshot {
  const address = engine.address("q9_session_snapshot");
  if (address === 0) throw new Error("q9_session_snapshot returned null");
  const header = parseSessionSnapshot(memoryFrom(engine, address));
  const player = readPlayer(engine, header);
  if (!engine.has("q9_session_rooms") || !engine.has("q9_session_units")) {
    return normalizeSnapshot({ ...header, player });
  }
  const rooms = readList(engine, "q9_session_rooms", parseSessionRooms);
  const entities = readUnits(engine, header.tick);
  addEffects(entities, header.tick);
  return normalizeSnapshot({
    ...header,
    player,
    rooms,
    entities: vrelmarkClient(engine, entities),
    objects: engine.has("q9_session_object_presentations")
      ? readList(engine, "q9_session_object_presentations", parseObjectPresentations)
      : [],
    items: engine.has("q9_session_item_presentations") ? readItems(engine) : [],
    warps: engine.has("q9_session_warps") ? readWarps(engine) : [],
  });
}

/** While the world is held, the engine builds it once for all reads instead of once for each. Holds don't nest. */
export function withWorldHeld<T>(engine: Engine, read: () => T): T {
  if (!engine.has("q9_session_hold_world")) return read();
  engine.call("q9_session_hold_world", 1);
  try {
    return read();
  } finally {
    engine.call("q9_session_hold_world", 0);
  }
}

function readPlayer(engine: Engine, header: SessionSnapshot) {
  const weapon = weaponClassTokenForMode(engine, header.mode);
  const renderIdentity = readOptional(engine, "q9_session_player_render_identity", parseRenderIdentity);
  const form =
    renderIdentity?.unitType === UNIT_TYPE.monster
      ? readOptional(engine, "q9_session_player_form_actor", (bytes) => parseMonsterAnimations(bytes, 1)[0])
      : null;
  return {
    ...header.player,
    weaponClassId: weapon.id,
    weaponClass: weapon.token,
    renderIdentity,
    form: form && { ...form, gameFrame: header.tick },
    primaryWeaponId: engine.call("q9_session_left_hand_weapon", 0n),
    ...readOptional(engine, "q9_session_resources", parseSessionResources),
  };
}

/** By item id; null when the engine doesn't tell. */
export const readItemSockets = (engine: Engine): ReadonlyMap<number, ItemSockets> | null =>
  engine.has("q9_session_item_sockets") ? readList(engine, "q9_session_item_sockets", parseItemSockets) : null;

function readItems(engine: Engine): ItemPresentation[] {
  const items = readList(engine, "q9_session_item_presentations", parseItemPresentations);
  const sockets = readItemSockets(engine);
  const colours = copyList(engine, engine.address("q9_session_item_colours"), Uint8Array, items.length);
  const gridColours = engine.has("q9_session_item_inv_colours")
    ? copyList(engine, engine.address("q9_session_item_inv_colours"), Uint16Array, items.length)
    : null;
  return items.map((item, i) => ({
    ...item,
    ...(colours && { colourByte: colours[i]! }),
    ...(gridColours && { invColourByte: gridColours[i]! }),
    ...(sockets?.has(item.id) && { sockets: sockets.get(item.id)! }),
    ...(item.flippyFile.trim().toLowerCase() === GOLD_ART && {
      goldAmount: engine.call("q9_session_unit_stat", UNIT_TYPE.item, item.id, STAT.gold, 0),
    }),
  }));
}

function readWarps(engine: Engine): SessionWarp[] {
  const count = engine.call("q9_session_warp_count");
  const origins = copyList(engine, engine.address("q9_session_warp_origins"), Int32Array, 2 * count);
  return readList(engine, "q9_session_warps", (bytes, count) => parseSessionWarps(bytes, count, origins));
}

/** Copies a list of plain numbers out of engine memory; null for address 0. */
function copyList(
  engine: Engine,
  address: number,
  List: { readonly BYTES_PER_ELEMENT: number; new (buffer: ArrayBufferLike): ArrayLike<number> },
  count: number,
): ArrayLike<number> | null {
  return address === 0 ? null : new List(engine.copy(address, count * List.BYTES_PER_ELEMENT).buffer);
}
