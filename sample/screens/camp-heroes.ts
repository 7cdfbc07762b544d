/** The heroes around the fire, where a new character is made: waiting, stepping forward, chosen, going back. */
import { eased } from "../art/easing.ts";
import { fireColour, heat } from "../art/fire.ts";
import { texture } from "../art/noise.ts";
import { indexed, type Painting, painting } from "../art/painting.ts";
import { type Photograph, photograph } from "../art/photograph.ts";
import type { Picture } from "../art/picture.ts";
import { add, type Pattern, type Point, type Solid, type Surface } from "../art/solids.ts";
import { type Body, type Pose, stand } from "../figures/body.ts";
import { HEROES, type HeroCode } from "../figures/heroes.ts";
import { MOTIONS, STANDING, walking } from "../figures/motions.ts";
import { knob } from "../figures/wardrobe.ts";
import { arm, type Weapon } from "../figures/weapons.ts";
import type { SampleFile } from "../files.ts";
import { uiFile } from "../ui-file.ts";

interface Place {
  readonly folder: string;
  readonly code: string;
  readonly hero: HeroCode;
  readonly weapon: Weapon;
  readonly x: number;
  readonly y: number;
  /** Where the chosen hero stands, from his own place. */
  readonly front: readonly [x: number, y: number];
  /** Glow sheets that the game lays over his walk and over him when he is chosen. */
  readonly overlays: Readonly<Partial<Record<"FW" | "NU3" | "BW", string>>>;
}

const PLACES: readonly Place[] = [
  { folder: "amazon", code: "AM", hero: "AM", weapon: "spr", x: 100, y: 337, front: [70, 76], overlays: {} },
  { folder: "assassin", code: "AS", hero: "AI", weapon: "bld", x: 232, y: 364, front: [20, 58], overlays: {} },
  {
    folder: "necromancer",
    code: "NE",
    hero: "NE",
    weapon: "rod",
    x: 301,
    y: 333,
    front: [-14, 84],
    overlays: { FW: "FWS", NU3: "NU3s", BW: "BWs" },
  },
  {
    folder: "barbarian",
    code: "BA",
    hero: "BA",
    weapon: "axe",
    x: 400,
    y: 330,
    front: [66, 88],
    overlays: { FW: "FWS" },
  },
  {
    folder: "paladin",
    code: "PA",
    hero: "PA",
    weapon: "bld",
    x: 521,
    y: 339,
    front: [-28, 80],
    overlays: { FW: "FWS" },
  },
  {
    folder: "sorceress",
    code: "SO",
    hero: "SO",
    weapon: "rod",
    x: 626,
    y: 353,
    front: [-60, 66],
    overlays: { FW: "FWS", NU3: "NU3s", BW: "BWs" },
  },
  { folder: "druid", code: "DZ", hero: "DZ", weapon: "spr", x: 720, y: 370, front: [-20, 50], overlays: {} },
];
const FIRE = { x: 379, y: 338 };

/** The figure is seen from 30° above: a step towards the viewer is half as long on the screen. */
const SHORTENED = 0.5;
const FAR_SIZE = 1.95;
const NEAR_SIZE = 2.2;

/** Seen this near, cloth and leather show their weave and wear, and faces have features. */
const wear = texture(81, 8, 4);
const worn: Pattern = (_x, _y, _z, around, along) => 0.62 + 0.8 * wear(around * 0.05, along * 0.032);
const nearSurfaces = new Map<Surface, Surface>();

function seenNear(solid: Solid): Solid {
  const { surface } = solid;
  if (surface.grain || surface.glow) return solid;
  const near = nearSurfaces.get(surface) ?? { ...surface, grain: worn };
  nearSurfaces.set(surface, near);
  return { ...solid, surface: near };
}

const SHADE: Surface = { colour: [82, 54, 44] };
const LIPS: Surface = { colour: [164, 104, 84] };
const features = ({ head }: Body): Solid[] => [
  ...[-1.9, 1.9].map((side) => knob(head, [side, 4.7, 6.9], [0.95, 0.8, 0.6], SHADE)),
  knob(head, [0, 5, 2.6], [1.2, 0.7, 0.4], LIPS),
];

interface Shot {
  readonly picture: Photograph;
  readonly dx: number;
  readonly dy: number;
  readonly body: Body;
  readonly turn: number;
  readonly size: number;
}

/** One moment: the pose, how far the hero has come forward (0 to 1) and where he looks. */
function shoot(place: Place, pose: Pose, forward: number, turn: number): Shot {
  const { build, dress } = HEROES[place.hero];
  const body = stand(pose, build);
  const { solids, lamps = [] } = dress(body);
  const size = FAR_SIZE + (NEAR_SIZE - FAR_SIZE) * forward;
  const dx = Math.round(place.front[0] * forward);
  const dy = Math.round(place.front[1] * forward);
  const across = (FIRE.x - place.x - dx) / size;
  const ahead = (FIRE.y - place.y - dy) / SHORTENED / size;
  const fire = {
    at: [
      across * Math.cos(turn) + ahead * Math.sin(turn),
      ahead * Math.cos(turn) - across * Math.sin(turn),
      16,
    ] as Point,
    colour: [1.9, 0.92, 0.36] as Point,
    reach: 85,
  };
  const picture = photograph([...solids, ...features(body), ...arm(body, place.weapon)].map(seenNear), {
    turn,
    scale: size,
    samples: 2,
    lamps: [...lamps, fire],
  });
  return { picture, dx, dy, body, turn, size };
}

/** Night dims the figure; under the pointer it stands in a stronger light. */
function develop({ picture, dx, dy }: Shot, light: number): Picture {
  const { painting: lit, left, top } = picture;
  const dim: Painting = {
    ...lit,
    data: lit.data.map((value, i) => (i % 4 === 3 ? value : Math.min(255, value * light))),
  };
  return indexed(dim, left + dx, top + dy + lit.height - 1);
}

const NIGHT = 0.78;
const POINTED_AT = 1.25;

/** A glow around what the hero holds: for the game to add to the picture, or plain sparks for a blade. */
function shine({ dx, dy, body, turn, size }: Shot, time: number, colour: "fire" | "cold" | "blade"): Picture {
  const tip = add(body.right.hand, body.grip, colour === "blade" ? 22 : 17);
  const x = (tip[0] * Math.cos(turn) - tip[1] * Math.sin(turn)) * size;
  const y = (tip[0] * Math.sin(turn) + tip[1] * Math.cos(turn)) * size * SHORTENED - tip[2] * size * (Math.sqrt(3) / 2);
  const radius = colour === "blade" ? 4 : 18;
  const width = radius * 2 + 1;
  const halo = painting(width, width);
  for (let row = -radius, at = 0; row <= radius; row++) {
    for (let column = -radius; column <= radius; column++, at += 4) {
      const far = Math.hypot(column, row) / radius;
      if (colour === "blade") {
        const ray = Math.max(
          0,
          1 - Math.min(Math.abs(column), Math.abs(row)) * 2 - far * (0.9 + 0.5 * Math.sin(time * 20)),
        );
        if (ray > 0.1) halo.data.set([170 + 85 * ray, 190 + 65 * ray, 255 * ray + 80 * (1 - ray), 1], at);
        continue;
      }
      const strength = Math.max(0, 1 - far) ** 1.5 * (0.55 + 0.6 * heat(column / 9 + 20, row / 12 + 20, time, 0.85, 8));
      if (strength < 0.04) continue;
      const [red, green, blue] = fireColour(strength * 0.8);
      halo.data.set(
        colour === "fire" ? [red, green, blue, 1] : [blue * 0.7, red * 0.9, green * 0.9 + red * 0.2, 1],
        at,
      );
    }
  }
  return indexed(halo, Math.round(x + dx) - radius, Math.round(y + dy) + radius);
}

const moments = <T>(count: number, make: (time: number) => T): T[] =>
  Array.from({ length: count }, (_, i) => make(i / count));

const LOOP = 12;
const STEPS = 22;

export function campHero(folder: string): SampleFile[] {
  const place = PLACES.find((one) => one.folder === folder)!;
  const towardsFire = place.x < FIRE.x ? -0.45 : 0.45;
  const resting = (time: number): Pose => {
    const pose = MOTIONS.stand.pose(time);
    return { ...pose, rightHand: [6.5, 8, -13 + 0.5 * Math.sin(time * 2 * Math.PI)], grip: [0.22, 0.28, 0.93] };
  };
  const walk = walking(5).pose;
  const striding = (time: number): Pose => ({ ...walk((time * 3) % 1), grip: STANDING.grip });
  // The walk turns out of the waiting stance and back into it.
  const away = Math.PI * 0.92 * -Math.sign(place.front[0]);

  const waiting = moments(LOOP, (time) => shoot(place, resting(time), 0, towardsFire));
  const chosen = moments(LOOP, (time) => shoot(place, resting(time), 1, towardsFire * 0.4));
  const forward = moments(STEPS, (time) => shoot(place, striding(time), eased(time), towardsFire * 0.4));
  const back = moments(STEPS, (time) => shoot(place, striding(time), 1 - eased(time), away));

  const file = (suffix: string, frames: readonly Picture[]) =>
    uiFile(`FrontEnd\\${folder}\\${place.code}${suffix}.DC6`, frames);
  // The game never shows the last frame of a loop.
  const looped = (shots: readonly Shot[], light: number) => [...shots, shots[0]!].map((shot) => develop(shot, light));
  const shots = { FW: forward, NU3: [...chosen, chosen[0]!], BW: back };
  const colour = { necromancer: "cold", sorceress: "fire" }[folder] as "cold" | "fire" | undefined;
  return [
    file("NU1", looped(waiting, NIGHT)),
    file("NU2", looped(waiting, POINTED_AT)),
    file("NU3", looped(chosen, 0.88)),
    file(
      "FW",
      forward.map((shot) => develop(shot, 0.9)),
    ),
    file(
      "BW",
      back.map((shot) => develop(shot, NIGHT)),
    ),
    ...(Object.entries(place.overlays) as [keyof typeof shots, string][]).map(([base, suffix]) =>
      file(
        suffix,
        shots[base].map((shot, i) => shine(shot, i / (shots[base].length - 1), colour ?? "blade")),
      ),
    ),
  ];
}
