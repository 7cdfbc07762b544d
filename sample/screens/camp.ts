/** Where a new character is made: a camp at the foot of the rocks, lit by its fire. The fire itself is a sheet of its own. */
import { BESIDE, isOn, ledges } from "../art/carving.ts";
import { smooth } from "../art/easing.ts";
import { eachSpot, type Fire, firelight, type Ground, groundHeights, setStone } from "../art/moonlight.ts";
import { random, texture } from "../art/noise.ts";
import { type Painting, painting } from "../art/painting.ts";
import { bloom } from "./sparks-and-bloom.ts";

const FIRE = { u: 379, v: 332 };
/** Boulders at the foot of the rocks: where, and half their width. */
const BOULDERS = [
  [-150, 52],
  [-70, 34],
  [20, 44],
  [62, 24],
  [168, 38],
  [205, 22],
  [330, 26],
  [372, 18],
  [462, 40],
  [575, 30],
  [604, 18],
  [682, 46],
  [790, 36],
  [842, 58],
  [930, 40],
  [990, 60],
] as const;
const GLOW: Fire = { u: FIRE.u, v: 300, high: 330, reach: 330, strength: 1.1 };

export function paintCamp(ground: Ground): Painting {
  const rock = texture(61, 4, 7);
  const grain = texture(62, 32, 4);
  const soil = texture(63, 8, 6);
  const stain = texture(64, 5, 5);

  /** The foot of the rocks; boulders lean out of them at both sides. */
  const foot = (u: number) => {
    const aside = Math.abs(u - 400) / 400;
    return 262 + 26 * aside ** 2 + (stain(u / 420, 0.3) - 0.5) * 44;
  };

  const wall = groundHeights(ground, (u, v) => {
    // An overhang: the wall leans out towards its top.
    const lean = smooth(290, -60, v) * 70;
    const high = ledges(rock, u * 0.62 + v * 0.12, v * 0.55) * 1.25 + lean + (grain(u / 190, v / 190) - 0.5) * 2.6;
    let boulders = BESIDE;
    for (const [at, size] of BOULDERS) {
      if (Math.abs(u - at) >= size) continue;
      const off = Math.hypot((u - at) / size, (v - foot(u) + size * 0.34) / (size * 0.72));
      if (off < 1)
        boulders = Math.max(boulders, 300 + Math.sqrt(1 - off * off) * size * 0.8 + rock(u / 90, v / 90) * 14);
    }
    return isOn(boulders) ? boulders : high;
  });
  const result = painting(ground.width, ground.height);
  eachSpot(wall, ground, 0.8, (spot, u, v, pixel) => {
    const base = foot(u);
    if (v > base) return;
    const stone = (0.75 + 0.7 * (stain(u / 240, v / 240) - 0.5) + 0.5 * (grain(u / 150, v / 150) - 0.5)) * spot.open;
    const warm = firelight(spot, u, v, GLOW) * (0.35 + 0.65 * smooth(60, 250, v));
    setStone(result, pixel, stone, spot.moon * 0.62 + 0.1 * (0.6 - 0.4 * spot.y), warm);
  });

  /** The ground as it lies: twice as deep as it looks. */
  const height = (x: number, y: number) =>
    soil(x / 620, y / 620) * 16 + soil(x / 190 + 0.4, y / 190) * 3.4 + (grain(x / 170, y / 170) - 0.5) * 0.9;
  for (let row = 0, pixel = 0; row < ground.height; row++) {
    const v = ground.down(row);
    for (let column = 0; column < ground.width; column++, pixel++) {
      const u = ground.across(column);
      const base = foot(u);
      if (v <= base) continue;
      const x = u;
      const y = v * 2;
      const here = height(x, y);
      const slopeX = (height(x + 1, y) - here) * 0.9;
      const slopeY = (height(x, y + 1) - here) * 0.9;
      const length = 1 / Math.sqrt(slopeX ** 2 + slopeY ** 2 + 1);
      const lx = FIRE.u - x;
      const ly = FIRE.v * 2 - y;
      const lz = 34;
      const far = Math.sqrt(lx * lx + ly * ly + lz * lz);
      const facing = Math.max(0, 0.16 + (0.84 * (-slopeX * lx - slopeY * ly + lz) * length) / far);
      const warm = (facing * 2.3) / (1 + (far / 235) ** 2.6);
      const cold = Math.max(0, (0.5 * slopeX + 0.5 * slopeY + 0.7) * length) * 0.2 * smooth(700, 380, v) + 0.05;
      const shade = smooth(0, 16, v - base) * 0.6 + 0.4;
      const earth = (0.62 + 0.8 * (stain(x / 300, y / 300) - 0.5)) * shade;
      const at = pixel * 4;
      result.data[at] = earth * (72 * cold + 244 * warm);
      result.data[at + 1] = earth * (80 * cold + 122 * warm);
      result.data[at + 2] = earth * (98 * cold + 50 * warm);
      result.data[at + 3] = 1;
    }
  }
  for (const [u, v] of HEROES) standing(result, ground, u, v);
  strew(result, ground, soil);
  bloom(result, ground, 0.35);
  return result;
}

/** Where heroes stand: each throws a soft shadow away from the fire. */
const HEROES = [
  [100, 337],
  [232, 364],
  [301, 333],
  [400, 330],
  [521, 339],
  [626, 353],
  [720, 370],
] as const;

function standing(target: Painting, ground: Ground, u: number, v: number): void {
  const dx = u - FIRE.u;
  const dy = (v - FIRE.v) * 2;
  const far = Math.hypot(dx, dy) || 1;
  for (let row = 0, at = 0; row < target.height; row++) {
    const y = (ground.down(row) - v + 4) * 2;
    for (let column = 0; column < target.width; column++, at += 4) {
      const x = ground.across(column) - u;
      if (Math.abs(x) > 130 || Math.abs(y) > 110 || y < -62) continue;
      const along = (x * dx + y * dy) / far;
      const aside = Math.abs(x * dy - y * dx) / far;
      const long = along > 0 ? along / 120 : -along / 18;
      const dark = 0.72 * smooth(1, 0.1, long) * smooth(19 + along * 0.12, 7, aside);
      for (let i = 0; i < 3; i++) target.data[at + i] = target.data[at + i]! * (1 - dark);
    }
  }
}

/** Stones in a ring around the fire, and a few more strewn about, the farthest first. */
function strew(target: Painting, ground: Ground, rough: (x: number, y: number) => number): void {
  const nextRandom = random(65);
  const ring = Array.from({ length: 13 }, (_, i) => {
    const angle = (i / 13) * 2 * Math.PI;
    return { u: FIRE.u + Math.cos(angle) * 37, v: FIRE.v + 5 + Math.sin(angle) * 15, size: 7 + nextRandom() * 3 };
  });
  const strewn = Array.from({ length: 90 }, () => ({
    u: -190 + nextRandom() * 1180,
    // Above the painting's last row, which is stretched to the foot of the screen.
    v: 300 + nextRandom() ** 0.8 * 262,
    size: 1.5 + nextRandom() ** 4 * 11,
  }));
  const far = strewn.filter(({ u, v }) => Math.hypot(u - FIRE.u, (v - FIRE.v) * 2) > 90);
  for (const stone of [...ring, ...far].sort((a, b) => a.v - b.v)) setPebble(target, ground, stone, rough);
}

function setPebble(
  target: Painting,
  ground: Ground,
  { u, v, size }: { u: number; v: number; size: number },
  rough: (x: number, y: number) => number,
): void {
  const { scale } = ground;
  const left = Math.round((u - ground.across(0)) * scale);
  const top = Math.round((v - ground.down(0)) * scale);
  // The fire as the stone sees it: right, down and towards the viewer, who looks down at the ground.
  const [dx, dy, up] = [FIRE.u - u, (FIRE.v + 4 - v) * 2, 20];
  const distance = Math.hypot(dx, dy, up);
  const fire = [dx / distance, (dy * 0.5 - up * 0.866) / distance, (dy * 0.866 + up * 0.5) / distance] as const;
  const light = 2.5 / (1 + (distance / 235) ** 2.6);
  const reach = Math.ceil(size * 3 * scale);
  for (let y = -reach; y <= reach; y++) {
    for (let x = -reach; x <= reach; x++) {
      const column = left + x;
      const row = top + y;
      if (column < 0 || row < 0 || column >= target.width || row >= target.height) continue;
      const at = (row * target.width + column) * 4;
      const px = x / scale / size;
      const py = (y / scale / size) * 1.3;
      const off = px * px + py * py;
      if (off >= 1) {
        // Its shadow falls away from the fire.
        const sx = px + (dx / distance) * 0.9;
        const sy = (py - 0.45) * 1.5 + (dy / distance) * 0.9;
        const dark = 0.6 * smooth(1.5, 0.5, Math.hypot(sx, sy));
        for (let i = 0; i < 3; i++) target.data[at + i] = target.data[at + i]! * (1 - dark);
        continue;
      }
      const z = Math.sqrt(1 - off);
      const bump = rough((u + px * 9) / 60, (v + py * 9) / 60) - 0.5;
      const warm = Math.max(0, 0.1 + 0.9 * (px * fire[0] + py * fire[1] + z * fire[2]) + bump * 0.7) * light;
      const cold = Math.max(0, -0.5 * px - 0.6 * py + 0.6 * z + bump) * 0.2;
      const edge = smooth(1, 0.86, off);
      const stone = 0.8 + bump;
      const colour = [
        stone * (66 * cold + 232 * warm),
        stone * (84 * cold + 120 * warm),
        stone * (114 * cold + 54 * warm),
      ];
      for (let i = 0; i < 3; i++) target.data[at + i] = target.data[at + i]! * (1 - edge) + colour[i]! * edge;
    }
  }
}
