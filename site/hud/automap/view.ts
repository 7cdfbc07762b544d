/** Where the automap lies on the canvas, and how its cells are blended there. */
import { DRAW_MODE } from "../../drawing/drawlist.ts";
import type { Engine } from "../../engine/engine.ts";
import { AUTOMAP_LAYOUT, type AutomapLayout } from "../../engine/records/hud.ts";
import type { Xy } from "../../lib/scene.ts";
import type { AutomapSettings } from "../../panels/menu/menu-rows.ts";
import { UNIT_CENTRE_Y } from "../../world/terrain/projection.ts";

/** Every edge belongs to it. */
export interface Bounds {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface MapView {
  /** The canvas point of the hero's place on the map. */
  readonly origin: Xy;
  /** Canvas pixels for each pixel of the full-size map. */
  readonly zoom: number;
  /** Units outside it get no marker. */
  readonly viewport: Bounds;
  /** The part of the canvas that cells are drawn in. */
  readonly clip: Bounds;
}

const MODE = Object.freeze({ full: 0, mini: 1, fullUnfaded: 2 });

/** `mode` and `selector284` may also have the engine's other numbers, which no setting of the page gives. */
interface Placement extends Pick<AutomapSettings, "left"> {
  readonly mode: AutomapSettings["mode"] | number;
  /** 2 moves a map on the left up to the canvas's top. */
  readonly selector284?: number;
}

/** What the engine's layout depends on. */
interface LayoutQuery {
  readonly width: number;
  readonly height: number;
  readonly mode: number;
  readonly onLeft: boolean;
  readonly selector: number;
}

export function nativeAutomapMode(mode: Placement["mode"]): number {
  if (mode === "mini") return MODE.mini;
  return mode === MODE.mini || mode === MODE.fullUnfaded ? mode : MODE.full;
}

/** The page's own layout, with the numbers that the engine's export gives. */
function ownLayout({ width, height, mode, onLeft, selector }: LayoutQuery): AutomapLayout {
  const [anchorX, anchorY] = onLeft ? [0, selector === 2 ? 0 : 96] : [Math.floor((2 * width) / 3), 78];
  if (mode !== MODE.mini)
    return { anchorX, anchorY, left: -16, top: -16, right: width, bottom: height, scrollX: 0, scrollY: 0 };
  const [w, h] = [Math.floor(width / 3), Math.floor(height / 3)];
  const viewport = { left: anchorX - 8, top: anchorY, right: anchorX + w, bottom: anchorY + h };
  return { anchorX, anchorY, ...viewport, scrollX: w - anchorX - 16, scrollY: h - anchorY - 16 };
}

/** The export gives a valid viewport only without centring, and a valid scroll only with it. */
function readLayout(engine: Engine, query: LayoutQuery, centre: boolean): AutomapLayout {
  if (!engine.has("q9_client_automap_layout")) return ownLayout(query);
  const { width, height, mode, onLeft, selector } = query;
  return engine.withScratch(AUTOMAP_LAYOUT.size, (out) => {
    const placement = [mode, Number(onLeft), selector, Number(centre)] as const;
    engine.call("q9_client_automap_layout", width, height, ...placement, BigInt(out));
    return AUTOMAP_LAYOUT.read(engine.view(out, AUTOMAP_LAYOUT.size));
  });
}

/** The mini map's cells reach a little beyond the viewport of its markers. */
const CLIP_BEYOND_VIEWPORT = Object.freeze({
  left: { left: 8, top: -21, right: 13, bottom: 4 },
  right: { left: -6, top: -21, right: -1, bottom: 4 },
});

function miniMapClip(viewport: Bounds, side: "left" | "right"): Bounds {
  const beyond = CLIP_BEYOND_VIEWPORT[side];
  return {
    left: viewport.left + beyond.left,
    top: viewport.top + beyond.top,
    right: viewport.right + beyond.right,
    bottom: viewport.bottom + beyond.bottom,
  };
}

/** `heroX` is the canvas column that the hero stands on. An open panel moves him, but not the mini map. */
export function automapView(engine: Engine, width: number, height: number, heroX: number, how: Placement): MapView {
  const mode = nativeAutomapMode(how.mode);
  const mini = mode === MODE.mini;
  const onLeft = how.left !== "no";
  const query = { width, height, mode, onLeft, selector: how.selector284 ?? 0 };
  const { left, top, right, bottom } = readLayout(engine, query, false);
  const viewport = { left, top, right, bottom };
  // Unscrolled, the mini map would lie in the middle of the canvas, outside its own clip.
  const { scrollX, scrollY } = mini ? readLayout(engine, query, true) : { scrollX: 0, scrollY: 0 };
  return {
    origin: { x: Math.round(mini ? width / 2 : heroX) - scrollX, y: Math.round(height / 2 + UNIT_CENTRE_Y) - scrollY },
    zoom: mini ? 0.5 : 1,
    viewport,
    clip: mini
      ? miniMapClip(viewport, onLeft ? "left" : "right")
      : { left: 0, top: 0, right: width - 1, bottom: height - 1 },
  };
}

/** The canvas point of a world position, unrounded. */
export function automapUnitScreen({ origin, zoom }: MapView, hero: Xy, unit: Xy): Xy {
  const [dx, dy] = [unit.x - hero.x, unit.y - hero.y];
  return { x: origin.x + ((dx - dy) * 16 * zoom) / 10, y: origin.y + ((dx + dy) * 8 * zoom) / 10 };
}

export const automapMarkerInViewport = ({ x, y }: Xy, { left, top, right, bottom }: Bounds): boolean =>
  x >= left && x <= right && y >= top && y <= bottom;

const FADE_STEP = 50;

/** The draw mode of a cell whose top left corner is at (x, y): the nearer to the hero, the fainter. */
export function fullMapFadeDrawMode(x: number, y: number, heroX: number, height: number): number {
  const across = Math.abs(x + 8 - heroX);
  const down = y + 16 - (height / 2 - 10);
  if (across > 140 || down < -150 || down > 130) return DRAW_MODE.opaque;
  const distance = Math.max(across, Math.abs(down)) + Math.min(across, Math.abs(down)) / 2;
  const step = Math.floor(distance / FADE_STEP);
  return step <= DRAW_MODE.threeQuarters ? step : DRAW_MODE.opaque;
}
