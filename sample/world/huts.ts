/** Huts of timber and daub, open towards the viewer. */
import { noise } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import {
  add,
  block,
  chain,
  net,
  type Point,
  rod,
  type Solid,
  type Surface,
  times,
  turned,
  UP,
  upright,
} from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { BED, stores, TABLE, WELL } from "./furnishings.ts";
import { houseSizes } from "./houses.ts";
import { TIMBER } from "./materials.ts";
import { pebble } from "./nature.ts";
import { readPlan, STANDS, WALL, type WorldMap } from "./plan.ts";
import { onTile, postTile, roofTiles, SPAN, standingTiles, type Wall, wallTiles } from "./scenery.ts";

const JARS: readonly Surface[] = [{ colour: [132, 82, 52] }, { colour: [92, 104, 88] }, { colour: [150, 126, 88] }];

const EAVES = 104;

/** Daub between timbers; the second piece has a shelf. */
const hutWall =
  (daub: Surface): Wall =>
  (from, along, across, n) => {
    const middle = (part: number, depth: number, z: number) =>
      add(add(add(from, along, SPAN * part), across, depth), UP, z);
    const post = (part: number) =>
      block(middle(part, 9, EAVES / 2), times(along, 4.5), times(across, 5), [0, 0, EAVES / 2], TIMBER);
    const beam = (z: number) =>
      block(middle(0.5, 10, z), times(along, SPAN / 2), times(across, 4.6), [0, 0, 3.4], TIMBER);
    const brace =
      n === 0
        ? [rod(TIMBER, 2.6, middle(0.06, 14, 8), middle(0.44, 14, 50))]
        : [
            ...block(middle(0.5, 20, 66), times(along, 34), times(across, 7), [0, 0, 1.6], TIMBER),
            ...[-24, -12, 3, 17, 26].map((at, i) => {
              const place = add(middle(0.5, 20, 68), along, at);
              return turned(
                [
                  upright(place[2], 3.6, 3.6, place[0], place[1]),
                  upright(place[2] + 7 + (i % 3) * 2, 4, 4, place[0], place[1]),
                  upright(place[2] + 9 + (i % 3) * 2, 2, 2, place[0], place[1]),
                ],
                JARS[i % JARS.length]!,
              );
            }),
          ];
    return [
      ...block(middle(0.5, 8, EAVES / 2), times(along, SPAN / 2), times(across, 3), [0, 0, EAVES / 2], daub),
      ...post(0),
      ...post(1),
      ...[4, 54, EAVES - 3].flatMap(beam),
      ...brace,
    ];
  };

const hutPost: Scene = {
  solids: [chain(TIMBER, [...onTile(-0.04, -0.04), 5], [...onTile(-0.04, -0.04, EAVES), 4.4]), pebble(0, -5, 7)],
};
/** A roof over `across` × `down` tiles, its ridge along the longer side. */
function roof(across: number, down: number, surface: Surface): Scene {
  const over = 0.26;
  const ridge = EAVES + 16 + 19 * Math.min(across, down);
  const long = across >= down;
  const [length, width] = long ? [across, down] : [down, across];
  const place = (along: number, side: number, z: number): Point =>
    long ? onTile(along, side, z) : onTile(side, along, z);
  const slope = (side: -1 | 1): Solid => {
    const rows = Array.from({ length: 9 }, (_, i) => {
      const part = i / 8;
      const sag = Math.sin(part * Math.PI) * -5;
      return Array.from({ length: 8 * length + 1 }, (_, j) => {
        const along = -over + ((length + 2 * over) * j) / (8 * length);
        const ragged = part === 1 ? 3 * noise(j * 1.7, side + 5, 231) : 0;
        const out = width / 2 + side * part * (width / 2 + over);
        return place(
          along,
          out,
          ridge + (EAVES - 12 - ridge) * part + sag - ragged + 2 * noise(along * 2, part * 3, 232),
        );
      });
    });
    return net(rows, surface);
  };
  const gable = (end: 0 | 1): Solid[] => {
    const at = end * length + (end ? 0.06 : -0.06);
    const [a, b, top] = [place(at, 0, EAVES - 9), place(at, width, EAVES - 9), place(at, width / 2, ridge - 14)];
    return [
      net(
        [
          [a, b],
          [top, top],
        ],
        TIMBER,
      ),
      rod(TIMBER, 3.2, a, top),
      rod(TIMBER, 3.2, b, top),
    ];
  };
  const crest = chain(
    { ...surface, colour: times(surface.colour, 0.84) },
    ...Array.from(
      { length: 7 },
      (_, i) =>
        [
          ...place(-over + ((length + 2 * over) * i) / 6, width / 2, ridge + 1.5 - Math.sin((i / 6) * Math.PI) * 3),
          4.6,
        ] as const,
    ),
  );
  return { solids: [slope(-1), slope(1), ...gable(0), ...gable(1), crest] };
}

/** A map's huts, and what is found in and beside them everywhere. */
export const hutTiles = (map: WorldMap, surfaces: { readonly daub: Surface; readonly roof: Surface }): Tile[] => [
  ...wallTiles(WALL.house, hutWall(surfaces.daub)),
  postTile(WALL.house, hutPost),
  ...houseSizes(readPlan(map)).flatMap(({ across, down }, main) =>
    roofTiles(main, across, down, EAVES, roof(across, down, surfaces.roof)),
  ),
  ...standingTiles(STANDS.stores, [stores(0), stores(1)]),
  ...standingTiles(STANDS.well, [WELL]),
  ...standingTiles(STANDS.bed, [BED], (x) => x < 4),
  ...standingTiles(STANDS.table, [TABLE], (_, y) => y < 4),
];
