/** How heroes stand to each other. */
import { RELATION_FLAG } from "../../site/engine/packets/server-packets.ts";
import type { Hero } from "./game.ts";

export const relationTo = (hero: Hero, other: Hero): number => hero.social.relations.get(other) ?? 0;

/** Hostility of one side is enough for both. */
export const isHostile = (hero: Hero, other: Hero): boolean =>
  ((relationTo(hero, other) | relationTo(other, hero)) & RELATION_FLAG.hostile) !== 0;
