/** The canvas under the game canvas that the worker paints the world on. */

export type WorldLayer = ReturnType<typeof createWorldLayer>;

const COPIED_STYLES = ["width", "height", "left", "top", "imageRendering"] as const;

export const canHaveWorldLayer = (game: HTMLCanvasElement): boolean =>
  "transferControlToOffscreen" in game && game.parentElement !== null;

export function createWorldLayer(game: HTMLCanvasElement) {
  const { width, height, className } = game;
  const layer = Object.assign(game.ownerDocument.createElement("canvas"), { width, height, className });
  const offscreen = layer.transferControlToOffscreen();
  const { position } = game.style;
  Object.assign(layer.style, { position: "absolute", pointerEvents: "none" });
  // Positioned elements are painted in document order, and over all others.
  game.style.position ||= "relative";
  game.before(layer);
  return {
    offscreen,
    /** Gives the layer the game canvas's box. */
    fit(): void {
      for (const name of COPIED_STYLES) layer.style[name] = game.style[name];
    },
    remove(): void {
      layer.remove();
      game.style.position = position;
    },
  };
}
