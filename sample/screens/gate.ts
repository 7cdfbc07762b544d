/** The title's ground: the gate of a mountain hall at night, two stone wardens beside it, the forge burning within. */
import { BESIDE, isOn, ledges, masonry, type StatuePart, statueHeight } from "../art/carving.ts";
import { smooth } from "../art/easing.ts";
import { fireColour, heat } from "../art/fire.ts";
import { eachSpot, type Fire, firelight, type Ground, groundHeights, setStone } from "../art/moonlight.ts";
import { texture } from "../art/noise.ts";
import { type Painting, painting } from "../art/painting.ts";
import { bloom, sparks } from "./sparks-and-bloom.ts";

const MIDDLE = 400;
const GROUND = 548;
const FORGE = { u: MIDDLE, v: 268 };
const GLOW: Fire = { u: MIDDLE, v: 288, high: 60, reach: 200, strength: 2.6 };
/** The front door writes its text across the hall and the jambs, so both are kept dark. */
const HALL_LIGHT = [0.64, 0.42, 0.3];
const jambLight = (v: number) => 1 - 0.65 * smooth(200, 300, v) * smooth(GROUND, 420, v);

/** Distance from the edge of the opening: below 0 inside it. Straight jambs, then a roof cut in two slopes. */
function fromOpening(u: number, v: number): number {
  const side = Math.abs(u - MIDDLE);
  return Math.max(side - 158, 0.772 * side - 0.636 * v + 43, 172 - v);
}

/** A warden, his feet at the origin, y upwards: hands on the haft of a hammer that stands on its head. */
const WARDEN: readonly StatuePart[] = [
  // Cloak, chest, skirts.
  { limb: [0, 262, 50, 0, 0, 14, 70, 0], flat: 0.25 },
  { limb: [-14, 238, 30, 16, -12, 196, 26, 16], flat: 0.8 },
  { limb: [14, 238, 30, 16, 12, 196, 26, 16], flat: 0.8 },
  { limb: [-16, 172, 24, 14, -24, 12, 25, 16], flat: 0.7 },
  { limb: [16, 172, 24, 14, 24, 12, 25, 16], flat: 0.7 },
  // Belt.
  { limb: [-26, 180, 7, 34, 26, 180, 7, 34], flat: 1 },
  // Arms, hands on the haft.
  { limb: [-55, 244, 17, 14, -54, 196, 15, 22] },
  { limb: [55, 244, 17, 14, 54, 196, 15, 22] },
  { limb: [-54, 192, 15, 24, -10, 166, 11, 44] },
  { limb: [54, 192, 15, 24, 10, 166, 11, 44] },
  { limb: [-7, 164, 11, 46, 7, 158, 11, 46] },
  { limb: [0, 190, 6, 44, 0, 40, 6, 44] },
  // Shoulder plates in two layers.
  { limb: [-54, 254, 25, 20, -50, 240, 25, 18], flat: 0.9 },
  { limb: [54, 254, 25, 20, 50, 240, 25, 18], flat: 0.9 },
  { limb: [-50, 268, 18, 26, -44, 262, 18, 26], flat: 0.9 },
  { limb: [50, 268, 18, 26, 44, 262, 18, 26], flat: 0.9 },
  // Beard, cheek guards, helmet with its brow and ridge.
  { limb: [0, 280, 19, 26, 0, 214, 5, 38], flat: 0.7 },
  { limb: [-17, 300, 10, 24, -13, 276, 7, 28], flat: 0.9 },
  { limb: [17, 300, 10, 24, 13, 276, 7, 28], flat: 0.9 },
  { limb: [0, 314, 25, 20, 0, 302, 23, 20], flat: 0.95 },
  { limb: [-22, 311, 5, 34, 22, 311, 5, 34], flat: 1 },
  { limb: [0, 342, 4, 26, 0, 288, 4, 50] },
];

/** The warden's height above the wall, or `BESIDE` him. */
function wardenHeight(x: number, y: number): number {
  if (Math.abs(x) > 92 || y < -40 || y > 350) return BESIDE;
  if (y <= 4) return Math.abs(x) < (y > -6 ? 88 : 82) ? 62 : BESIDE;
  let high = statueHeight(WARDEN, x, y);
  if (Math.abs(y - 302 - Math.abs(x) * 0.12) < 2.2 && Math.abs(x) < 15 && Math.abs(x) > 4) high -= 16;
  if (y < 172) high += Math.sin(x * 0.55 + Math.sin(y * 0.02)) * 2.4 * smooth(172, 110, y);
  if (y > 208 && y < 288 && Math.abs(x) < 17) high += Math.sin(x * 1.4 + y * 0.06) * 1.3;
  // The hammer's head, its edges worn round.
  const head = Math.max(Math.abs(x) - 38, Math.abs(y - 26) - 20);
  if (head < 0) high = Math.max(high, 58 - 9 * smooth(-9, 0, head) - (Math.abs(Math.abs(x) - 26) < 1.6 ? 3 : 0));
  return high;
}

export function paintGate(ground: Ground): Painting {
  const rock = texture(11, 4, 7);
  const grain = texture(12, 32, 4);
  const stain = texture(13, 5, 5);

  const frames = (u: number, v: number, away: number) => {
    // Five frames step down into the opening; every other one is carved with a cord.
    const step = Math.floor(away / 10);
    const within = away / 10 - step;
    const round = Math.sin(Math.min(1, within * 1.2) * Math.PI);
    const cord = step % 2 === 1 ? Math.sin((u * (u < MIDDLE ? -1 : 1) + v) * 0.42) * 1.3 * round : 0;
    return (step - 5) * 9 + round * 3 + cord;
  };

  const map = groundHeights(ground, (u, v) => {
    const side = Math.abs(u - MIDDLE);
    const away = fromOpening(u, v);
    if (v > GROUND) {
      // Steps come towards the viewer.
      const step = Math.floor((v - GROUND) / 17);
      const rise = smooth(0, 0.45, (v - GROUND) / 17 - step);
      return 66 + (step + rise) * 34 + (grain(u / 160, v / 160) - 0.5) * 3;
    }
    const warden = wardenHeight((side - 312) / 1.08, (GROUND - 28 - v) / 1.08);
    const rough = (grain(u / 230, v / 230) - 0.5) * 1.8;
    if (isOn(warden)) return warden * 1.08 + 12 + rough;
    if (away < 50) return frames(u, v, away) + rough;
    if (away < 76) return 8 - 4 * smooth(5, 0, Math.min(away - 50, 76 - away)) + rough;
    const edge = (stain(u / 300, v / 300) - 0.5) * 90;
    const wild = Math.max(smooth(405, 440, side + edge * 0.5), smooth(70, 20, v + edge * 0.7 + (400 - side) * 0.2));
    const niche =
      -14 * smooth(402, 392, side) * smooth(110, 122, v - Math.abs(side - 312) * 0.35) * smooth(238, 244, side);
    return (
      (masonry(rock, u, v, 66, 29) + niche + rough) * (1 - wild) +
      (ledges(rock, u, v) + (grain(u / 190, v / 190) - 0.5) * 3 - 60) * wild
    );
  });

  const result = painting(ground.width, ground.height);
  eachSpot(map, ground, 0.75, (spot, u, v, pixel) => {
    if (v < GROUND && fromOpening(u, v) < 0) {
      result.data.set(
        hall(u, v, stain).map((channel, i) => channel * HALL_LIGHT[i]!),
        pixel * 4,
      );
      result.data[pixel * 4 + 3] = 1;
      return;
    }
    const off = Math.hypot(Math.max(0, Math.abs(u - MIDDLE) - 190) / 95, Math.max(0, v - 62) / 58);
    // The burning name hangs here: its soot has blackened the wall.
    const soot = 0.78 * smooth(1.05, 0.3, off + (stain(u / 150, v / 150) - 0.5) * 0.7);
    const stone =
      (0.8 + 0.7 * (stain(u / 240, v / 240) - 0.5) + 0.5 * (grain(u / 150, v / 150) - 0.5)) * spot.open * (1 - soot);
    // The forge's light also falls out of the gate, onto the steps.
    const spilled = v > GROUND ? Math.max(0, -spot.y) * Math.exp(-(((u - MIDDLE) / 230) ** 2)) * 0.75 : 0;
    const cold = spot.moon * (0.35 + 0.75 * smooth(540, 140, v)) + 0.1 * (0.6 - 0.4 * spot.y);
    setStone(result, pixel, stone, cold, firelight(spot, u, v, GLOW) * jambLight(v) + spilled);
  });
  bloom(result, ground, 0.3);
  sparks(result, ground, 5, 130, (nextRandom) => ({
    u: MIDDLE + (nextRandom() - 0.5) * 330,
    v: 150 + nextRandom() * 380,
    size: 0.5 + nextRandom() * 0.9,
  }));
  return result;
}

const END = 0.3;
/** Chains that hang from the roof of the hall, each with a crucible at its end. */
const CHAINS = [
  { u: 322, end: 268, size: 1.6, haze: 0.14 },
  { u: 472, end: 238, size: 1.1, haze: 0.3 },
];

/** The way into the mountain, seen through the opening: ribs and chains against the haze of the forge. */
function hall(u: number, v: number, smoke: (x: number, y: number) => number): readonly number[] {
  const x = u - FORGE.u;
  const y = v - FORGE.v;
  const side = Math.abs(x);
  // The opening's own shape, getting smaller with the distance: 1 at the gate, 0 at the end.
  const walls = Math.max(side / 158, (0.772 * side - 0.636 * y) / (0.636 * FORGE.v - 43), -y / (FORGE.v - 172));
  const floor = y / 280;
  const reach = Math.max(walls, floor);
  const clouds = 0.6 + 0.8 * smoke(u / 230 + 0.2, v / 170);
  if (anvil(x, y)) return [30, 13, 8];
  if (reach < END) {
    const body = 0.98 - smooth(24, -40, y) * 0.6 - (side / 52) ** 2 * 0.25;
    const flame = heat(x / 13, y / 24, 0.3, body, 5);
    return fireColour(0.44 + 0.5 * flame);
  }
  let depth = 1 / reach;
  let light = floor > walls ? 0.05 + 0.55 * (END / reach) ** 1.9 : 0.5 * (END / reach) ** 1.2;
  if (floor <= walls) {
    for (let at = 1.06; at < 1 / END; at *= 1.27) {
      const edge = reach * at;
      if (edge <= 0.86 || edge > 1) continue;
      depth = at;
      light = 0.02 + 0.6 * smooth(0.885, 0.865, edge) * (at * END) ** 0.5;
      break;
    }
  } else {
    const joint = Math.abs(((x / floor / 36) % 1) + (x < 0 ? 1 : 0) - 0.5) > 0.47 || (depth * 3.4) % 1 < 0.08;
    if (joint) light *= 0.6;
  }
  let haze = (1 - Math.exp(-(depth - 1) * 0.5)) * clouds * (floor > walls ? 0.6 : 1);
  for (const chain of CHAINS) {
    const across = Math.abs(u - chain.u) / chain.size;
    const below = (v - chain.end) / chain.size;
    const along = (below / 9 + 100) % 2;
    const link = along < 1 ? across < 2.6 && !(across < 1.1 && Math.abs(along - 0.5) < 0.3) : across < 0.9;
    const bail = Math.abs(across * 0.8 - below) < 0.8 && below < 9;
    const crucible = below > 9 && below < 27 && across < 13 - ((below - 9) / 18) ** 3 * 5 - (below > 11.5 ? 1.4 : 0);
    if (!(below < 0 ? link : bail || crucible)) continue;
    light = 0.01;
    haze = Math.min(haze, chain.haze);
  }
  return [
    light * 250 + haze * 205 + 6,
    light * 118 + haze * (60 + 62 * haze) + 4,
    light * 44 + haze * (12 + 34 * haze) + 4,
  ];
}

/** The great anvil before the fire: a face with a horn, a waist and a foot. */
function anvil(x: number, y: number): boolean {
  if (y < 8 || y > 92) return false;
  if (y < 24) return x < 34 && x > -38 - 22 * (1 - ((y - 8) / 16) ** 2);
  const waist = 17 + 17 * Math.abs((y - 48) / 26) ** 2.4;
  return Math.abs(x) < Math.min(y < 74 ? 34 : 42, waist + (y > 74 ? 10 : 0));
}
