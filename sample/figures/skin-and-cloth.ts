/** What all characters are made from: skin, cloth and iron, faces, and small lights. */
import { noise } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import { ball, chain, type Pattern, type Solid, type Surface } from "../art/solids.ts";
import { at, type Body, type Build } from "./body.ts";
import { boot, fist, forearm, type Girth, knob, legging, sleeve, trunk } from "./wardrobe.ts";

export interface Character {
  readonly build: Build;
  readonly dress: (body: Body) => Scene;
}

export const matt = (red: number, green: number, blue: number): Surface => ({ colour: [red, green, blue] });
export const shiny = (red: number, green: number, blue: number, gloss: number): Surface => ({
  colour: [red, green, blue],
  gloss,
});

export const SKIN = matt(204, 152, 118);
export const PALE = matt(206, 178, 156);
export const LEATHER = matt(112, 76, 48);
export const DARK_LEATHER = matt(66, 50, 42);
export const IRON = shiny(126, 134, 146, 0.55);
export const DARK_IRON = shiny(84, 90, 102, 0.5);
export const GOLD = shiny(206, 156, 62, 0.6);
export const COAL: Surface = { colour: [255, 150, 50], glow: 1.2 };

/** A coal or a lantern, with the light that it throws on its bearer. */
export function ember(place: readonly [number, number, number], size: number, strength = 1): Required<Scene> {
  return {
    solids: [ball(place, size, COAL)],
    lamps: [{ at: place, colour: [1.5 * strength, 0.72 * strength, 0.24 * strength], reach: 9 }],
  };
}

/** Fur: tufts that hang down. */
export const shaggy: Pattern = (_x, _y, _z, around, along) => 0.45 + 1.1 * noise(around * 0.8, along * 0.28, 5);

const face = (body: Body, skin: Surface): Solid[] => [
  knob(body.head, [0, 0.6, 6.2], [4.6, 5, 6.2], skin),
  knob(body.head, [0, 5, 5.2], [1, 1.3, 1.6], skin),
  chain(skin, [...at(body.chest, 0, 0.5, 12), 3], [...at(body.head, 0, 0, 2.5), 2.8]),
];

export const arms = ({ right, left }: Body) => [right, left];

export interface Clothes {
  readonly skin?: Surface;
  readonly girth: Girth;
  readonly shirt: Surface;
  readonly sleeves?: Surface;
  /** On the forearms, over the sleeves. */
  readonly bracers?: Surface;
  readonly gloves?: Surface;
  readonly trousers?: Surface;
  readonly boots?: Surface;
}

/** A person from head to foot. The limbs are as strong as the trunk. */
export function clothed(body: Body, clothes: Clothes): Solid[] {
  const { skin = SKIN, girth, shirt, sleeves = shirt, bracers, gloves = skin } = clothes;
  const { trousers = DARK_LEATHER, boots = DARK_LEATHER } = clothes;
  const arm = girth[5] * 0.42;
  const leg = girth[0] * 0.5;
  return [
    ...face(body, skin),
    trunk(body, girth, shirt),
    ...arms(body).flatMap((bones) => [
      sleeve(bones, [arm, arm * 0.83, arm * 0.72], sleeves),
      ...(bracers ? [forearm(bones, arm * 0.93, arm * 0.82, bracers)] : []),
      fist(bones, gloves, arm * 0.66),
    ]),
    ...[body.rightLeg, body.leftLeg].flatMap((bones) => [
      legging(bones, [leg, leg * 0.82, leg * 0.64], trousers),
      ...boot(bones, 0.75, leg * 0.78, boots),
    ]),
  ];
}
