/**
 * The camera, which follows the hero, and the transform between world subtiles and canvas pixels. Drawing and picking
 * both use it, so what is clicked is what was drawn.
 */

import { realmCameraCentre } from "../../joined/realm-player-state.ts";
import type { Xy } from "../../lib/scene.ts";
import { viewCentreX } from "../../panel-basics/hud-origin.ts";
import {
  type Projection,
  projectionAround,
  screenDeltaToWorld,
  UNIT_CENTRE_Y,
} from "../../world/terrain/projection.ts";
import { drawnHero } from "../joined/players.ts";
import { panelSides } from "../panels/side-panels.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

const WORLD_ORIGIN: Xy = Object.freeze({ x: 0, y: 0 });
/** A unit at rest stands in the middle of its subtile. */
const HALF_SUBTILE = 0.5;

/** Returns the hero's precise position. */
export function cameraCentre(shell: Shell): Xy {
  if (sceneIsShown(shell)) {
    const hero = drawnHero(shell);
    return hero ? realmCameraCentre(hero) : WORLD_ORIGIN;
  }
  const { session, snapshot } = shell.game;
  return session?.playerCoords() ?? { x: snapshot.player.x + HALF_SUBTILE, y: snapshot.player.y + HALF_SUBTILE };
}

/** The camera for floors, walls and unit sprites, whose coordinates name a subtile's corner. */
export function cameraGrid(shell: Shell): Xy {
  const { x, y } = cameraCentre(shell);
  return { x: x - HALF_SUBTILE, y: y - HALF_SUBTILE };
}

/** Returns the canvas column of the hero: the middle of the half that no panel covers, else of the canvas. */
export function viewCX(shell: Shell): number {
  const { width } = shell.page.canvas;
  return shell.screen === SCREEN.GAME ? viewCentreX(width, panelSides(shell)) : width / 2;
}

const anchorRow = ({ page }: Shell) => page.canvas.height / 2 + UNIT_CENTRE_Y;

/** Returns a projection that reads the camera once, for many points. It is valid until the hero moves. */
export const projection = (shell: Shell, camera: Xy = cameraCentre(shell)): Projection =>
  projectionAround(camera, viewCX(shell), anchorRow(shell));

/** Returns the canvas pixel of a world point, as objects and ground items are placed. */
export const projectStatic = (shell: Shell, wx: number, wy: number): [x: number, y: number] =>
  projection(shell)(wx, wy);

/** Returns the world point under a canvas pixel, unrounded: the inverse of `projectStatic`. */
export function pointerWorldExact(shell: Shell, x: number, y: number): Xy {
  const camera = cameraCentre(shell);
  const offset = screenDeltaToWorld(x - viewCX(shell), y - anchorRow(shell));
  return { x: camera.x + offset.x, y: camera.y + offset.y };
}
