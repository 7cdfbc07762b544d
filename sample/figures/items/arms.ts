/** Axes, blades, bows, wands and spears. */
import { ball, block, chain, moved, net, type Point, plate, type Solid, turned, upright } from "../../art/solids.ts";
import { coal, DARK_LEATHER, GOLD, IRON, type Item, item, STEEL, shaft, WOOD, wrap } from "./item.ts";

/** A blade with a ridge: both halves lean away from it. */
function blade(
  outline: readonly (readonly [x: number, z: number])[],
  ridge: readonly [from: number, to: number],
  thick: number,
): Solid[] {
  // Each half is one net between the outline, mirrored by side, and a ridge line at x 0 where the
  // halves meet. The outline needs at least two points, because t divides by its length less one.
  return [-1, 1].flatMap((side) => {
    const edge = outline.map(([x, z]): Point => [x * side, 0, z]);
    // The ridge thins from thick at the first point to a fifth of it at the last: with thick 2 and
    // four points, y runs 2, 1.47, 0.93, 0.4. Clamping can end the ridge short of the outline, but
    // wsd and spt pass their full range, so z stays as it is.
    const middle = outline.map(([, z], i): Point => {
      const t = i / (outline.length - 1);
      return [0, thick * (1 - t * 0.8), Math.max(ridge[0], Math.min(ridge[1], z))];
    });
    return [net([edge, middle], STEEL)];
  });
}

const axeHead = (high: number, size: number): Solid[] => {
  // The size scales the shape but not high, which stays the height on the shaft that the head is
  // built around. The -1.2 is half the 2.4 depth of the cheek plate.
  const place = (x: number, z: number): Point => [x * size, -1.2 * size, high + z * size];
  const cheek = [
    place(0, -4),
    place(6, -6.5),
    place(11, -10.5),
    place(13, 0),
    place(11, 8.5),
    place(6, 4.5),
    place(0, 4),
  ];
  // The last point, at x 12.2, bends the steel into a crescent and still lies within the cheek's
  // 13, so no gap opens between the two.
  const edge = [place(10.4, -10.2), place(11.4, -11), place(14, 0), place(11.4, 9), place(10.4, 8.2), place(12.2, 0)];
  return [
    ...plate(cheek, [0, 2.4 * size, 0], IRON),
    ...plate(edge, [0, 2 * size, 0], STEEL),
    ...block([0, 0, high], [2.6 * size, 0, 0], [0, 2.2 * size, 0], [0, 0, 4.4 * size], IRON),
  ];
};

export const ARMS: Readonly<Record<string, () => Item>> = {
  // The edge of the head reaches x 14, the full half width of a 28-pixel column, and the shift by
  // -1 brings it back to 13.
  hax: () =>
    item(
      1,
      3,
      [
        shaft(-38, 36, 1.9, WOOD),
        ...wrap(-37, -18, 2.2),
        ...axeHead(26, 1).map((part) => moved([part], [-1, 0, 0])[0]!),
      ],
      0.42,
    ),
  wsd: () =>
    item(
      1,
      3,
      [
        ...blade(
          [
            [4.6, -16],
            [4.4, 24],
            [3.2, 34],
            [0.1, 41],
          ],
          [-16, 41],
          2,
        ),
        ...wrap(-33, -20, 1.9),
        ...block([0, 0, -18], [9.5, 0, 0], [0, 2, 0], [0, 0, 1.6], GOLD),
        ...[-9.5, 9.5].map((x) => ball([x, 0, -18], 2.2, GOLD)),
        ball([0, 0, -36.5], 3.3, GOLD),
      ],
      0.42,
    ),
  // At size 1.55 each edge reaches 21.7 from the shaft, which takes two columns. Half a turn puts
  // the second head on the other side at the same height.
  gax: () =>
    item(
      2,
      4,
      [
        shaft(-53, 52, 2.4, WOOD),
        ...wrap(-50, -24, 2.8),
        ...axeHead(34, 1.55),
        ...moved(axeHead(34, 1.55), [0, 0, 0], Math.PI),
        ball([0, 0, 54], 2.8, IRON),
      ],
      0.34,
    ),
  bow: () =>
    item(
      2,
      3,
      [
        chain(
          WOOD,
          [14, 0, -39, 1],
          [2, 0, -31, 2],
          [-8, 0, -14, 2.7],
          [-9, 0, 0, 3],
          [-8, 0, 14, 2.7],
          [2, 0, 31, 2],
          [14, 0, 39, 1],
        ),
        chain(DARK_LEATHER, [-8.8, 0, -7, 3.6], [-9.2, 0, 7, 3.6]),
        chain({ colour: [214, 206, 184] }, [13, 0, -38.5, 0.55], [13, 0, 38.5, 0.55]),
        ...[-1, 1].map((end) => ball([13.6, 0, end * 38.5], 1.8, GOLD)),
      ],
      0.36,
    ),
  awd: () =>
    item(
      1,
      2,
      [
        chain(WOOD, [1, 0, -25, 1.5], [-1, 0, -8, 2], [1, 0, 8, 2.1], [0, 0, 14, 2.6]),
        ...[0, 1, 2].map((n) => {
          // Steps of 2.1 are about a third of a circle. At height 18 a prong stands 5 out; less
          // its size of 1.3 that leaves 3.7, just clear of the ember's 3.6.
          const angle = n * 2.1 + 0.6;
          return chain(
            WOOD,
            [0, 0, 12, 1.6],
            [Math.cos(angle) * 5, Math.sin(angle) * 5, 18, 1.3],
            [Math.cos(angle) * 3, Math.sin(angle) * 3, 24, 0.6],
          );
        }),
        ball([0, 0, 18.5], 3.6, coal(255, 150, 50)),
      ],
      0.5,
    ),
  spt: () =>
    item(
      1,
      3,
      [
        shaft(-41, 24, 1.5, WOOD),
        ...wrap(-8, 6, 1.8),
        ...blade(
          [
            [1.8, 22],
            [4.6, 27],
            [2.6, 35],
            [0.1, 41],
          ],
          [22, 41],
          1.8,
        ),
        turned([upright(20, 2.4), upright(24, 2)], GOLD),
      ],
      0.42,
    ),
};
