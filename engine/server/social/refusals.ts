/** Tells a player why his request has no effect. */
import { CHAT_KIND } from "../../../site/engine/packets/server-packets.ts";
import { UNIT_TYPE } from "../../../site/engine/values.ts";
import type { Hero } from "../game.ts";
import type { Outcome } from "../packet-handlers.ts";
import { send } from "../visibility.ts";
import { line } from "./chat.ts";

export function refuse(hero: Hero, reason: string): Outcome {
  send(hero.client, line(hero, CHAT_KIND.system, reason, UNIT_TYPE.player));
  return "told";
}

export const refuseForRoom = (hero: Hero): Outcome => refuse(hero, "You have no room for that.");

export const refuseEnemy = (hero: Hero, other: Hero) => refuse(hero, `${other.name} and you are enemies.`);
