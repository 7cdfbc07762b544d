/** The coins beside a purse: a press on them asks how much. */
import { indexed } from "../art/painting.ts";
import { photograph } from "../art/photograph.ts";
import type { Picture } from "../art/picture.ts";
import { GOLD_PILES } from "../figures/items/goods.ts";

const WIDTH = 21;

export function coins(): Picture[] {
  const { solids } = GOLD_PILES[1]!;
  const first = photograph(solids, { samples: 1 }).painting;
  const heap = photograph(solids, { scale: WIDTH / first.width, samples: 4 }).painting;
  const held = { ...heap, data: heap.data.map((value, at) => (at % 4 === 3 ? value : value * 0.6)) };
  return [indexed(heap), indexed(held)];
}
