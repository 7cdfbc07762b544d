/** The floor of a map: what lies at each corner of a tile, and the tile that shows it. Neighbours share their corners. */
import type { Cell } from "../writers/ds1.ts";
import { eachTile, GROUND, type Ground, PATTERN, type Plan } from "./plan.ts";

export interface Floor extends Cell {
  /** The grounds at its top, right, bottom and left corner. */
  readonly corners: readonly Ground[];
}

/** The first main index of the tiles on which soft grounds meet each other and not only the earth. */
const MEETINGS = 8;

/** At a corner lies the strongest ground that touches it from this side of the walls. */
export function cornerGrounds({ map, groundAt }: Plan, x: number, y: number): Ground[] {
  const own = groundAt(x, y);
  if (own !== "earth" && !map.soft.includes(own)) return Array(4).fill(own);
  const open = map.soft.filter((ground) => !map.wall(own, ground) && !map.wall(ground, own));
  const groundOf = (cx: number, cy: number): Ground => {
    const around = [groundAt(cx - 1, cy - 1), groundAt(cx, cy - 1), groundAt(cx - 1, cy), groundAt(cx, cy)];
    return open.find((ground) => around.includes(ground)) ?? "earth";
  };
  return [groundOf(x, y), groundOf(x + 1, y), groundOf(x + 1, y + 1), groundOf(x, y + 1)];
}

export function floorsOf(plan: Plan): Floor[] {
  const meetings: string[] = [];
  return eachTile(plan, (x, y): Floor => {
    const corners = cornerGrounds(plan, x, y);
    const place = (y % PATTERN) * PATTERN + (x % PATTERN);
    const [ground = "earth", other] = new Set(corners.filter((ground) => ground !== "earth"));
    if (!other) {
      const covered = corners.reduce((bits, corner, i) => bits | (corner === "earth" ? 0 : 1 << i), 0);
      return { main: GROUND[ground], sub: (covered << 4) | place, corners };
    }
    const name = corners.join();
    if (!meetings.includes(name)) meetings.push(name);
    const meeting = meetings.indexOf(name);
    return { main: MEETINGS + (meeting >> 4), sub: ((meeting & 15) << 4) | place, corners };
  });
}
