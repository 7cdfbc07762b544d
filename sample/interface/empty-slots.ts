/** Empty equipment slots: each shows the outline of the item that belongs there. */
import { indexed, toCanvas } from "../art/painting.ts";
import { photograph } from "../art/photograph.ts";
import type { Picture } from "../art/picture.ts";
import { ARMS } from "../figures/items/arms.ts";
import { CLOTHING } from "../figures/items/clothing.ts";
import { GOODS } from "../figures/items/goods.ts";
import { faced, type Item } from "../figures/items/item.ts";
import { box } from "./shapes.ts";
import { cast, FINE, inset, lit, slab, stamp, straps } from "./slab.ts";

function silhouette({ solids }: Item, left: number, bottom: number, width: number, height: number): Picture {
  const model = faced(solids);
  const first = photograph(model, { samples: 1 }).painting;
  const scale = Math.min((width - 8) / first.width, (height - 8) / first.height, 1.3);
  const shape = toCanvas(photograph(model, { scale: scale * FINE, samples: 1 }).painting);
  const top = bottom - height + 1;
  const stone = slab([left, top, width, height]);
  stone.cover.fill(0);
  stone.tone.fill(0.3);
  stone.rough.fill(0.06);
  const place = [left + (width - shape.width / FINE) / 2, top + (height - shape.height / FINE) / 2] as const;
  stamp(stone, shape, ...place, { high: 1.1, tone: 2.7 });
  // Only what stands out of the floor belongs to the picture.
  stone.high.forEach((high, i) => {
    if (high > 0) stone.cover[i] = 1;
  });
  return indexed(lit(stone));
}

/** Each sheet with its frames, placed as the game lays them. */
export const emptySlots = (): Readonly<Record<string, Picture[]>> => ({
  inv_helm_glove: [silhouette(CLOTHING.glv!(), 420, 292, 56, 51), silhouette(CLOTHING.cap!(), 535, 118, 54, 51)],
  inv_ring_amulet: [silhouette(GOODS.aml!(), 609, 118, 23, 24), silhouette(GOODS.rng!(), 495, 263, 23, 24)],
  inv_armor: [silhouette(CLOTHING.jrk!(), 535, 217, 52, 80)],
  inv_weapons: [silhouette(ARMS.wsd!(), 420, 217, 55, 110)],
  inv_belt: [silhouette(CLOTHING.lbl!(), 536, 263, 52, 25)],
  inv_boots: [silhouette(CLOTHING.bts!(), 651, 290, 55, 49)],
});

/** The frame around the arms while the second set of weapons is in hand; its number stands above them. */
export function secondSet(): Picture[] {
  return [646, 415].map((left) => {
    const [top, width, height] = [86, 66, 138];
    const stone = slab([left, top, width, height]);
    stone.cover.fill(0);
    const shapes = [box(left, top, width, 24, 8), box(left, 100, width, 124, 9)];
    straps(stone, shapes, { high: 4, line: 0 });
    stone.high.forEach((high, i) => {
      if (high > 0) stone.cover[i] = 1;
    });
    const opening = slab([left, top, width, height]);
    opening.high.fill(1);
    inset(opening, [box(left + 5, 107, 55, 112)]);
    opening.high.forEach((high, i) => {
      if (high < 1) stone.cover[i] = 0;
    });
    cast(stone, "two", [left + width / 2 - 7, 89, 14], { high: -1.2, tone: 0.4, heat: 0.8 });
    return indexed(lit(stone));
  });
}
