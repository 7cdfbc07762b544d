/** Ownership and hostility between the hero and other units. */
import { NOBODY, RELATION_FLAG } from "../../site/engine/packets/server-packets.ts";
import { inTown, isDown } from "./motion.ts";
import type { ClientState, Monster, Player } from "./state.ts";

/** The player whom a unit belongs to; `NOBODY` for a monster or a townsperson. */
export const ownerOf = (unit: Player | Monster): number => (unit.kind === "player" ? unit.guid : unit.owner);

/** Two players are hostile if either has declared it. */
export function isHostile({ hero, roster }: ClientState, player: number, other = hero?.guid ?? NOBODY): boolean {
  const toward = (from: number, to: number) => roster.get(from)?.relations.get(to) ?? 0;
  return ((toward(other, player) | toward(player, other)) & RELATION_FLAG.hostile) !== 0;
}

/** Whether a player may attack a unit: any monster, and outside towns hostile players and their hirelings. */
export function mayHurt(client: ClientState, unit: Player | Monster, by = client.hero): boolean {
  if (isDown(unit)) return false;
  const owner = ownerOf(unit);
  if (owner === NOBODY)
    return unit.kind === "monster" && client.staticData.tables.monsters[unit.classId]?.killable === true;
  return by !== null && isHostile(client, owner, by.guid) && !inTown(client, by.at) && !inTown(client, unit.at);
}
