/** The people of Kilnmoor and Saltmere, the guards for hire, and the husks of the Reach. */
import { noise } from "../art/noise.ts";
import { add, ball, block, chain, type Pattern, rod, type Solid, type Surface, times, unit } from "../art/solids.ts";
import { at, type Body } from "./body.ts";
import {
  arms,
  type Character,
  clothed,
  DARK_IRON,
  DARK_LEATHER,
  ember,
  GOLD,
  IRON,
  LEATHER,
  matt,
  PALE,
} from "./skin-and-cloth.ts";
import { belt, cloak, type Girth, knob, shell, skirt, strand } from "./wardrobe.ts";

/**
 * The slim figure, shared by several people below; changing it reshapes all of them, and their
 * belts and skirts have widths of their own that must still fit around it.
 */
const SLIM: Girth = [7, 7.2, 6.5, 6.8, 8.3, 7.8, 3.8];
const WOOD = matt(118, 82, 50);

/** A hat with a round crown; its brim is this wide. */
const hat = ({ head }: Body, brim: number, felt: Surface): Solid =>
  shell(
    head,
    [
      [8.4, brim * 0.96, brim],
      [9.2, brim * 0.96, brim],
      [9.5, 5.5, 5.9],
      [12.6, 4.8, 5.2],
      [14, 2.6, 3],
      [14.2, 0.1, 0.1],
    ],
    felt,
  );

/** Upright beside whoever stands, and lying beside the dead. */
function spear({ head, grip, right: { hand } }: Body, length: number): Solid[] {
  // The head's own upward axis tells standing from lying: above 0.6 it is within about 53 degrees
  // of upright. Then the spear is held almost straight up whatever the grip does; otherwise it
  // follows the grip.
  const along = head.z[2] > 0.6 ? ([0.04, 0.06, 0.995] as const) : grip;
  // The shaft starts 28 behind the hand, so its full length is `length`: 66 leaves 38 ahead of the
  // hand, and the iron point adds 9 more.
  const neck = add(hand, along, length - 28);
  return [rod(WOOD, 0.9, add(hand, along, -28), neck), chain(IRON, [...neck, 1.9], [...add(neck, along, 9), 0.2])];
}

/** Charred flesh that still glows where it has split. */
const cracks: Pattern = (_x, _y, _z, around, along) => {
  // Distance of the noise from its middle value. It is near zero only along thin winding lines,
  // and those become the cracks. The position on the skin is used instead of x, y and z, so that
  // the cracks stay in place when the body moves.
  const line = Math.abs(noise(around * 0.22 + 7, along * 0.2, 11) - 0.5);
  // The heart of a crack glows at 0.85 and its border still at about 0.49, then it stops at once,
  // which keeps the edge sharp.
  return line < 0.045 ? 0.85 - line * 8 : 0;
};
/**
 * Grain and cracks both follow the skin's own coordinates, so the pattern does not swim over the
 * limbs between frames.
 */
const CHAR: Surface = {
  colour: [74, 64, 60],
  grain: (_x, _y, _z, around, along) => 0.6 + 0.8 * noise(around * 0.6, along * 0.6, 3),
  embers: cracks,
};
const RUST: Surface = {
  colour: [112, 92, 80],
  gloss: 0.25,
  grain: (_x, _y, _z, around, along) => 0.65 + 0.6 * noise(around * 0.4, along * 0.4, 4),
};
/**
 * Eyes give off their own glow and so stay visible on a dark head; they light nothing around them,
 * as that takes a lamp.
 */
const EYES: Surface = { colour: [255, 190, 80], glow: 1.2 };

/**
 * Each entry gives the build of a body and a `dress` function that makes the solids for one pose
 * of it. Clothes and tools are placed in the frames of the body, such as head, chest, pelvis and
 * hands, so they follow each motion. Lamps are returned only where something gives light.
 */
export const PEOPLE = {
  /** Orsa, with herbs at her belt and a bowl in her hand. */
  ME: {
    build: { shoulders: 8.4, hips: 4 },
    // One cloth serves as both shirt and skirt, so the two join into a single dress. The bowl's
    // rings rise to the rim and come back down inside, which fills it almost to the top.
    dress(body) {
      const dress = matt(142, 116, 76);
      const hair = matt(170, 160, 148);
      // A frame with the chest's directions, moved to a spot just off the left hand. The bowl thus
      // travels with the hand but tilts with the chest.
      const bowl = { ...body.chest, at: at({ ...body.chest, at: body.left.hand }, -1, 4, 1.5) };
      return {
        solids: [
          ...clothed(body, { girth: [7.6, 7.6, 6.6, 6.8, 8.1, 7.2, 3.2], shirt: dress }),
          knob(body.head, [0, -0.9, 7.6], [5.5, 5.6, 6], hair),
          knob(body.head, [0, -5.5, 9.5], [3.2, 2.8, 3.2], hair),
          cloak(body, { length: 0.08, wide: 11, hem: 11.5, from: 0.4 }, matt(78, 96, 92)),
          skirt(body, { length: 0.97, waist: 7.4, hem: 12, folds: 8 }, dress),
          belt(body, 7.9, DARK_LEATHER),
          knob(body.pelvis, [-7.5, 3, -1], [2.8, 2.4, 3.4], LEATHER),
          knob(body.pelvis, [-5, 6.4, -0.5], [2, 1.8, 2.6], matt(112, 122, 60)),
          shell(
            bowl,
            [
              [-1.6, 1.6],
              [-0.4, 3.2],
              [1.4, 4],
              [0.9, 3.2],
              [0.4, 0.1],
            ],
            matt(150, 96, 60),
          ),
        ],
      };
    },
  },

  /** Brand, in his apron, the hammer in his hand. */
  SM: {
    build: { shoulders: 10.8, hips: 4.6 },
    // The apron is two pieces in one colour: a skirt below the belt and a shell over part of the
    // chest. Sleeves in the colour of the skin make the arms look bare.
    dress(body) {
      const skin = matt(176, 120, 88);
      const apron = matt(98, 66, 44);
      const { hand } = body.right;
      // The grip is bent towards the chest's upward direction, so the hammer is carried raised.
      // The sum of two directions is not of length 1, and without `unit` the distances along the
      // haft would change with the pose.
      const along = unit(add(body.grip, body.chest.z, 1.4));
      // The haft runs from 4 behind the hand to here, 13 ahead, and the iron block is centred on
      // its end.
      const head = add(hand, along, 13);
      return {
        solids: [
          ...clothed(body, {
            skin,
            girth: [8.6, 8.8, 8.4, 8.6, 10.6, 9.6, 4.6],
            shirt: matt(120, 112, 100),
            sleeves: skin,
            bracers: DARK_LEATHER,
            trousers: matt(70, 62, 58),
          }),
          knob(body.head, [0, 3.4, 2], [4.4, 3.2, 4.6], matt(84, 58, 44)),
          skirt(body, { length: 0.66, waist: 8.9, hem: 10.8, folds: 3 }, apron),
          shell(
            body.chest,
            [
              [-8, 8.8, 7.9],
              [0, 8.4, 7.7],
              [8, 6.6, 8.9],
            ],
            apron,
            { from: 0.1, to: 0.4 },
          ),
          belt(body, 9, DARK_LEATHER),
          rod(WOOD, 1, add(hand, along, -4), head),
          ...block(head, times(body.chest.x, 2.2), times(along, 2.4), times(body.chest.y, 4.2), DARK_IRON),
        ],
      };
    },
  },

  /** Captain Veyra, in half a suit of plate, with her spear. */
  CP: {
    build: { shoulders: 9, hips: 4 },
    // The single shoulder plate takes the chest's directions but sits at the left shoulder, so it
    // moves with that shoulder and turns with the body.
    dress(body) {
      return {
        solids: [
          ...clothed(body, {
            girth: [7.2, 7.3, 6, 6.5, 8.2, 7.8, 3.8],
            shirt: IRON,
            sleeves: LEATHER,
            bracers: IRON,
            trousers: matt(88, 74, 62),
            boots: DARK_IRON,
          }),
          knob(body.head, [0, -0.9, 7.8], [5.3, 5.5, 5.8], matt(150, 92, 44)),
          knob({ ...body.chest, at: body.left.shoulder }, [1.4, 0, 1.4], [4.9, 5, 4], IRON),
          cloak(body, { length: 0.7, wide: 10.6, hem: 12, from: 0.5 }, matt(102, 42, 40)),
          skirt(body, { length: 0.42, waist: 7, hem: 9.4, folds: 6 }, LEATHER),
          belt(body, 7.4, DARK_LEATHER),
          ...spear(body, 66),
        ],
      };
    },
  },

  /** Warden Ildrin, in his long coat, with the keys and a lantern. */
  WA: {
    build: { shoulders: 9, hips: 3.8 },
    dress(body) {
      const coat = matt(86, 78, 70);
      // Straight down in space, not along the arm, so the lantern hangs below the hand however the
      // arm is turned.
      const hang = add(body.left.hand, [0, 0, -6]);
      // Gives the iron caps the pelvis's directions at the hanging point, so that they close the
      // light above and below.
      const lantern = { ...body.pelvis, at: hang };
      // The light comes as both solids and lamps. Both have to be handed on: without the solids
      // there is no visible flame, without the lamps it would not light the coat.
      const light = ember(hang, 2.1, 1.2);
      return {
        solids: [
          ...clothed(body, { girth: [7.2, 7, 6.6, 7, 8.4, 7.7, 5], shirt: coat, gloves: DARK_LEATHER }),
          knob(body.head, [0, 3.6, 1.8], [3.4, 2.4, 3.4], matt(168, 162, 152)),
          hat(body, 9.9, matt(56, 50, 48)),
          skirt(body, { length: 0.9, waist: 7.2, hem: 11.5, folds: 6, open: 0.05 }, coat),
          cloak(body, { length: 0.01, wide: 10.8, hem: 11, from: 0.36 }, coat),
          belt(body, 7.6, LEATHER),
          ...[-1, 0, 1].map((n) => strand(body.pelvis, IRON, [-6 + n, 5.4, 3, 0.5], [-6.4 + n * 1.8, 6, -3, 0.8])),
          ...light.solids,
          strand(lantern, DARK_IRON, [0, 0, -2.9, 2.2], [0, 0, -2.8, 2.2]),
          strand(lantern, DARK_IRON, [0, 0, 3, 2.3], [0, 0, 5, 0.5]),
        ],
        lamps: light.lamps,
      };
    },
  },

  /** Tessen, in her violet coat, a feather on the hat and a full purse. */
  GA: {
    build: { shoulders: 8.4, hips: 4 },
    // Coat and skirt share a colour, and the skirt is left a little open to show the trousers.
    // Hair goes lower than the hat's brim, and the feather starts at the crown and bends backwards
    // in the head's frame, so it turns with the hat.
    dress(body) {
      const coat = matt(98, 60, 112);
      return {
        solids: [
          ...clothed(body, { girth: SLIM, shirt: coat, trousers: matt(52, 44, 50) }),
          skirt(body, { length: 0.62, waist: 7.2, hem: 11, folds: 6, open: 0.07 }, coat),
          belt(body, 7.6, GOLD),
          knob(body.pelvis, [7.4, 3.4, 0], [2.8, 2.4, 3.2], GOLD),
          knob(body.head, [0, -1.6, 4.6], [5.4, 4.8, 6.6], matt(58, 36, 30)),
          hat(body, 9.4, matt(74, 38, 92)),
          strand(body.head, matt(226, 196, 120), [4.6, 1, 11, 0.9], [7.4, -3, 16, 1.5], [7, -8.5, 18, 0.4]),
        ],
      };
    },
  },

  /** Ivar, bald and bearded, with the book that he always carries. */
  SC: {
    build: { shoulders: 8.6, hips: 3.8 },
    // The beard is in two parts: a knob that turns with the head, and a strand fixed to the chest.
    // The lower end therefore stays on the robe when he looks aside.
    dress(body) {
      const robe = matt(74, 86, 106);
      const beard = matt(206, 202, 194);
      // Directions of the chest, used as the edges of the book, so it stays square to the body in
      // every pose.
      const { x, y, z } = body.chest;
      // Middle of the book, set off from the left hand so that the hand lies at its side and not
      // inside it.
      const book = at({ ...body.chest, at: body.left.hand }, -1.5, 2.6, 1);
      return {
        solids: [
          ...clothed(body, { skin: PALE, girth: SLIM, shirt: robe }),
          skirt(body, { length: 0.97, waist: 7.4, hem: 11.5, folds: 8 }, robe),
          belt(body, 7.8, matt(196, 178, 130)),
          knob(body.head, [0, 3.9, 1.4], [4, 2.8, 4.4], beard),
          strand(body.chest, beard, [0, 6.6, 15, 3.2], [0, 7.6, 8, 2.2], [0, 8, 3, 0.5]),
          ...block(book, times(x, 2.4), times(y, 1), times(z, 4.2), matt(150, 60, 40)),
        ],
      };
    },
  },

  /** Hodd, stout under his straw hat, in a green waistcoat. */
  CA: {
    build: { shoulders: 9.8, hips: 4.6 },
    // The waistcoat is only the shirt colour set against pale sleeves; no extra solid is needed.
    // The wide girth asks for a belt of 9.9, wider than that of anyone else here.
    dress(body) {
      return {
        solids: [
          ...clothed(body, {
            girth: [9.2, 9.8, 9, 9.2, 9, 8, 3.9],
            shirt: matt(84, 112, 56),
            sleeves: matt(198, 184, 156),
            trousers: matt(104, 78, 54),
          }),
          belt(body, 9.9, DARK_LEATHER),
          knob(body.head, [0, 3.2, 2], [4.3, 3, 4], matt(140, 74, 36)),
          hat(body, 10.4, matt(214, 178, 96)),
        ],
      };
    },
  },

  /** Marl, in a blue jersey and a red cap, leaning on his oar. */
  FE: {
    build: { shoulders: 9.6, hips: 4 },
    dress(body) {
      // The hand's place in space, taken apart because the oar needs the height by itself.
      const [x, y, z] = body.right.hand;
      // Used for both shaft and blade, so they look like one piece of wood.
      const oar = matt(158, 118, 74);
      // The oar ignores the grip and stands upright through the hand: from 2 above the ground to
      // 34 above the hand, so it grows and shrinks with the hand's height. The flat blade is
      // centred on the upper end.
      return {
        solids: [
          ...clothed(body, {
            skin: matt(172, 118, 84),
            girth: SLIM,
            shirt: matt(60, 78, 108),
            trousers: matt(190, 178, 156),
          }),
          belt(body, 7.6, LEATHER),
          knob(body.head, [0, -0.6, 9.2], [5.2, 5.5, 4.6], matt(176, 46, 36)),
          knob(body.head, [0, 3.6, 1.4], [3.9, 2.6, 3.4], matt(64, 48, 40)),
          rod(oar, 0.9, [x, y, 2], [x, y, z + 34]),
          ball([x, y, z + 34], [3, 1, 9], oar),
        ],
      };
    },
  },

  /** A guard for hire: an iron hat, a padded green coat and a short spear. */
  GU: {
    build: { shoulders: 9.6, hips: 4 },
    // The cloak is nearly without length and serves as a leather collar over the shoulders. A
    // spear of 58 reaches 30 beyond the hand before its point begins.
    dress(body) {
      const coat = matt(66, 104, 84);
      return {
        solids: [
          ...clothed(body, { girth: SLIM, shirt: coat, bracers: IRON, trousers: matt(86, 74, 62) }),
          skirt(body, { length: 0.4, waist: 7.4, hem: 9.8, folds: 6 }, coat),
          cloak(body, { length: 0.02, wide: 10, hem: 10, from: 0.44 }, LEATHER),
          belt(body, 7.8, DARK_LEATHER),
          hat(body, 8.6, IRON),
          ...spear(body, 58),
        ],
      };
    },
  },

  /** A burnt body, held up by its armour. */
  HU: {
    build: { shoulders: 10.4, hips: 4 },
    // Skin, shirt and trousers are all the same char, so the body reads as one burnt mass, and
    // only the rusted pieces stand out. The lamp in front of the chest adds a glow that reaches 8
    // around it.
    dress(body) {
      // Two spikes for one shoulder; `side` is -1 or 1 and mirrors them across the chest.
      const spikes = (side: number): Solid[] =>
        [0, 1].map((n) => {
          // The first starts 9 out and 10 up, the second 12 out and 8 up, so they step down along
          // the shoulder plate.
          const [x, y, z] = [side * (9 + n * 3), -1 + n, 10 - n * 2];
          // Each leans 2.5 further outwards and thins from 1.5 to 0.3. The outer one rises by 5
          // instead of 6.
          return strand(body.chest, RUST, [x, y, z, 1.5], [x + side * 2.5, y, z + 6 - n, 0.3]);
        });
      // Three claws are fixed at each hand in the chest's directions, so they point ahead and down
      // with the body and do not follow the turn of the wrist.
      return {
        solids: [
          ...clothed(body, {
            skin: CHAR,
            girth: [5.8, 5, 4.2, 5.4, 8.4, 7.4, 3.6],
            shirt: CHAR,
            trousers: CHAR,
            boots: RUST,
          }),
          ...[-1, 1].map((side) => ball(at(body.head, side * 1.9, 5.2, 5.8), 0.9, EYES)),
          shell(
            body.chest,
            [
              [1, 7, 6],
              [6, 9.4, 7.4],
              [11, 8.6, 6],
            ],
            RUST,
            { from: 0.42, to: 1.08 },
          ),
          ...[-1, 1].flatMap((side) => [knob(body.chest, [side * 10.5, 0, 8], [5.2, 5.4, 4], RUST), ...spikes(side)]),
          skirt(body, { length: 0.46, waist: 5.6, hem: 8, folds: 7, open: 0.1 }, matt(58, 44, 40)),
          belt(body, 6, RUST),
          ...arms(body).flatMap(({ hand }) =>
            [-1.5, 0, 1.5].map((x) => strand({ ...body.chest, at: hand }, CHAR, [x, 1.5, 0, 0.9], [x, 4.9, -2.6, 0.3])),
          ),
        ],
        lamps: [{ at: at(body.chest, 0, 5, 5), colour: [0.9, 0.34, 0.1], reach: 8 }],
      };
    },
  },
} satisfies Record<string, Character>;
/**
 * Follows from the table's own names, so a new entry there extends it without a change here.
 */
export type PersonCode = keyof typeof PEOPLE;
