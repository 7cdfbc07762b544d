/** Relation flags and hostility between heroes. */
import { RELATION_FLAG } from "../../site/engine/packets/server-packets.ts";
import type { Hero } from "./game.ts";

export const relationTo = (hero: Hero, other: Hero): number => hero.social.relations.get(other) ?? 0;

/** Two players are hostile if either has declared it. */
export const isHostile = (hero: Hero, other: Hero): boolean =>
  ((relationTo(hero, other) | relationTo(other, hero)) & RELATION_FLAG.hostile) !== 0;
