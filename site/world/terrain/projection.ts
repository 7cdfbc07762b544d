/** Where a point of the world lies on the screen: the one definition for drawing and picking. */
import type { Xy } from "../../lib/scene.ts";

export const SUBTILES_PER_TILE = 5;
/** Screen pixels of one tile step. */
export const TILE_SCREEN_W = 80;
export const TILE_SCREEN_H = 40;
const SUBTILE_SCREEN_X = TILE_SCREEN_W / SUBTILES_PER_TILE;
const SUBTILE_SCREEN_Y = TILE_SCREEN_H / SUBTILES_PER_TILE;
/** The camera, and so the hero, stands this far below the canvas's centre row. */
export const UNIT_CENTRE_Y = -8;
/** From a tile's screen position to the origin of its blocks. */
export const FLOOR_DX = -80;
export const FLOOR_DY = -12;

export const worldToScreen = (x: number, y: number): Xy => ({
  x: (x - y) * SUBTILE_SCREEN_X - TILE_SCREEN_W,
  y: (x + y) * SUBTILE_SCREEN_Y + 2 * TILE_SCREEN_H,
});

/** The distance in subtiles that a distance in pixels stands for. */
export function screenDeltaToWorld(dx: number, dy: number): Xy {
  const across = dx / (2 * SUBTILE_SCREEN_X);
  const down = dy / (2 * SUBTILE_SCREEN_Y);
  return { x: across + down, y: down - across };
}

/** What to add to a screen position to get its canvas position, for a camera at this world point. */
export function terrainOffset(player: Xy, width: number, height: number, centreX = width / 2): Xy {
  const camera = worldToScreen(player.x, player.y);
  return { x: centreX - camera.x, y: height / 2 + UNIT_CENTRE_Y - camera.y };
}

export type Projection = (wx: number, wy: number) => [x: number, y: number];

/** Returns the canvas pixels of world points, with the camera's point at this column and row. */
export function projectionAround(camera: Xy, column: number, row: number): Projection {
  const origin = worldToScreen(camera.x, camera.y);
  return (wx, wy) => {
    const { x, y } = worldToScreen(wx, wy);
    return [x - origin.x + column, y - origin.y + row];
  };
}
