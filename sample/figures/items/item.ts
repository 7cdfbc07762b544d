/**
 * Item models, built around their centre: x to the right, y towards the viewer, z up, 28 pixels to an inventory cell.
 */
import { noise } from "../../art/noise.ts";
import { chain, placed, type Solid, type Surface, turned, upright } from "../../art/solids.ts";

export const STEEL: Surface = { colour: [140, 148, 160], gloss: 0.75 };

export const IRON: Surface = {
  colour: [92, 97, 108],
  gloss: 0.5,
  grain: (x, y, z) => 0.8 + 0.4 * noise(x * 0.3 + y, z * 0.3, 81),
};

export const GOLD: Surface = { colour: [204, 150, 56], gloss: 0.7 };

export const WOOD: Surface = {
  colour: [116, 80, 48],
  grain: (x, y, z) => 0.75 + 0.5 * noise(x * 0.8 + y * 0.5, z * 0.1, 82),
};

export const LEATHER: Surface = {
  colour: [112, 76, 48],
  grain: (x, y, z) => 0.78 + 0.44 * noise(x * 0.25 + y * 0.1, z * 0.25, 83),
};

export const DARK_LEATHER: Surface = { ...LEATHER, colour: [74, 52, 38] };

export const PAPER: Surface = {
  colour: [206, 184, 142],
  grain: (x, _y, z) => 0.82 + 0.36 * noise(x * 0.3, z * 0.3, 84),
};

export const coal = (red: number, green: number, blue: number, glow = 0.9): Surface => ({
  colour: [red, green, blue],
  glow,
});

export const glass = (red: number, green: number, blue: number): Surface => ({
  colour: [red, green, blue],
  gloss: 0.95,
  glow: 0.22,
});

export const shaft = (from: number, to: number, size: number, surface: Surface): Solid =>
  chain(surface, [0, 0, from, size], [0, 0, (from + to) / 2, size * 1.05], [0, 0, to, size]);

/** Turns of leather around a grip. */
export const wrap = (from: number, to: number, size: number): Solid[] => [
  shaft(from, to, size, DARK_LEATHER),
  ...Array.from({ length: Math.floor((to - from) / 3) }, (_, i) =>
    turned([upright(from + 1 + i * 3, size + 0.5), upright(from + 2.4 + i * 3, size + 0.5)], LEATHER),
  ),
];

/** Tilts a model to the viewer's left. */
export function tilted(solids: readonly Solid[], angle: number): Solid[] {
  const [c, s] = [Math.cos(angle), Math.sin(angle)];
  return solids.map((solid) => {
    const points = solid.points.slice();
    for (let i = 0; i < points.length; i += 3) {
      const [x, z] = [points[i]!, points[i + 2]!];
      points[i] = x * c - z * s;
      points[i + 2] = x * s + z * c;
    }
    return { ...solid, points };
  });
}

export interface Item {
  readonly columns: number;
  readonly rows: number;
  readonly solids: readonly Solid[];
  /** The size on the ground, in parts of that in the bag. */
  readonly small: number;
  /** Seen from above in the bag, and never lying on its side. */
  readonly upright?: boolean;
}

export const item = (columns: number, rows: number, solids: readonly Solid[], small: number): Item => ({
  columns,
  rows,
  solids,
  small,
});

export const standing = (...parts: Parameters<typeof item>): Item => ({ ...item(...parts), upright: true });

/** Tilts a model back, so that the viewer sees its face. */
export function faced(solids: readonly Solid[]): Solid[] {
  const [c, s] = [Math.cos(0.42), Math.sin(0.42)];
  return placed(solids, [0, 0, 0], [1, 0, 0], [0, c, s], [0, -s, c]);
}
