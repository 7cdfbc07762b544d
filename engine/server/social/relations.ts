/** How two players stand to each other: hostile, muted, allowed to loot a corpse. Parties are in `parties.ts`. */
import { RELATION } from "../../../site/engine/packets/client-packets.ts";
import {
  EVENT_LINE,
  RELATION_FLAG,
  RELATION_NOTICE,
  SERVER_PACKETS,
} from "../../../site/engine/packets/server-packets.ts";
import { PLAYER_CLASS } from "../../../site/engine/values.ts";
import { type Game, type Hero, playing } from "../game.ts";
import { send } from "../visibility.ts";
import { notice } from "./event-packets.ts";

export const relationTo = (hero: Hero, other: Hero): number => hero.social.relations.get(other) ?? 0;

/** Two players are hostile if either has declared it. */
export const isHostile = (hero: Hero, other: Hero): boolean =>
  ((relationTo(hero, other) | relationTo(other, hero)) & RELATION_FLAG.hostile) !== 0;

export const RELATION_FLAGS: Readonly<Record<number, number>> = {
  [RELATION.loot]: RELATION_FLAG.loot,
  [RELATION.hear]: RELATION_FLAG.mute,
  [RELATION.squelch]: RELATION_FLAG.squelch,
  [RELATION.hostile]: RELATION_FLAG.hostile,
};

const HEROINES: ReadonlySet<number> = new Set([PLAYER_CLASS.Amazon, PLAYER_CLASS.Sorceress, PLAYER_CLASS.Assassin]);

/** The notice that the other player gets when a relation begins or ends, if any. */
function relationNotice({ playerClass }: Hero, relation: number, on: boolean): number | undefined {
  const { hostile, noLongerHostile, lootHis, lootHer, lootHisWithdrawn, lootHerWithdrawn } = RELATION_NOTICE;
  if (relation === RELATION.hostile) return on ? hostile : noLongerHostile;
  if (relation !== RELATION.loot) return undefined;
  if (HEROINES.has(playerClass)) return on ? lootHer : lootHerWithdrawn;
  return on ? lootHis : lootHisWithdrawn;
}

export const relationPacket = (hero: Hero, other: Hero) =>
  SERVER_PACKETS.relation.compose({ guid: hero.guid, other: other.guid, flags: relationTo(hero, other) });

/** The player's page already shows the relation as changed, so it is sent the old one. */
export function refuseRelation(hero: Hero, other: Hero | undefined): void {
  if (other) send(hero.client, relationPacket(hero, other));
}

/** Changes a relation and tells all players. An onlooker's page, too, must know whom a missile can hit. */
export function changeRelation(game: Game, hero: Hero, other: Hero, relation: number, on: boolean): void {
  const flag = RELATION_FLAGS[relation] ?? 0;
  const before = relationTo(hero, other);
  const flags = on ? before | flag : before & ~flag;
  hero.social.relations.set(other, flags);
  for (const { client } of playing(game)) send(client, relationPacket(hero, other));
  const detail = relationNotice(hero, relation, on);
  if (flags !== before && detail !== undefined) send(other.client, notice(EVENT_LINE.relation, hero, detail));
}
