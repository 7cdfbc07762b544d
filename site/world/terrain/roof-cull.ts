/** Lifts the whole roof of the building that the player stands in. */
import { groupBy } from "../../lib/group-by.ts";
import type { Xy } from "../../lib/scene.ts";
import { SUBTILES_PER_TILE } from "./projection.ts";
import type { PlacedTile } from "./terrain-records.ts";

interface Roof {
  readonly tile: Pick<PlacedTile, "worldX" | "worldY">;
}

const cellKey = (x: number, y: number) => y * 0x10000 + x;

/** Groups the tiles that touch, also by a corner. */
function clustersOf<T extends Roof>(roofs: readonly T[]): T[][] {
  const unvisited = groupBy(roofs, ({ tile }) => cellKey(tile.worldX, tile.worldY));
  const clusters: T[][] = [];
  for (const [key, cluster] of unvisited) {
    unvisited.delete(key);
    // The loop also reaches the tiles that it appends.
    for (const { tile } of cluster) {
      for (let y = tile.worldY - 1; y <= tile.worldY + 1; y++) {
        for (let x = tile.worldX - 1; x <= tile.worldX + 1; x++) {
          const neighbours = unvisited.get(cellKey(x, y));
          if (!neighbours) continue;
          unvisited.delete(cellKey(x, y));
          cluster.push(...neighbours);
        }
      }
    }
    clusters.push(cluster);
  }
  return clusters;
}

/** The roofs of every cluster whose bounding box doesn't hold the player. */
export function roofsNotOver<T extends Roof>(roofs: readonly T[], player: Xy): T[] {
  const x = Math.floor(player.x / SUBTILES_PER_TILE);
  const y = Math.floor(player.y / SUBTILES_PER_TILE);
  const holdsPlayer = (cluster: readonly T[]) =>
    cluster.some(({ tile }) => tile.worldX <= x) &&
    cluster.some(({ tile }) => tile.worldX >= x) &&
    cluster.some(({ tile }) => tile.worldY <= y) &&
    cluster.some(({ tile }) => tile.worldY >= y);
  return clustersOf(roofs).flatMap((cluster) => (holdsPlayer(cluster) ? [] : cluster));
}
