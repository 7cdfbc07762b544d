/** Ways over any distance, as somebody finds them who knows the place. */
import type { Ground } from "../map/ground.ts";
import { type Point, subtileOf } from "../map/paths.ts";

const SIDES = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

const nameOf = ({ x, y }: Point) => x * 0x10000 + y;
const pointOf = (name: number): Point => ({ x: Math.floor(name / 0x10000), y: name % 0x10000 });

/** Every subtile from which one can walk to the goal, with the next one on the way there. */
type Signposts = ReadonlyMap<number, number>;

/** Goals that move are many. */
const MOST_KNOWN = 16;
const known = new WeakMap<Ground, Map<number, Signposts>>();

function signpostsTo(ground: Ground, goal: Point): Signposts {
  const ofGround = known.get(ground) ?? new Map<number, Signposts>();
  known.set(ground, ofGround);
  const ready = ofGround.get(nameOf(goal));
  if (ready) return ready;
  const posts = new Map<number, number>();
  const waiting: Point[] = [];
  const reach = (point: Point, next: Point) => {
    if (posts.has(nameOf(point)) || ground.isBlocked(point.x, point.y)) return;
    posts.set(nameOf(point), nameOf(next));
    waiting.push(point);
  };
  // What one goes to may stand in the way itself.
  for (let x = goal.x - 2; x <= goal.x + 2; x++)
    for (let y = goal.y - 2; y <= goal.y + 2; y++) reach({ x, y }, { x, y });
  for (const here of waiting) for (const [dx, dy] of SIDES) reach({ x: here.x + dx, y: here.y + dy }, here);
  ofGround.set(nameOf(goal), posts);
  if (ofGround.size > MOST_KNOWN) ofGround.delete(ofGround.keys().next().value as number);
  return posts;
}

/** At most so many subtiles of the way that ends within two of the goal; none where there is no way. */
export function routeBetween(
  ground: Ground,
  from: Point,
  to: Point,
  most = Number.POSITIVE_INFINITY,
): readonly Point[] {
  const posts = signpostsTo(ground, subtileOf(to));
  const way: Point[] = [];
  let here = nameOf(subtileOf(from));
  for (let next = posts.get(here); next !== undefined && next !== here && way.length < most; next = posts.get(here)) {
    way.push(pointOf(next));
    here = next;
  }
  return way;
}
