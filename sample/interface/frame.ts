/**
 * The frame around the panels at the sides of the game: beams of stone, 60 pixels wide, that cross under
 * bosses. On a wide view the same beams go on over the rest of the window.
 */
import { smooth } from "../art/easing.ts";
import { indexed } from "../art/painting.ts";
import { crop, type Picture } from "../art/picture.ts";
import { box, octagon } from "./shapes.ts";
import { rune } from "./signs.ts";
import { type Box, carve, cast, lit, rise, type Slab, slab, work } from "./slab.ts";

export const BEAM = 60;

/** A beam with this many sunk fields along it, each with its runes; iron studs stand between them. */
export function beam(stone: Slab, [left, top, width, height]: Box, fields: number, first = 0): void {
  const upright = height > width;
  const pitch = (upright ? height : width) / fields;
  work(stone, [left, top, width, height], (x, y, i) => {
    const across = upright ? x - left : y - top;
    const d = Math.min(across, BEAM - across);
    stone.cover[i] = 1;
    stone.high[i] = 4 * smooth(0, 2.4, d) - 1.3 * Math.max(0, 1 - Math.abs(d - 4.4) / 0.95);
    stone.rough[i] = 0.16;
    stone.tone[i] = 1.1;
  });
  const at = (n: number, half: number, thick: number): Box => {
    const middle = (n + 0.5) * pitch;
    return upright
      ? [left + BEAM / 2 - thick, top + middle - half, 2 * thick, 2 * half]
      : [left + middle - half, top + BEAM / 2 - thick, 2 * half, 2 * thick];
  };
  const count = Math.ceil(fields);
  const sunk = Array.from({ length: count }, (_, n) => box(...at(n, pitch / 2 - 15, 18), 16));
  carve(stone, sunk, (d, i) => {
    stone.high[i] = stone.high[i]! + 1.2 * Math.max(0, 1 - Math.abs(d - 1) / 1) - 3.4 * smooth(1.4, 3, d);
    stone.rough[i] = smooth(2, 4, d) * 0.8;
    stone.tone[i] = 1.1 - 0.62 * smooth(1.4, 3, d);
  });
  for (let n = 0; n < count; n++) {
    for (const side of [-1, 0, 1]) {
      const [x, y, w, h] = at(n, pitch / 2 - 15, 18);
      const [middleX, middleY] = [x + w / 2 + (upright ? 0 : side * 26), y + h / 2 + (upright ? side * 26 : 0)];
      cast(stone, rune(first + n * 3 + side + 7), [middleX - 8, middleY - 8, 16], {
        high: -1.6,
        tone: 0.5,
        heat: 0.34,
      });
    }
  }
  studs(
    stone,
    Array.from({ length: count + 1 }, (_, n) => {
      const [x, y] = at(n - 0.5, 0, 0);
      return [x, y] as const;
    }),
    4.5,
  );
}

/** Round heads of iron. */
export function studs(stone: Slab, places: readonly (readonly [x: number, y: number])[], radius: number): void {
  for (const [x0, y0] of places) {
    work(stone, [x0 - radius - 2, y0 - radius - 2, 2 * radius + 4, 2 * radius + 4], (x, y, i) => {
      const far = Math.hypot(x - x0, y - y0);
      if (far > radius + 1.2) return;
      const round = Math.sqrt(Math.max(0, 1 - (far / radius) ** 2));
      stone.high[i] = far > radius ? stone.high[i]! - 1.2 : stone.high[i]! + radius * 0.75 * round;
      stone.iron[i] = far > radius ? 0 : 1;
      stone.rough[i] = 0.05;
      stone.tone[i] = far > radius ? 0.4 : 1.25;
    });
  }
}

/** Where beams cross: a block with an eight-sided boss and a coal behind its sign. */
function crossing(stone: Slab, left: number, top: number): void {
  carve(stone, [box(left, top, BEAM, BEAM)], (_d, i) => {
    stone.cover[i] = 1;
    stone.tone[i] = 0.4;
  });
  rise(stone, [box(left, top, BEAM, BEAM, 6)], { high: 7, lines: [5] });
  const boss = octagon(left + BEAM / 2, top + BEAM / 2, 21);
  carve(stone, [boss], (d, i) => {
    stone.high[i] = stone.high[i]! + 2.6 * smooth(0, 2, d) - 5 * smooth(4, 6.5, d);
    stone.tone[i] = 1.2 - 0.75 * smooth(4, 6.5, d);
  });
  cast(stone, "flame", [left + 19, top + 19, 22], { high: 1.5, tone: 0.6, heat: 0.62 });
}

/** Half of the frame around the panels, as it stands at the left of a view of 800 × 600 or at its right. */
export function halfFrame(side: "left" | "right"): Picture {
  const left = side === "left" ? 0 : 400;
  const stone = slab([left, -1, 400, 555]);
  stone.cover.fill(0);
  const outer = side === "left" ? 0 : 740;
  const inner = side === "left" ? 340 : 400;
  const between = side === "left" ? 60 : 460;
  for (const y of [-1, 493]) beam(stone, [between, y, 280, BEAM], 2, y < 0 ? 0 : 3);
  beam(stone, [outer, 59, BEAM, 434], 3, side === "left" ? 1 : 4);
  // A plain strip between the beam and the panel, and fillets above and below it.
  const strip = side === "left" ? 60 : 720;
  work(stone, [strip, 59, 20, 434], (x, _y, i) => {
    const d = Math.min(x - strip, strip + 20 - x);
    stone.cover[i] = 1;
    stone.high[i] = 1.6 * smooth(0, 2, d);
    stone.rough[i] = 0.5;
    stone.tone[i] = 0.8;
  });
  for (const y of [59, 491]) {
    work(stone, [side === "left" ? 80 : 400, y, 320, 2], (_x, _y, i) => {
      stone.cover[i] = 1;
      stone.tone[i] = 0.5;
    });
  }
  for (const x of [outer, inner]) for (const y of [-1, 493]) crossing(stone, x, y);
  return indexed(lit(stone));
}

/** The frame in the pieces that the game lays around its side panels. */
export function borderFrame(): Picture[] {
  const [left, right] = [halfFrame("left"), halfFrame("right")];
  const piece = (half: Picture, x: number, y: number, width: number, height: number) => {
    const cut = crop(half, x, y + 1, width, height);
    // Nothing may cover the panel itself, whose last row is 492.
    for (let row = 0; row < height; row++) {
      for (let column = 0; column < width; column++) {
        const [u, v] = [x + column + (half === right ? 400 : 0), y + row];
        if (u >= 80 && u < 720 && v >= 61 && v <= 492) cut.opaque[row * width + column] = 0;
      }
    }
    return cut;
  };
  return [
    piece(left, 0, 0, 256, 254),
    piece(left, 256, 0, 144, 64),
    piece(left, 0, 254, 80, 231),
    piece(left, 0, 485, 256, 69),
    piece(left, 256, 493, 144, 61),
    piece(right, 0, 0, 144, 64),
    piece(right, 144, 0, 256, 254),
    piece(right, 313, 254, 87, 231),
    piece(right, 144, 485, 256, 69),
    piece(right, 0, 493, 144, 61),
  ];
}
