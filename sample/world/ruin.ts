/** Old masonry, which the field's ruin and the crypt share: gates that lead down or up. */
import type { Scene } from "../art/photograph.ts";
import { add, block, chain, net, type Point, type Solid, type Surface, times } from "../art/solids.ts";
import { ROCK } from "./materials.ts";
import { EAST, onTile, SOUTH } from "./scenery.ts";

/** An arch across the tile, open to the lower left, with steps that lose themselves in it. */
export function gate(stone: Surface, depth: Surface, light: Point): Scene {
  const at = (across: number, ahead: number, z: number): Point => onTile(across, ahead, z);
  const pillar = (x: number): Solid[] => [
    ...block(at(x, 0.42, 36), times(EAST, 11), times(SOUTH, 13), [0, 0, 36], stone),
    ...block(at(x, 0.42, 3), times(EAST, 14), times(SOUTH, 16), [0, 0, 5], ROCK),
    ...block(at(x, 0.42, 74), times(EAST, 14), times(SOUTH, 16), [0, 0, 4], ROCK),
  ];
  const arch = Array.from({ length: 7 }, (_, i): Solid[] => {
    const angle = ((i + 0.5) / 7) * Math.PI;
    const out: Point = add(times(EAST, -Math.cos(angle)), [0, 0, 1], Math.sin(angle));
    const along: Point = add(times(EAST, Math.sin(angle)), [0, 0, 1], Math.cos(angle));
    return block(
      add(at(0.5, 0.42, 76), out, 38),
      times(out, i === 3 ? 11 : 8),
      times(SOUTH, 12),
      times(along, 8.6),
      stone,
    );
  });
  const mouth = net(
    [
      [at(0.14, 0.42, 0), at(0.86, 0.42, 0)],
      [at(0.14, 0.42, 78), at(0.86, 0.42, 78)],
      [at(0.3, 0.42, 106), at(0.7, 0.42, 106)],
    ],
    depth,
  );
  const steps = [0, 1, 2].flatMap((n) =>
    block(at(0.5, 0.52 + n * 0.14, 7 - n * 2.4), times(EAST, 32 + n * 4), times(SOUTH, 8), [0, 0, 2.2], ROCK),
  );
  const chains = [-1, 1].map((side) =>
    chain(ROCK, [...add(at(0.5 + side * 0.36, 0.56, 66), EAST, 0), 1.6], [...at(0.5 + side * 0.36, 0.58, 40), 1.3]),
  );
  return {
    solids: [...pillar(0.1), ...pillar(0.9), ...arch.flat(), mouth, ...steps, ...chains],
    lamps: [{ at: at(0.5, 0.62, 30), colour: light, reach: 26 }],
  };
}
