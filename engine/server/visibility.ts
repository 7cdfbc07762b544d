/**
 * Who sees what. A client holds the rooms around its hero; what happens in a room goes to the clients
 * that hold it, and a unit that comes or leaves introduces itself and takes its leave.
 */
import { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { roomCorner, roomKey, roomsAround } from "../map/ground.ts";
import type { Point } from "../map/paths.ts";
import { type Client, type Game, type Room, subtile, type Unit } from "./game.ts";
import { spawnPackets, unitIdFields } from "./unit-packets.ts";

export function send(client: Client | null, ...packets: readonly Uint8Array[]): void {
  client?.queue.push(...packets);
}

/** Tells everybody who sees the unit, but for one client that knows already. */
export function sendToWatchers(unit: Unit, packet: Uint8Array, except: Client | null = null): void {
  for (const client of unit.room?.watchers ?? []) if (client !== except) client.queue.push(packet);
}

/**
 * Puts a unit into the world or moves it there from wherever it was. Whose client plays the unit
 * looks around by himself; the answer says whether there is a new room to look around in.
 */
export function place(game: Game, unit: Unit, at: Point): boolean {
  unit.at = at;
  game.units.set(unit.guid, unit);
  const { x, y } = subtile(unit);
  return changeRoom(game, unit, game.rooms.get(roomKey(x, y)) ?? null);
}

/** Takes a unit out of the world. */
export function remove(game: Game, unit: Unit): void {
  changeRoom(game, unit, null);
  game.units.delete(unit.guid);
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

const roomsNear = (game: Game, client: Client): readonly Room[] =>
  client.hero.room ? roomsAround(client.hero.room.key).flatMap((key) => game.rooms.get(key) ?? []) : [];

/** Brings what the client holds in line with where its hero is. */
export function updateVisibleRooms(game: Game, client: Client): void {
  leaveRooms(client, roomsNear(game, client));
  watchRooms(game, client, revealRooms(game, client));
}

/** Gives up every room but those to be kept, with all that is in them. */
export function leaveRooms(client: Client, kept: readonly Room[]): void {
  for (const room of client.rooms) {
    if (kept.includes(room)) continue;
    client.rooms.delete(room);
    room.watchers.delete(client);
    for (const unit of room.units) if (unit !== client.hero) takeLeave(client, unit);
    send(client, SERVER_PACKETS.hideRoom.compose(roomWords(room)));
  }
}

/** Reveals the rooms around the hero that the client lacks, and answers them. */
export function revealRooms(game: Game, client: Client): readonly Room[] {
  const here = client.hero.room;
  const found = roomsNear(game, client).filter((room) => !client.rooms.has(room));
  // The page takes the level revealed last for the hero's own.
  const ordered = [...found].sort((a, b) => Number(a.level === here?.level) - Number(b.level === here?.level));
  if (here && (ordered.at(-1)?.level ?? client.levelShown) !== here.level) ordered.push(here);
  for (const room of ordered) {
    send(client, SERVER_PACKETS.revealRoom.compose(roomWords(room)));
    client.levelShown = room.level;
  }
  return found;
}

/** From now on the client hears of what happens in these rooms. */
export function watchRooms(game: Game, client: Client, rooms: readonly Room[]): void {
  for (const room of rooms) {
    client.rooms.add(room);
    room.watchers.add(client);
    for (const unit of room.units) if (unit !== client.hero) send(client, ...spawnPackets(game, unit, client.hero));
  }
}

/** Lets go of every room without a word to the client. */
export function forgetRooms(client: Client): void {
  for (const room of client.rooms) room.watchers.delete(client);
  client.rooms.clear();
  client.levelShown = -1;
}
