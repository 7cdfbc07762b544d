/** Long-distance pathfinding for tests, without the game's limit on the search. */

import type { Xy } from "../../site/lib/scene.ts";
import type { Ground } from "../map/ground.ts";
import { subtileOf } from "../map/pathfinding.ts";

const SIDES = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

const nameOf = ({ x, y }: Xy) => x * 0x10000 + y;
const pointOf = (name: number): Xy => ({ x: Math.floor(name / 0x10000), y: name % 0x10000 });

/** Maps every subtile from which the goal is reachable to the next subtile on the route. */
type Signposts = ReadonlyMap<number, number>;

/** Bounds the cache, since moving targets produce many goals. */
const MOST_KNOWN = 16;
const known = new WeakMap<Ground, Map<number, Signposts>>();

function signpostsTo(ground: Ground, goal: Xy): Signposts {
  const ofGround = known.get(ground) ?? new Map<number, Signposts>();
  known.set(ground, ofGround);
  const ready = ofGround.get(nameOf(goal));
  if (ready) return ready;
  const posts = new Map<number, number>();
  const waiting: Xy[] = [];
  const reach = (point: Xy, next: Xy) => {
    if (posts.has(nameOf(point)) || ground.isBlocked(point.x, point.y)) return;
    posts.set(nameOf(point), nameOf(next));
    waiting.push(point);
  };
  // The goal itself may be blocked.
  for (let x = goal.x - 2; x <= goal.x + 2; x++)
    for (let y = goal.y - 2; y <= goal.y + 2; y++) reach({ x, y }, { x, y });
  for (const here of waiting) for (const [dx, dy] of SIDES) reach({ x: here.x + dx, y: here.y + dy }, here);
  ofGround.set(nameOf(goal), posts);
  if (ofGround.size > MOST_KNOWN) ofGround.delete(ofGround.keys().next().value as number);
  return posts;
}

/** The first subtiles of a route that ends within two subtiles of the goal; empty when there is no route. */
export function routeBetween(ground: Ground, from: Xy, to: Xy, most = Number.POSITIVE_INFINITY): readonly Xy[] {
  const posts = signpostsTo(ground, subtileOf(to));
  const way: Xy[] = [];
  let here = nameOf(subtileOf(from));
  for (let next = posts.get(here); next !== undefined && next !== here && way.length < most; next = posts.get(here)) {
    way.push(pointOf(next));
    here = next;
  }
  return way;
}
