/** Models of the map objects: iron and stone, lit from inside when active. */
import { clamped } from "../art/easing.ts";
import { noise } from "../art/noise.ts";
import { paintColours, painting } from "../art/painting.ts";
import { tone } from "../art/palette.ts";
import { photograph, type Scene } from "../art/photograph.ts";
import type { Picture } from "../art/picture.ts";
import {
  add,
  ball,
  block,
  chain,
  moved,
  net,
  type Point,
  type Solid,
  type Surface,
  times,
  turned,
  upright,
} from "../art/solids.ts";
import { plainColours, still } from "./animation.ts";
import { burn } from "./flame.ts";

const WOOD: Surface = {
  colour: [112, 80, 52],
  // Height counts far less than the distance across, 0.12 against 0.9, so the pattern is drawn out
  // into upright fibres.
  grain: (x, y, z) => 0.72 + 0.55 * noise((x + y) * 0.9, z * 0.12 + (x - y) * 0.2, 31),
};
const OLD_WOOD: Surface = { ...WOOD, colour: [92, 70, 50] };
const IRON: Surface = {
  colour: [86, 90, 100],
  gloss: 0.45,
  // Height is mixed into both inputs; without it the pattern could not change along an upright
  // line, where x and y stand still.
  grain: (x, y, z) => 0.75 + 0.5 * noise(x * 0.5 + z * 0.3, y * 0.5 + z * 0.2, 32),
};
const STONE: Surface = {
  colour: [88, 92, 101],
  grain: (x, y, z) => 0.7 + 0.5 * noise(x * 0.14 + z * 0.1, y * 0.14 + z * 0.12, 33),
  // Relief is sampled apart from the grain, so bumps and shades of the stone do not coincide.
  relief: (x, y, z) => 1.5 * noise(x * 0.2 + z * 0.13, y * 0.2 - z * 0.16, 34),
};
const GOLD: Surface = { colour: [196, 146, 58], gloss: 0.6 };
const COALS: Surface = {
  colour: [60, 30, 22],
  embers: (x, y, z) => 0.35 + 0.75 * noise(x * 0.7 + z * 0.4, y * 0.7, 35),
};
/**
 * The dead counterpart of COALS, for a shrine or a waypoint that is not burning.
 */
const CLINKER: Surface = { colour: [58, 52, 50], grain: (x, y) => 0.6 + 0.8 * noise(x * 0.6, y * 0.6, 36) };

/** Objects are aligned with the tiles, which run diagonally across the picture. */
const ALONG = Math.PI / 4;
/**
 * Colour of lamplight, not of a surface, so it may exceed 1. Scenes scale it with `times` to let a
 * light grow.
 */
const WARM: Point = [1.5, 0.75, 0.28];

/** `part` runs from 0, as it stood, to 1, when the blow is over. */
type ObjectScene = (part: number) => Picture;

/**
 * Each stave covers a twelfth of the ring, and its width is worked out from this count.
 */
const STAVES = 12;

/** Staves that stand in a ring, or fall outwards from it. */
function barrel(part: number): Scene {
  // Reaches 1 when `part` is about 0.87, so the wreck lies still for the last stretch.
  const fall = Math.min(1, part * 1.15);
  const staves = Array.from({ length: STAVES }, (_, i) => {
    // Chance that repeats: the same stave and `n` give the same value at every `part`. Real random
    // numbers would make the staves jump from one frame to the next.
    const chance = (n: number) => noise(i * 3.7, n + 0.5, 41);
    const angle = ((i + 0.5) / STAVES) * 2 * Math.PI;
    // Each stave's own progress, so that they do not all fall at once. With a chance of 0 it is
    // down when fall is 2/3; with a chance of 1 it starts at 1/3 and is down at 1.
    const late = clamped(fall * 1.5 - chance(0) * 0.5);
    // The power makes the fall start slowly and speed up. The end is about 88 degrees, just short
    // of flat.
    const tip = (late ** 1.6 * Math.PI) / 2.05;
    // A stave that has burst loose turns away from the ring.
    const loose = angle + late * 2.4 * (chance(1) - 0.5);
    const out: Point = [Math.cos(loose), Math.sin(loose), 0];
    const side: Point = [-out[1], out[0], 0];
    const rows = [0, 0.25, 0.5, 0.75, 1].map((high) => {
      // Radius of the standing barrel: 10 at both ends and 12.4 half way up.
      const belly = 10 + 2.4 * Math.sin(high * Math.PI);
      // A falling stave also gets shorter, by up to 16 of its 30 if the chance is 1, as if it had
      // broken.
      const length = high * (30 - late * 16 * chance(2));
      // Standing, this is just the belly. As the stave falls the bulge straightens out, and its
      // foot slides in towards the middle.
      const from = (belly - 10) * (1 - late) + 10 - late * 14 * chance(3);
      const ahead = from + Math.sin(tip) * length;
      // Half of a stave's share of the circumference, plus 4 percent so that neighbours overlap
      // and leave no gaps: at radius 10 it is about 2.72.
      const half = ((belly * Math.PI) / STAVES) * 1.04;
      return [-half, half].map((across) => {
        // Fallen staves are raised by differing amounts and tilted a little across their width, so
        // they pile up instead of sharing one plane.
        const up = Math.cos(tip) * length + late * (1.5 + 2.5 * chance(4)) + (late * across) / 8;
        return add(add([0, 0, up], out, ahead), side, across + late * 6 * (chance(5) - 0.5));
      });
    });
    return net(rows, WOOD);
  });
  // Both hoops sink as the barrel falls. `n` keeps them apart on the ground: the second one ends 1
  // higher and 2 wider than it would otherwise.
  const hoop = (z: number, wide: number, n: number): Solid => {
    const low = z * (1 - fall) + 0.8 + n;
    return turned(
      [upright(low, wide + 0.7 + fall * n * 2), upright(low + 2.4 - fall, wide + 0.7 + fall * n * 2)],
      IRON,
    );
  };
  // The inner ring has a radius of only 0.1, which closes the lid to a disc. It drops from 28 to
  // 2.
  const lid = turned([upright(28 - 26 * fall, 9.6), upright(28.1 - 26 * fall, 0.1)], OLD_WOOD);
  return { solids: [...staves, hoop(4.5, 11, 0), hoop(22.5, 11.2, 1), lid] };
}

/**
 * `long` and `deep` are half measures, counted from the middle, while `high` is the full height of
 * the walls. A chest with `long` 17 is thus 34 across.
 */
interface Box {
  readonly long: number;
  readonly deep: number;
  readonly high: number;
  readonly trim: Surface;
}

/** A box with an arched lid, which swings back to show what glows inside. */
function trunk({ long, deep, high, trim }: Box, open: number): Scene {
  const wall = (at: Point, a: number, b: number) => block(at, [a, 0, 0], [0, b, 0], [0, 0, high / 2], WOOD);
  // Fully open is 1.9 radians, about 109 degrees, so the lid leans back past upright.
  const swing = open * 1.9;
  // Top edge of the back wall. Points of the lid are worked out from here and then turned about
  // it, so the back edge stays in place while the lid swings.
  const hinge: Point = [0, -deep, high];
  // Bends a strip over the lid in nine points from back to front. `size` 1.06 lifts the metal
  // bands clear of the wood, which would otherwise lie in the same surface.
  const lidRing = (x: number, size: number, surface: Surface) =>
    net(
      [-0.6, 0.6].map((edge) =>
        Array.from({ length: 9 }, (_, i): Point => {
          const angle = (i / 8) * Math.PI;
          const y = deep - Math.cos(angle) * deep * size;
          const z = Math.sin(angle) * deep * 0.62 * size;
          // Wood runs the full length, as 0.6 * long / 0.6 = long; a band reaches only 1.2 to each
          // side. The choice compares the surface object itself, so the trim must not be WOOD.
          return [
            x + edge * (surface === trim ? 2 : long / 0.6),
            hinge[1] + y * Math.cos(swing) - z * Math.sin(swing),
            hinge[2] + y * Math.sin(swing) + z * Math.cos(swing),
          ];
        }),
      ),
      surface,
    );
  // Closes one side of the lid. It has to follow the same arc and the same swing as lidRing at
  // size 1, or a gap would open between them.
  const end = (x: number) => {
    const arc = Array.from({ length: 9 }, (_, i): Point => {
      const angle = (i / 8) * Math.PI;
      const y = deep - Math.cos(angle) * deep;
      const z = Math.sin(angle) * deep * 0.62;
      return [
        x,
        hinge[1] + y * Math.cos(swing) - z * Math.sin(swing),
        hinge[2] + y * Math.sin(swing) + z * Math.cos(swing),
      ];
    });
    // Middle of the lid's straight lower edge. Pairing every point of the arc with it fills the
    // side like a fan.
    const middle = times(add(arc[0]!, arc[8]!), 0.5);
    return net([arc, arc.map(() => middle)], WOOD);
  };
  const bands = [-long * 0.62, long * 0.62];
  // Built square to the axes, then turned as a whole at the end. The floor of the box changes from
  // wood to coals as soon as the lid starts to open.
  const solids = [
    ...wall([0, deep, high / 2], long, 1),
    ...wall([0, -deep, high / 2], long, 1),
    ...wall([long, 0, high / 2], 1, deep),
    ...wall([-long, 0, high / 2], 1, deep),
    ...block([0, 0, high * 0.45], [long, 0, 0], [0, deep, 0], [0, 0, 0.5], open > 0 ? COALS : WOOD),
    lidRing(0, 1, WOOD),
    end(-long),
    end(long),
    ...bands.flatMap((x) => [
      lidRing(x, 1.06, trim),
      ...block([x, deep + 0.9, high / 2], [1.4, 0, 0], [0, 0.6, 0], [0, 0, high / 2], trim),
    ]),
    ...block([0, deep + 0.9, high * 0.94], [long + 1, 0, 0], [0, 0.5, 0], [0, 0, 1], trim),
    ...block([0, deep + 1.4, high * 0.86], [2.4, 0, 0], [0, 0.8, 0], [0, 0, 3], GOLD),
  ];
  // The lamp waits until the lid is open by more than 0.15, then grows with it. It stands on the
  // axis of the turn, so it needs no turning itself.
  return {
    solids: moved(solids, [0, 0, 0], ALONG),
    lamps: open > 0.15 ? [{ at: [0, 0, high + 2], colour: times(WARM, open), reach: 12 }] : [],
  };
}

function shrine(lit: boolean): Scene {
  // Height and radius of each ring, from the ground up. The last ring goes back down to 48 inside
  // the lip, which hollows out a bowl for the fill.
  const pillar = turned(
    [
      upright(0, 15),
      upright(5, 15),
      upright(5.2, 11),
      upright(10, 9.5),
      upright(38, 7.2),
      upright(44, 9),
      upright(47, 12.5),
      upright(51, 13),
      upright(51.1, 10),
      upright(48, 4),
    ],
    STONE,
    { around: 8 },
  );
  // Four horns between the axes, at 45, 135, 225 and 315 degrees. Each bends out from 11.5 to 14
  // and back while it thins to a point.
  const horns = [0, 1, 2, 3].map((n) => {
    const angle = ALONG + (n * Math.PI) / 2;
    const place = (out: number, z: number, size: number) =>
      [Math.cos(angle) * out, Math.sin(angle) * out, z, size] as const;
    return chain(STONE, place(11.5, 49, 2.6), place(14, 58, 2), place(11.5, 66, 0.6));
  });
  // Flattened to fit inside the lip, with its top at 54, just above the rim at 51.1.
  const fill = ball([0, 0, 50], [9.5, 9.5, 4], lit ? COALS : CLINKER);
  // The pillar has narrowed to about 7.9 at height 30, so a sign at 8.6 stands out from the stone
  // instead of sinking into it.
  const rune = lit
    ? [chain({ colour: [255, 170, 70], glow: 1.3 }, [-3, 8.6, 30, 0.8], [0, 8.8, 24, 0.8], [3, 8.6, 30, 0.8])]
    : [];
  return { solids: [pillar, ...horns, fill, ...rune], lamps: lit ? [{ at: [0, 2, 62], colour: WARM, reach: 15 }] : [] };
}

function brazier(): Scene {
  // The three legs draw in to 3 at half height and spread again to carry the bowl.
  const legs = [0, 1, 2].map((n) => {
    const angle = 0.5 + (n * 2 * Math.PI) / 3;
    const place = (out: number, z: number, size: number) =>
      [Math.cos(angle) * out, Math.sin(angle) * out, z, size] as const;
    return chain(IRON, place(10.5, 0.5, 1.1), place(3, 15, 1.1), place(6, 27, 1.2));
  });
  // The profile climbs the outside to the rim at 32 and turns down inside to 29, which gives the
  // bowl a thick edge.
  const bowl = turned(
    [upright(21, 2), upright(23, 6.5), upright(28, 10), upright(32, 11), upright(32.4, 9.6), upright(29, 7)],
    IRON,
  );
  const spikes = Array.from({ length: 7 }, (_, n) => {
    const angle = (n / 7) * 2 * Math.PI;
    return chain(
      IRON,
      [Math.cos(angle) * 10.8, Math.sin(angle) * 10.8, 30, 0.9],
      [Math.cos(angle) * 12, Math.sin(angle) * 12, 36, 0.4],
    );
  });
  // Only the solid parts and a steady lamp; torchAt adds the flame to the finished photograph.
  return {
    solids: [...legs, bowl, ...spikes, ball([0, 0, 30.5], [9, 9, 3], COALS)],
    lamps: [{ at: [0, 3, 40], colour: WARM, reach: 14 }],
  };
}

/** A round platform with burning signs; `fire` 0 is dark. */
function waypoint(fire: number, beat: number): Scene {
  // How strongly a spot on the platform belongs to a sign, from 0 to 1. Both grain and embers of
  // the top read it, so the carving and its fire line up.
  const sign = (x: number, y: number): number => {
    const far = Math.hypot(x, y);
    const angle = Math.atan2(y, x);
    // Two rings, at 29 and 13 from the middle, that fade to both sides: at 29.8 the outer one is
    // at half strength.
    const ring = Math.max(0, 1 - Math.abs(far - 29) / 1.6) + Math.max(0, 1 - Math.abs(far - 13) / 1.4);
    // The sine of three times the angle is zero in six directions, hence six spokes. Multiplying
    // by the distance keeps them equally wide all the way out.
    const spokes = far > 13 && far < 29 ? Math.max(0, 1 - Math.abs(Math.sin(angle * 3)) * far * 0.32) : 0;
    const runes = far > 31 && far < 38 && noise(angle * 9, far * 0.35, 51) > 0.56 ? 0.9 : 0;
    return Math.min(1, ring + spokes + runes);
  };
  // The signs darken the stone to as little as 0.45 of its grain even without fire, so a dark
  // waypoint still shows them. The glow is a wave that runs outwards and repeats after one beat.
  const top: Surface = {
    ...STONE,
    grain: (x, y, z, a, b) => STONE.grain!(x, y, z, a, b) * (1 - 0.55 * sign(x, y)),
    embers: (x, y) => sign(x, y) * fire * (0.62 + 0.2 * Math.sin(Math.hypot(x, y) * 0.25 - beat * 2 * Math.PI)),
  };
  const slab = turned(
    [upright(0, 44), upright(4.5, 43), upright(5, 41), upright(5.2, 30), upright(5.2, 15), upright(5.2, 0.1)],
    top,
  );
  const stones = [0, 1, 2, 3].flatMap((n) => {
    const angle = (n * Math.PI) / 2;
    const [x, y] = [Math.cos(angle) * 42, Math.sin(angle) * 42];
    return [
      chain(STONE, [x, y, 3, 4.6], [x, y, 13, 3.8]),
      ball([x, y, 18], 2.6, fire > 0 ? { colour: [255, 160, 60], glow: 0.4 + fire } : CLINKER),
    ];
  });
  return {
    solids: [slab, ...stones],
    lamps: fire > 0 ? [{ at: [0, 0, 16], colour: times(WARM, 0.8 * fire), reach: 24 }] : [],
  };
}

/** Stones that rise into a ring around the light of a portal. */
function portalStones(risen: number, beat: number): Scene {
  const stones = Array.from({ length: 9 }, (_, n) => {
    const angle = (n / 9) * 2 * Math.PI + 0.3;
    const size = 3 + 2.6 * noise(n * 3.1, 0.5, 61);
    // Stones hover only once risen, between 1 and 5 above their rest. With n / 3 every third stone
    // moves in step, and the movement closes after one beat.
    const hover = risen * (3 + 2 * Math.sin(2 * Math.PI * (beat + n / 3)));
    // At rest the middle sits at 0.7 of the size while the stone reaches 1.15 down, so it lies
    // partly sunk in the ground.
    const at: Point = [Math.cos(angle) * 27, Math.sin(angle) * 25, size * 0.7 + hover];
    return ball(at, [size, size * 0.9, size * 1.15], STONE);
  });
  return {
    solids: stones,
    lamps: risen > 0 ? [{ at: [0, 0, 30], colour: times([0.5, 0.85, 1.6], risen), reach: 26 }] : [],
  };
}

const CHEST: Box = { long: 17, deep: 10.5, high: 15, trim: IRON };
const STASH: Box = { long: 21, deep: 12, high: 19, trim: GOLD };

export const barrelAt: ObjectScene = (part) => still(barrel(part));
export const chestAt: ObjectScene = (part) => still(trunk(CHEST, part));
/**
 * Drawn shut only: at 0 the floor is plain wood and there is no lamp.
 */
export const stash = (): Picture => still(trunk(STASH, 0));
export const waypointAt = (fire: number, beat: number): Picture => still(waypoint(fire, beat));
export const portalStonesAt = (risen: number, beat: number): Picture => still(portalStones(risen, beat));
export const shrineAt = (lit: boolean): Picture => still(shrine(lit));

/**
 * The order matters: the flame is burnt into the picture of the lit brazier. The result may have
 * new edges, so the placing uses the left and top that `burn` gives back.
 */
export function torchAt(beat: number): Picture {
  const { solids, lamps = [] } = brazier();
  const flame = { x: 0, y: -24, width: 16, height: 38 };
  const burning = burn(photograph(solids, { lamps }), flame, beat);
  return plainColours(burning.painting, burning.left, burning.top + burning.painting.height - 1);
}

/**
 * Half width, half height and the place of the centre; negative is upwards, as rows count down the
 * picture.
 */
const PORTAL = { wide: 27, high: 46, middle: -46 };

/** The light in the ring: a slow whirl, pale in the middle. Black adds nothing. */
export function portalLightAt(open: number, beat: number): Picture {
  const { wide, high, middle } = PORTAL;
  // Four more than the oval needs, which leaves a margin of 2 on each side: 58 by 96.
  const light = painting(wide * 2 + 4, high * 2 + 4);
  paintColours(light, (column, row) => {
    const x = (column + 0.5 - light.width / 2) / wide;
    const y = (row + 0.5 - light.height / 2) / high;
    // Scaled so that the edge of the oval is at 1. Dividing by `open` shrinks the light, and the
    // bound of 0.05 prevents a division by zero when it is shut.
    const far = Math.hypot(x, y) / Math.max(0.05, open);
    if (far > 1) return undefined;
    // Three arms, so that a third of a turn closes the loop.
    const angle = (Math.atan2(y, x) / (2 * Math.PI) + beat / 3 + far * 0.55) * 9;
    // In one beat `angle` grows by 3 and `angle * 2` by 6, the same as the last arguments here.
    // These must be changed together, or the loop no longer closes.
    const whirl = noise(angle, far * 4, 71, 3) * 0.6 + noise(angle * 2, far * 9, 72, 6) * 0.4;
    const rim = Math.max(0, 1 - Math.abs(far - 0.9) * 9);
    // The middle is bright, the whirl dies out towards the edge, and the rim adds a bright line
    // near 0.9. At the very edge the sum is below zero, so the light ends softly.
    const strength = Math.max(0, (1 - far * far) * 0.55 + whirl * 0.75 * (1 - far ** 6) - 0.26 + rim * 0.5);
    if (strength < 0.06) return undefined;
    return tone("blue", strength);
  });
  return plainColours(light, -light.width / 2, middle + light.height / 2);
}
