/** The small buttons of the interface: faces of stone that can be pressed, each with its sign. */
import { smooth } from "../art/easing.ts";
import { indexed } from "../art/painting.ts";
import type { Picture } from "../art/picture.ts";
import { box, type Shape } from "./shapes.ts";
import type { SignName } from "./signs.ts";
import { carve, cast, inset, lit, type Slab, slab } from "./slab.ts";

interface Face {
  readonly shape: Shape;
  readonly held?: boolean;
  readonly tone?: number;
}

/** A face with rounded edges in a dark joint; held, it lies deeper, darker and a pixel lower. */
export function face(stone: Slab, { shape, held = false, tone = 1.5 }: Face): void {
  stone.cover.fill(0);
  carve(stone, [shape], (d, i) => {
    stone.cover[i] = 1;
    const up = d - 1;
    stone.high[i] = held ? 1.2 * smooth(0, 2, up) - 1.2 : 3.2 * smooth(0, 2.4, up);
    stone.rough[i] = 0.22;
    stone.tone[i] = up < 0 ? 0.2 : held ? tone * 0.62 : tone;
  });
}

/** Buttons of one size, idle and held, for each of these signs. */
export function signKeys(size: number, signs: readonly (SignName | undefined)[], cut = 4): Picture[] {
  return signs.flatMap((name) =>
    [false, true].map((held) => {
      const stone = slab([300, 531, size, size]);
      face(stone, { shape: box(300, 531, size, size, cut), held, tone: 0.95 });
      const inner = size - 6;
      if (name) cast(stone, name, [303, 534 + (held ? 1 : 0), inner], { high: 1.2, tone: held ? 2.2 : 2.5 });
      return indexed(lit(stone));
    }),
  );
}

/** Points to spend: the coal glows; held it is pressed in; without points it is dark. */
export function levelKeys(): Picture[] {
  return [0, 1, 2].map((frame) => {
    const stone = slab([206, 563, 30, 30]);
    const held = frame === 1;
    face(stone, { shape: box(206, 563, 30, 30, 9), held, tone: frame === 2 ? 0.7 : 1.3 });
    const heat = [0.82, 0.62, 0][frame]!;
    cast(stone, "plus", [212, 569 + (held ? 1 : 0), 18], { high: -1.8, tone: 0.4, heat });
    return indexed(lit(stone));
  });
}

/** A boot that walks, and one that runs: its sign glows. */
export function runKeys(): Picture[] {
  return [false, true].flatMap((runs) =>
    [false, true].map((held) => {
      const stone = slab([255, 571, 16, 20]);
      face(stone, { shape: box(255, 571, 16, 20, 3), held });
      const place = [257, 575 + (held ? 1 : 0), 12] as const;
      cast(stone, "boot", place, { high: -1.4, tone: 0.25, heat: runs ? 0.78 : 0 });
      return indexed(lit(stone));
    }),
  );
}

/** Shows or hides the row of icons above it: the arrow points where the row will go. */
export function arrowKeys(): Picture[] {
  return (["up", "down"] as const).flatMap((way) =>
    [false, true].map((held) => {
      const stone = slab([392, 561, 14, 24]);
      face(stone, { shape: box(392, 561, 14, 24, 3), held });
      cast(stone, way, [394, 568 + (held ? 1 : 0), 10], { high: -1.4, tone: 0.25, heat: 0.5 });
      return indexed(lit(stone));
    }),
  );
}

/** The seat of such a button where it does not lie in the bar. */
export function levelSeat(): Picture[] {
  const stone = slab([203, 559, 36, 36]);
  face(stone, { shape: box(203, 559, 36, 36, 11), tone: 1.2 });
  inset(stone, [box(206, 562, 30, 30, 9)], { floor: -1 });
  return [indexed(lit(stone))];
}
