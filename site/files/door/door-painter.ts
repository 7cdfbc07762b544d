/**
 * Puts the front door on its canvas. The backdrop and the scene are window-sized layers that are redrawn only when
 * they change, and a frame in which only the logo or the hand has moved repaints only those.
 */
import { TICK_MS } from "../../lib/game-tick.ts";
import { clamp } from "../../lib/numbers.ts";
import { SCENE } from "../../lib/scene.ts";
import type { ControlBox } from "./door-finger.ts";
import { drawLoading, loadingStage } from "./door-loading.ts";
import { createPen, type DoorPen } from "./door-pen.ts";
import { drawLogo, drawPopup, drawScene, handRect, logoArea, sceneKey } from "./door-scene.ts";
import type { Door, DoorView } from "./door-state.ts";

const FADE_MS = 400;
/** Around a repainted area, for pixels that smoothing spreads. */
const REPAINT_MARGIN = 4;

/** Unlike the game's canvases these are never read back, so the graphics card may hold them. */
const contextOf = (canvas: HTMLCanvasElement) => canvas.getContext("2d", { willReadFrequently: false })!;

function resize({ canvas }: CanvasRenderingContext2D, { width, height }: DoorView): void {
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
}

const onCanvas = ({ s, x, y }: DoorView, box: ControlBox) =>
  [x + box.x * s, y + box.y * s, box.w * s, box.h * s] as const;

/** Returns a function that returns the layer's canvas, drawn afresh when the key has changed. */
function createLayer() {
  const context = contextOf(document.createElement("canvas"));
  let drawnKey = "";
  return (view: DoorView, key: string, draw: (context: CanvasRenderingContext2D) => void): HTMLCanvasElement => {
    if (key === drawnKey) return context.canvas;
    drawnKey = key;
    resize(context, view);
    context.clearRect(0, 0, view.width, view.height);
    draw(context);
    return context.canvas;
  };
}

function drawBackdrop(context: CanvasRenderingContext2D, { backdrop, view }: Door): void {
  if (!backdrop) return;
  const kx = view.s / backdrop.s;
  const ky = view.s / (backdrop.sy ?? backdrop.s);
  context.imageSmoothingQuality = "high";
  context.drawImage(
    backdrop.img,
    view.x - backdrop.ox * kx,
    view.y - backdrop.oy * ky,
    backdrop.w * kx,
    backdrop.h * ky,
  );
}

function clipTo(context: CanvasRenderingContext2D, view: DoorView, areas: readonly ControlBox[]): void {
  context.beginPath();
  for (const { x, y, w, h } of areas) {
    context.rect(
      Math.floor(x * view.s + view.x) - REPAINT_MARGIN,
      Math.floor(y * view.s + view.y) - REPAINT_MARGIN,
      Math.ceil(w * view.s) + 2 * REPAINT_MARGIN,
      Math.ceil(h * view.s) + 2 * REPAINT_MARGIN,
    );
  }
  context.clip();
}

export function createDoorPainter(canvas: HTMLCanvasElement, door: Door) {
  const context = contextOf(canvas);
  const backdropLayer = createLayer();
  const sceneLayer = createLayer();
  const frame = contextOf(Object.assign(document.createElement("canvas"), SCENE));
  let drawn = { fullKey: "", partKey: "", hand: null as ControlBox | null };
  let logo: ControlBox | undefined;

  /**
   * Runs `draw` on a canvas of the frame's own size and scales that as a whole. Scaled one by one, pieces of art would
   * have seams, and a line of what lies beside them in their sheet.
   */
  function inFrame(to: CanvasRenderingContext2D, draw: (pen: DoorPen) => void): void {
    const { s } = door.view;
    frame.clearRect(0, 0, SCENE.width, SCENE.height);
    draw(createPen(frame, door.art));
    to.imageSmoothingEnabled = Math.abs(s - Math.round(s)) > 0.01;
    to.drawImage(frame.canvas, ...onCanvas(door.view, { x: 0, y: 0, w: SCENE.width, h: SCENE.height }));
  }

  const backdrop = () =>
    backdropLayer(door.view, JSON.stringify([door.view, door.backdrop !== null]), (layer) => drawBackdrop(layer, door));
  const scene = (now: number) =>
    sceneLayer(door.view, sceneKey(door, now), (layer) => {
      inFrame(layer, (pen) => drawScene(pen, door, now));
      if (!door.upload.open) return;
      layer.fillStyle = "rgba(0, 0, 0, 0.5)";
      layer.fillRect(0, 0, door.view.width, door.view.height);
      inFrame(layer, (pen) => drawPopup(pen, door, now));
    });

  function fades(now: number) {
    const since = (start: number) => (door.revealedAt === 0 ? 0 : clamp((now - start) / FADE_MS, 0, 1));
    const back = door.backdrop ? since(Math.max(door.revealedAt, door.backdrop.arrivedAt)) : 0;
    return { front: since(door.revealedAt), back };
  }

  function draw(now: number, logoFrame: number, hand: ControlBox | null): void {
    const { art, view, loading } = door;
    const { front, back } = fades(now);
    context.fillStyle = "#000";
    context.fillRect(0, 0, view.width, view.height);
    if (door.revealedAt === 0) return;
    if (loading) {
      context.globalAlpha = front;
      inFrame(context, (pen) => drawLoading(pen, loadingStage(loading)));
    } else {
      context.globalAlpha = back;
      context.drawImage(backdrop(), 0, 0);
      context.globalAlpha = front;
      inFrame(context, (pen) => drawLogo(pen, "black", logoFrame));
      context.globalCompositeOperation = "lighter";
      inFrame(context, (pen) => drawLogo(pen, "fire", logoFrame));
      context.globalCompositeOperation = "source-over";
      context.drawImage(scene(now), 0, 0);
    }
    // Beside the frame too.
    if (art && hand) context.drawImage(art.img.cursor!, ...onCanvas(view, hand));
  }

  return {
    /** Draws the layers once, unseen, so that the browser sets them up before the fade and not during it. */
    warmUp(): void {
      resize(context, door.view);
      context.globalAlpha = 0;
      for (const layer of [backdrop(), scene(performance.now())]) context.drawImage(layer, 0, 0);
      context.globalAlpha = 1;
    },

    paint(now: number): void {
      const { art, view, loading, pointer } = door;
      const logoFrame = art && !loading ? Math.floor(now / TICK_MS) : 0;
      const hand = art && pointer && handRect(art, pointer);
      const content = loading ? [view, art !== null, loadingStage(loading)] : sceneKey(door, now);
      const fullKey = JSON.stringify([content, fades(now)]);
      const partKey = JSON.stringify([logoFrame, hand]);
      if (fullKey === drawn.fullKey && partKey === drawn.partKey) return;

      resize(context, view);
      context.save();
      if (art && fullKey === drawn.fullKey) {
        logo ??= logoArea(art);
        clipTo(
          context,
          view,
          [logo, drawn.hand, hand].filter((area) => area !== null),
        );
      }
      draw(now, logoFrame, hand);
      context.restore();
      drawn = { fullKey, partKey, hand };
    },
  };
}
