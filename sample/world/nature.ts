/** Trees and rocks. */
import { noise, random } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import {
  add,
  ball,
  chain,
  type Joint,
  type Point,
  type Solid,
  type Surface,
  times,
  turned,
  unit,
  upright,
} from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { BARK, ROCK } from "./materials.ts";
import { STANDS } from "./plan.ts";
import { onTile, standingTiles } from "./scenery.ts";

const MIDDLE = onTile(0.5, 0.5);

/** A bare tree: each branch bends, thins and forks. */
export function bareTree(seed: number, high: number): Scene {
  const chance = random(seed);
  const solids: Solid[] = [];
  const grow = (from: Point, way: Point, length: number, thick: number, forks: number) => {
    const joints: Joint[] = [[...from, thick]];
    let [at, ahead] = [from, way];
    const steps = forks > 1 ? 6 : 3;
    for (let i = 1; i <= steps; i++) {
      ahead = unit(add(ahead, [chance() - 0.5, chance() - 0.5, chance() * 0.5 - 0.12], 0.62));
      at = add(at, ahead, length / steps);
      const size = thick * (1 - (0.66 * i) / steps);
      joints.push([...at, Math.max(0.5, size)]);
      if (forks === 0 || i < steps * 0.4) continue;
      const turn = (i * 2.4 + chance()) % (2 * Math.PI);
      const out = unit(add(times(ahead, 0.7), [Math.cos(turn), Math.sin(turn), 0.15], 0.9));
      grow(at, out, length * (0.42 + 0.24 * chance()), size * 0.78, forks - 1);
    }
    solids.push(chain(BARK, ...joints));
  };
  grow(MIDDLE, unit([chance() * 0.5 - 0.25, 0, 1]), high, 9.5, 3);
  for (let i = 0; i < 5; i++) {
    const turn = i * 1.26 + chance();
    const way: Point = [Math.cos(turn), Math.sin(turn), 0];
    const root: Joint[] = [
      [...add(MIDDLE, [0, 0, 11]), 6],
      [...add(MIDDLE, way, 12), 3.8],
      [...add(MIDDLE, way, 23), 1],
    ];
    solids.push(chain(BARK, ...root));
  }
  return { solids };
}

/** A dark fir: ragged skirts of needles around a trunk. */
export function fir(seed: number, high: number): Scene {
  const chance = random(seed);
  const needles: Surface = {
    colour: [58, 70, 50],
    grain: (_x, _y, _z, around, along) =>
      0.42 + 0.85 * noise(around / 2.2, along / 9, seed) + 0.25 * noise(around / 9, along / 5, seed + 1),
  };
  const layers = 8;
  const skirts = Array.from({ length: layers }, (_, i) => {
    const part = i / (layers - 1);
    const top = high * (0.3 + 0.7 * part) + 8;
    const wide = (1 - part * 0.84) * high * 0.235;
    const [x, y] = [MIDDLE[0] + (chance() - 0.5) * 3, MIDDLE[1] + (chance() - 0.5) * 3];
    const phase = chance() * 9;
    return turned(
      [
        upright(top, 0.1, 0.1, x, y),
        upright(top - high * 0.07, wide * 0.42, wide * 0.42, x, y),
        upright(top - high * 0.17, wide * 0.85, wide * 0.85, x, y),
        upright(top - high * 0.235, wide, wide, x, y),
        upright(top - high * 0.2, wide * 0.6, wide * 0.6, x, y),
      ],
      needles,
      {
        around: 30,
        fold: (turn, ring) =>
          ring < 2
            ? 1
            : 1 + 0.22 * Math.sin(turn * 2 * Math.PI * 9 + phase) + 0.16 * Math.sin(turn * 2 * Math.PI * 5 - phase),
      },
    );
  });
  return {
    solids: [chain(BARK, [...MIDDLE, 5.5], [...add(MIDDLE, [0, 0, high * 0.8]), 2.5]), ...skirts],
  };
}

export function rocks(seed: number, size: number, moss = 0): Scene {
  const chance = random(seed);
  const stone: Surface = moss === 0 ? ROCK : { ...ROCK, colour: [86 - 22 * moss, 90 - 14 * moss, 92 - 42 * moss] };
  const lumps = Array.from({ length: 4 }, (_, i): Solid => {
    const big = size * (i === 0 ? 1 : 0.35 + 0.3 * chance());
    const turn = i * 2.1 + chance() * 2;
    const far = i === 0 ? 0 : size * 0.85;
    const at: Point = [MIDDLE[0] + Math.cos(turn) * far, MIDDLE[1] + Math.sin(turn) * far, big * 0.3];
    const rings = [-0.6, -0.2, 0.25, 0.62, 0.88, 1].map((z) => {
      const wide = Math.sqrt(1 - Math.max(0, z) ** 1.7) * big + 0.1;
      return upright(at[2] + z * big * 0.85, wide, wide * 0.85, at[0], at[1]);
    });
    return turned(rings, stone, {
      around: 14,
      fold: (t, ring) => 1 + 0.2 * Math.sin(t * 6.28 * 3 + seed + i) + 0.1 * Math.sin(t * 6.28 * 5 + ring),
    });
  });
  return { solids: lumps };
}

export const pebble = (x: number, y: number, size: number): Solid =>
  ball([x, y, size * 0.5], [size, size * 0.9, size * 0.8], ROCK);

/** Long dry grass, thick in the middle. */
export function tuft(seed: number, blades: number, high: number, colour: Surface["colour"]): Scene {
  const chance = random(seed);
  const at = onTile(0.25 + 0.5 * chance(), 0.25 + 0.5 * chance());
  const solids = Array.from({ length: blades }, (): Solid => {
    const turn = chance() * 2 * Math.PI;
    const out: Point = [Math.cos(turn), Math.sin(turn), 0];
    const far = 13 * Math.sqrt(chance());
    const foot = add(at, out, far);
    const tall = high * (0.5 + 0.5 * chance()) * (1.2 - far / 22);
    const lean = add(times(out, 0.35 + chance() * 0.4), [0.3, 0, 0]);
    const shade = 0.7 + 0.5 * chance();
    const surface: Surface = { colour: [colour[0] * shade, colour[1] * shade, colour[2] * shade] };
    const bend = add(add(foot, lean, tall * 0.3), [0, 0, tall * 0.6]);
    return chain(
      surface,
      [...foot, 0.9],
      [...bend, 0.75],
      [...add(add(bend, lean, tall * 0.45), [0, 0, tall * 0.25]), 0.3],
    );
  });
  return { solids };
}

/** Small stones, or bones. */
export function pieces(seed: number, count: number, size: number, surface: Surface): Scene {
  const chance = random(seed);
  const at = onTile(0.25 + 0.5 * chance(), 0.25 + 0.5 * chance());
  return {
    solids: Array.from({ length: count }, () => {
      const [x, y] = [at[0] + (chance() - 0.5) * 52, at[1] + (chance() - 0.5) * 52];
      const big = size * (0.5 + chance());
      return ball([x, y, big * 0.3], [big, big * (0.7 + 0.4 * chance()), big * 0.65], surface);
    }),
  };
}

/** High grass that fills its tile. */
export const brushTiles = (colour: Surface["colour"]): Tile[] =>
  standingTiles(
    STANDS.brush,
    [81, 82, 83].map((seed) => ({
      solids: [0, 10, 20].flatMap((more) => tuft(seed + more, 44, 30 + more, colour).solids),
    })),
    () => true,
  );
