import { noise } from "../art/noise.ts";
import { shade } from "../art/palette.ts";
import { paint, picture } from "../art/picture.ts";
import type { Tile } from "../writers/dt1.ts";
import { floorTiles, type Soils } from "./ground.ts";
import { layOut, type WorldMap } from "./plan.ts";

export function crude(map: WorldMap, soils: Soils): Tile[] {
  const floors = floorTiles(map, soils);
  const walls = new Map<string, Tile>();
  const plan = layOut(map);
  const left = Array.from({ length: 25 }, (_, i) => (i % 5 === 0 ? 1 : 0));
  const right = Array.from({ length: 25 }, (_, i) => (i < 5 ? 1 : 0));
  for (const layer of [...plan.walls, plan.shadows.map((c) => c && { ...c, orientation: 13 })])
    for (const cell of layer) {
      if (!cell) continue;
      const add = (orientation: number) => {
        const key = `${orientation}:${cell.main}:${cell.sub}`;
        if (walls.has(key)) return;
        const high = cell.main === 1 && orientation < 8 ? 30 : 90;
        const box = { 1: [0, 80], 3: [0, 80], 2: [80, 160], 4: [80, 160], 7: [72, 88], 13: [20, 140], 15: [0, 160] }[
          orientation
        ] ?? [50, 110];
        const p = paint(
          picture((box[1] as number) - (box[0] as number), 160, box[0], orientation === 15 ? 100 : 0),
          (x, y) => {
            const X = x + (box[0] as number);
            if (orientation === 13) return Math.hypot((X - 80) / 50, (y - 120) / 25) < 1 ? 6 : undefined;
            if (orientation === 15)
              return y > 60 && y < 140 && Math.abs(X - 80) / 80 + Math.abs(y - 100) / 40 < 1
                ? shade("gold", 0.3, x, y)
                : undefined;
            const foot = orientation < 5 ? 80 + Math.abs(X - 80) / 2 : orientation === 7 ? 88 : 125;
            return y < foot && y > foot - high ? shade("stone", 0.3 + 0.2 * noise(x / 6, y / 6, 2), x, y) : undefined;
          },
        );
        walls.set(key, {
          orientation,
          main: cell.main,
          sub: cell.sub,
          direction: orientation === 1 ? 1 : orientation === 2 ? 2 : 0,
          rarity: 1,
          roofHeight: orientation === 15 ? 130 : 0,
          picture: p,
          subtiles:
            orientation === 1
              ? left
              : orientation === 2
                ? right
                : orientation === 3
                  ? left.map((f, i) => f | (right[i] as number))
                  : orientation === 7
                    ? left.map((_, i) => (i === 0 ? 1 : 0))
                    : orientation === 12 || orientation === 14
                      ? left.map((_, i) => ([6, 7, 8, 11, 12, 13, 16, 17, 18].includes(i) ? 1 : 0))
                      : left.map(() => 0),
        });
      };
      add(cell.orientation);
      if (cell.orientation === 3) add(4);
    }
  return [...floors, ...walls.values()];
}
