/** Handlers of the packets that load acts, reveal rooms and position units. */
import { UNIT_TYPE } from "../../site/engine/values.ts";
import { roomKey, SUBTILES } from "../map/ground.ts";
import { putAt } from "./motion.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import type { ClientState } from "./state.ts";
import { moverOf } from "./unit-handlers.ts";

interface RoomWords {
  readonly x: number;
  readonly y: number;
  readonly level: number;
}

/** The key of a room that this world has. */
function roomOf({ staticData }: ClientState, { x, y, level }: RoomWords): number | undefined {
  const corner = { x: x * SUBTILES, y: y * SUBTILES };
  return staticData.ground.levelAt(corner.x, corner.y)?.id === level ? roomKey(corner.x, corner.y) : undefined;
}

/** Clears everything of the previous act except the hero and his items. */
function leaveAct(client: ClientState): void {
  for (const units of [client.monsters, client.objects, client.exits]) units.clear();
  for (const known of [client.rooms, client.corpses, client.missiles, client.people.alerts]) known.clear();
  for (const guid of client.players.keys()) if (guid !== client.hero?.guid) client.players.delete(guid);
  for (const { guid, holder } of client.items.values()) if (holder !== client.hero?.guid) client.items.delete(guid);
}

export const WORLD_HANDLERS = {
  loadAct(client, { act, mapSeed, townLevel, gameTick }) {
    leaveAct(client);
    client.joinedAt = gameTick - client.tick;
    const { world } = client;
    Object.assign(world, { act, mapSeed, townLevel, loadComplete: false, lastReveal: null });
    world.actsLoaded++;
    world.revision++;
  },
  /** Corrects the clock of a client that stood still for a while, like a page in the background. */
  pong(client, { gameTick }) {
    client.joinedAt = gameTick - client.tick;
  },
  loadComplete: ({ world }) => void Object.assign(world, { loadComplete: true, unloadComplete: false }),
  unloadComplete: ({ world }) => void Object.assign(world, { unloadComplete: true, loadComplete: false }),

  revealRoom(client, room) {
    const key = roomOf(client, room);
    if (key === undefined) return;
    client.rooms.set(key, room.level);
    client.world.lastReveal = room;
    client.world.reveals++;
    client.world.revision++;
  },
  hideRoom(client, room) {
    const key = roomOf(client, room);
    if (key === undefined || !client.rooms.delete(key)) return;
    client.world.hides++;
    client.world.revision++;
  },

  selectHero(client, { type, guid }) {
    if (type === UNIT_TYPE.player) client.hero ??= client.players.get(guid) ?? null;
  },
  reassignUnit(client, { x, y, value, ...named }) {
    const unit = moverOf(client, named);
    if (!unit) return;
    putAt(client, unit, { x, y });
    if (unit.kind === "monster") return;
    // A journey or a correction ends what he was told before. The server may hear some of that only now: his place, sent
    // back, stops him.
    if (unit === client.hero) {
      Object.assign(client, { next: null, waitingUse: null, follows: null, resync: { x, y } });
    }
    unit.reassignments++;
    unit.reassignValue = value;
  },
} satisfies PacketHandlers;
