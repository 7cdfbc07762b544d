/**
 * Visibility. The rooms around a hero are revealed to his client; events in a room are sent to the clients that watch
 * it, and units are added and removed as they cross rooms.
 */
import { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { roomCorner, roomKey, roomsAround } from "../map/ground.ts";
import { type Client, type Game, type Hero, type Room, subtile, type Unit } from "./game.ts";
import { spawnPackets, unitIdFields } from "./unit-descriptions.ts";

export function send(client: Client | null, ...packets: readonly Uint8Array[]): void {
  client?.queue.push(...packets);
}

/** Sends a packet to every client that sees the unit, except one that already knows. */
export function sendToWatchers(unit: Unit, packet: Uint8Array, except: Client | null = null): void {
  for (const client of unit.room?.watchers ?? []) if (client !== except) client.queue.push(packet);
}

/** Lets a unit be heard by all who see it. */
export const sendSound = (unit: Unit, event: number): void =>
  sendToWatchers(unit, SERVER_PACKETS.unitSound.compose({ ...unitIdFields(unit), event }));

/**
 * Adds a unit to the world or moves it. Returns whether its room changed; for a hero the caller must then call
 * `updateVisibleRooms`.
 */
export function place(game: Game, unit: Unit, at: Xy): boolean {
  unit.at = at;
  game.units.set(unit.guid, unit);
  const { x, y } = subtile(unit);
  return changeRoom(game, unit, game.rooms.get(roomKey(x, y)) ?? null);
}

/** More than can go while a click is on its way. */
const MOST_GONE = 64;

/** Remembers the unit as it is now, for whoever has just clicked it. */
export function noteGone({ gone }: Game, unit: Unit): void {
  // Heroes and items go more than once, and count from the last time.
  gone.delete(unit.guid);
  gone.set(unit.guid, { ...unit });
  const [oldest] = gone.keys();
  if (gone.size > MOST_GONE) gone.delete(oldest as number);
}

/** Takes a unit out of the world. */
export function remove(game: Game, unit: Unit): void {
  changeRoom(game, unit, null);
  game.units.delete(unit.guid);
  noteGone(game, unit);
}

function changeRoom(game: Game, unit: Unit, room: Room | null): boolean {
  if (room === unit.room) return false;
  const own = unit.kind === "hero" ? unit.client : null;
  const before = unit.room?.watchers;
  unit.room?.units.delete(unit);
  unit.room = room;
  room?.units.add(unit);
  for (const client of before ?? []) {
    if (client !== own && !room?.watchers.has(client)) takeLeave(client, unit);
  }
  for (const client of room?.watchers ?? []) {
    if (client !== own && !before?.has(client)) send(client, ...spawnPackets(game, unit, client.hero));
  }
  return true;
}

const takeLeave = (client: Client, unit: Unit) => send(client, SERVER_PACKETS.removeUnit.compose(unitIdFields(unit)));
const roomWords = (room: Room) => ({ ...roomCorner(room.key), level: room.level });

/** The rooms around a hero, which his client is shown. */
export const roomsNear = (game: Game, { room }: Hero): readonly Room[] =>
  room ? roomsAround(room.key, game.reach).flatMap((key) => game.rooms.get(key) ?? []) : [];

/** Updates the client's revealed rooms to those around its hero. */
export function updateVisibleRooms(game: Game, client: Client): void {
  leaveRooms(client, roomsNear(game, client.hero));
  watchRooms(game, client, revealRooms(game, client));
}

/** Hides all of the client's rooms and their units, except the rooms to keep. */
export function leaveRooms(client: Client, kept: readonly Room[]): void {
  for (const room of client.rooms) {
    if (kept.includes(room)) continue;
    client.rooms.delete(room);
    room.watchers.delete(client);
    for (const unit of room.units) if (unit !== client.hero) takeLeave(client, unit);
    send(client, SERVER_PACKETS.hideRoom.compose(roomWords(room)));
  }
}

/** Reveals the rooms around the hero that the client lacks, and returns them. */
export function revealRooms(game: Game, client: Client): readonly Room[] {
  const found = roomsNear(game, client.hero).filter((room) => !client.rooms.has(room));
  for (const room of found) send(client, SERVER_PACKETS.revealRoom.compose(roomWords(room)));
  return found;
}

/** Subscribes the client to these rooms and sends their units. */
export function watchRooms(game: Game, client: Client, rooms: readonly Room[]): void {
  for (const room of rooms) {
    client.rooms.add(room);
    room.watchers.add(client);
    for (const unit of room.units) if (unit !== client.hero) send(client, ...spawnPackets(game, unit, client.hero));
  }
}

/** Unsubscribes the client from all rooms without sending a packet. */
export function forgetRooms(client: Client): void {
  for (const room of client.rooms) room.watchers.delete(client);
  client.rooms.clear();
}
