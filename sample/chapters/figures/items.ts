/** Item pictures: in the inventory, and falling to the ground. */
import { clamped } from "../../art/easing.ts";
import { photograph } from "../../art/photograph.ts";
import { lay, type Picture, picture } from "../../art/picture.ts";
import { moved, type Point, placed, times, UP } from "../../art/solids.ts";
import { plainColours } from "../../figures/animation.ts";
import { ARMS } from "../../figures/items/arms.ts";
import { CLOTHING } from "../../figures/items/clothing.ts";
import { GOLD_PILES, GOODS } from "../../figures/items/goods.ts";
import { faced, type Item } from "../../figures/items/item.ts";
import type { SampleFile } from "../../files.ts";
import { sheet, writeDc6 } from "../../writers/dc6.ts";

const CELL = 28;

/** In the bag: as large as its cells allow. */
function inBag({ columns, rows, solids, upright }: Item): Picture {
  const [width, height] = [columns * CELL, rows * CELL];
  const model = upright ? solids : faced(solids);
  const first = photograph(model, { samples: 1 }).painting;
  const scale = Math.min(1.25, (width - 2) / (first.width - 2), (height - 2) / (first.height - 2));
  const { painting } = photograph(model, { scale, samples: 3, hollow: 4 });
  const result = picture(width, height);
  lay(
    result,
    plainColours(painting, 0, 0),
    Math.round((width - painting.width) / 2),
    Math.round((height - painting.height) / 2),
  );
  return result;
}

const FALL = 17;
/** The frame with the sound of its landing. */
const LANDS = 12;

/** On its way to the ground, and at rest in the last frame. */
function falling({ solids, small, upright }: Item): Picture[] {
  return Array.from({ length: FALL }, (_, frame) => {
    const flight = Math.min(1, frame / LANDS);
    const bounce = frame > LANDS ? Math.sin(((frame - LANDS) / (FALL - 1 - LANDS)) * Math.PI) * 3 : 0;
    const high = 26 * (1 - flight) + 70 * flight * (1 - flight) + bounce + 2;
    const spin = (1 - flight) * 3 * Math.PI + bounce * 0.06;
    const round = 0.9 + (1 - flight) * 1.5;
    // Lying: what was up leads over the ground, and the face looks up.
    const rest = upright ? 0 : Math.PI / 2;
    const [c, s] = [Math.cos(rest + spin), Math.sin(rest + spin)];
    const ahead: Point = [Math.cos(round), -Math.sin(round), 0];
    const side: Point = [Math.sin(round), Math.cos(round), 0];
    const mixed = (a: number, b: number): Point => [ahead[0] * a, ahead[1] * a, b];
    const axes = [times(side, small), times(mixed(-c, s), small), times(mixed(s, c), small)] as const;
    const { painting, left, top } = photograph(placed(solids, [0, 0, high], ...axes), { samples: 3, hollow: 3 });
    // The page places these one row higher than other sheets.
    return plainColours(painting, left, top + painting.height);
  });
}

/** Gold pours down coin by coin. */
function pouring({ solids, small }: Item): Picture[] {
  return Array.from({ length: FALL }, (_, frame) => {
    const coins = solids.flatMap((coin, n) => {
      const flight = clamped((frame / LANDS) * 1.6 - (n / solids.length) * 0.6);
      return moved(placed([coin], [0, 0, 0], [flight, 0, 0], [0, flight, 0], UP), [0, 0, 40 * (1 - flight ** 2)]);
    });
    const { painting, left, top } = photograph(moved(coins, [0, 0, 0], 0, small), { samples: 3, hollow: 3 });
    return plainColours(painting, left, top + painting.height);
  });
}

const path = (name: string) => `data\\global\\items\\${name}.dc6`;

export default (): SampleFile[] => [
  ...Object.entries({ ...ARMS, ...CLOTHING, ...GOODS }).flatMap(([code, make]): SampleFile[] => {
    const item = make();
    const bag: SampleFile = { archive: "q9data", path: path(`inv${code}`), bytes: sheet([inBag(item)]) };
    return code === "gld" ? [bag] : [bag, { archive: "q9data", path: path(`flp${code}`), bytes: sheet(falling(item)) }];
  }),
  { archive: "q9data", path: path("flpgld"), bytes: writeDc6(GOLD_PILES.map(pouring)) },
];
