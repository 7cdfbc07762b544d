/** From a map's text to its cells: walls, posts and the soft borders of the grounds follow from the neighbours. */
import type { MapObject, MapPlan, WallCell } from "../writers/ds1.ts";
import { cornerGrounds, floorsOf } from "./floors.ts";
import { roofs } from "./houses.ts";
import { eachTile, type Ground, type Plan, readPlan, STANDS, scatter, WALL, type WorldMap } from "./plan.ts";

const SUBTILES = 5;

export function layOut(map: WorldMap): MapPlan {
  const plan = readPlan(map);
  const cells = (layer: (plan: Plan, x: number, y: number) => WallCell | undefined) =>
    eachTile(plan, (x, y) => layer(plan, x, y));
  const object = (x: number, y: number): MapObject | undefined => {
    const placed = plan.signAt(x, y).object;
    return placed && { ...placed, x: x * SUBTILES + 2, y: y * SUBTILES + 2 };
  };
  /** A post stands on its tile's far corner: before the walls that meet there, but behind what stands on the tile. */
  const hasStanding = (x: number, y: number) =>
    Object.values(STANDS).some(([orientation]) => orientation === sceneryAt(plan, x, y)?.orientation);
  return {
    width: plan.width,
    height: plan.height,
    act0: map.act0 ?? 0,
    libraries: [map.library],
    walls: [
      cells(wallAt),
      cells((plan, x, y) => (hasStanding(x, y) ? postAt : sceneryAt)(plan, x, y)),
      cells((plan, x, y) => (hasStanding(x, y) ? sceneryAt : postAt)(plan, x, y)),
      ...(map.roofed ? [roofs(plan)] : []),
    ],
    floors: [floorsOf(plan)],
    shadows: eachTile(plan, (x, y) => (plan.signAt(x, y).stands === STANDS.tree ? { main: 0, sub: 0 } : undefined)),
    objects: eachTile(plan, object).filter((placed) => placed !== undefined),
  };
}

/** The wall between a tile and the one behind it. */
function border({ map, groundAt }: Plan, x: number, y: number, behindX: number, behindY: number): number | undefined {
  const here = groundAt(x, y);
  const behind = groundAt(behindX, behindY);
  if (map.wall(here, behind)) return here === map.roofed ? WALL.house : WALL.high;
  return map.wall(behind, here) === "around" ? WALL.front : undefined;
}
const leftWall = (plan: Plan, x: number, y: number) => border(plan, x, y, x - 1, y);
const rightWall = (plan: Plan, x: number, y: number) => border(plan, x, y, x, y - 1);

const variant = (x: number, y: number, count: number) => Math.floor(scatter(x, y, 0) * count);
/** Most walls are plain. */
const wallSub = (x: number, y: number) => (variant(x, y, 4) === 0 ? 1 : 0);

function wallAt(plan: Plan, x: number, y: number): WallCell | undefined {
  const [left, right] = [leftWall(plan, x, y), rightWall(plan, x, y)];
  if (left !== undefined && left === right) return { orientation: 3, main: left, sub: 0 };
  if (left !== undefined) return { orientation: 1, main: left, sub: wallSub(x, y) };
  return right === undefined ? undefined : { orientation: 2, main: right, sub: wallSub(x, y) };
}

/** Rock under a near edge, the other wall of a corner whose walls differ, or what stands on the ground. */
function sceneryAt(plan: Plan, x: number, y: number): WallCell | undefined {
  const [left, right] = [leftWall(plan, x, y), rightWall(plan, x, y)];
  const [nearLeft, nearRight] = [left === WALL.front, right === WALL.front];
  if (plan.map.hanging && (nearLeft || nearRight)) {
    return { orientation: nearLeft && nearRight ? 18 : nearLeft ? 16 : 17, main: 0, sub: 0 };
  }
  if (left !== undefined && right !== undefined && left !== right) {
    return { orientation: 2, main: right, sub: wallSub(x, y) };
  }
  const isOvergrown = isBehindHouse(plan, x, y) || isWildEdge(plan, x, y);
  const grown = isOvergrown ? STANDS.brush : isLittered(plan, x, y) ? STANDS.litter : undefined;
  const stands = plan.signAt(x, y).stands ?? grown;
  return stands && { orientation: stands[0], main: stands[1], sub: variant(x, y, stands[2]) };
}

/** Nobody would be seen there. */
function isBehindHouse({ map, groundAt }: Plan, x: number, y: number): boolean {
  const inFront = [groundAt(x + 1, y), groundAt(x, y + 1), groundAt(x + 1, y + 1)];
  return map.roofed !== undefined && groundAt(x, y) !== map.roofed && inFront.includes(map.roofed);
}

/** Nobody can walk into the wild, so it must not look like the open ground beside it. */
function isWildEdge(plan: Plan, x: number, y: number): boolean {
  const { map, groundAt } = plan;
  const near = [-1, 0, 1].flatMap((dy) => [-1, 0, 1].map((dx) => groundAt(x + dx, y + dy)));
  const isOpen = (ground: Ground) => ground !== "wild" && ground !== "water" && map.wall(ground, "wild") !== "around";
  const isWild = groundAt(x, y) === "wild" || cornerGrounds(plan, x, y).every((ground) => ground === "wild");
  return isWild && near.some(isOpen);
}

function isLittered(plan: Plan, x: number, y: number): boolean {
  const open = plan.map.soft.includes("wild") ? ["earth", "wild"] : ["earth"];
  const isOpen = cornerGrounds(plan, x, y).every((ground) => open.includes(ground));
  return isOpen && !plan.signAt(x, y).object && scatter(x, y, 1) < plan.map.littered;
}

/** A post on the tile's top corner: where a wall ends or turns away, and under the open corners of a roof. */
function postAt(plan: Plan, x: number, y: number): WallCell | undefined {
  const post = (main: number) => ({ orientation: 7, main, sub: 0 });
  const [north, west] = [leftWall(plan, x, y - 1), rightWall(plan, x - 1, y)];
  const meeting = [north, west, leftWall(plan, x, y), rightWall(plan, x, y)];
  for (const main of [WALL.high, WALL.house, WALL.front]) {
    const turnsAway = north === main && west === main;
    if (turnsAway || meeting.filter((wall) => wall === main).length === 1) return post(main);
  }
  const { roofed } = plan.map;
  if (!roofed || plan.groundAt(x, y) === roofed) return undefined;
  const around = [plan.groundAt(x - 1, y - 1), plan.groundAt(x, y - 1), plan.groundAt(x - 1, y)];
  return around.filter((ground) => ground === roofed).length === 1 ? post(WALL.house) : undefined;
}
