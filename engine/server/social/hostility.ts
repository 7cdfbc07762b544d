/** Handles a player's requests to change his relation to another one, first of all to declare him an enemy. */
import { RELATION } from "../../../site/engine/packets/client-packets.ts";
import { EVENT_LINE, STAT } from "../../../site/engine/packets/server-packets.ts";
import { HOSTILE_LEVEL } from "../../../site/engine/values.ts";
import { COOLDOWN } from "../../rules/house-rules.ts";
import { type Game, type Hero, heroOf, stat } from "../game.ts";
import type { Outcome, PacketHandlers } from "../packet-handlers.ts";
import { inTown } from "../populate.ts";
import { send } from "../visibility.ts";
import { notice } from "./event-packets.ts";
import { leaveParty } from "./parties.ts";
import { refuse } from "./refusals.ts";
import { changeRelation, isHostile, RELATION_FLAGS, refuseRelation } from "./relations.ts";

function declareHostility(game: Game, hero: Hero, other: Hero): Outcome {
  const grown = [hero, other].every((each) => stat(each, STAT.level) >= HOSTILE_LEVEL);
  const isAllowed = inTown(hero) && (grown || isHostile(other, hero));
  const isTooSoon = game.tick < hero.social.hostileAfter;
  if (!isAllowed || isTooSoon) {
    refuseRelation(hero, other);
    if (!isAllowed) return refuse(hero, `That needs a town, and level ${HOSTILE_LEVEL} for both of you.`);
    send(hero.client, notice(EVENT_LINE.waitBeforeHostility, other));
    return "told";
  }
  hero.social.hostileAfter = game.tick + COOLDOWN.hostility;
  if (hero.social.party !== null && hero.social.party === other.social.party) leaveParty(game, hero);
  changeRelation(game, hero, other, RELATION.hostile, true);
  return "done";
}

export const RELATION_HANDLERS = {
  relation(game, hero, { relation, on, guid }) {
    const other = heroOf(game, guid);
    if (!other || other === hero || RELATION_FLAGS[relation] === undefined) return "invalid";
    if (relation === RELATION.hostile && on !== 0) return declareHostility(game, hero, other);
    changeRelation(game, hero, other, relation, on !== 0);
    return "done";
  },
} satisfies PacketHandlers;
