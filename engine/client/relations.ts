/** Ownership and hostility between the hero and other units. */
import { NOBODY, RELATION_FLAG } from "../../site/engine/packets/server-packets.ts";
import { inTown, isDown } from "./motion.ts";
import type { ClientState, Monster, Player } from "./state.ts";

/** The player whom a unit belongs to; `NOBODY` for a monster or a townsperson. */
export const ownerOf = (unit: Player | Monster): number => (unit.kind === "player" ? unit.guid : unit.owner);

/** Two players are hostile if either has declared it. */
export function isHostile({ hero, roster }: ClientState, player: number): boolean {
  const me = hero?.guid ?? NOBODY;
  const toward = (from: number, to: number) => roster.get(from)?.relations.get(to) ?? 0;
  return ((toward(me, player) | toward(player, me)) & RELATION_FLAG.hostile) !== 0;
}

/** Whether the hero may attack a unit: any monster, and outside towns hostile players and their hirelings. */
export function mayHurt(client: ClientState, unit: Player | Monster): boolean {
  const { hero, staticData } = client;
  if (isDown(unit)) return false;
  const owner = ownerOf(unit);
  if (owner === NOBODY) return unit.kind === "monster" && staticData.tables.monsters[unit.classId]?.killable === true;
  return hero !== null && isHostile(client, owner) && !inTown(client, hero.at) && !inTown(client, unit.at);
}
