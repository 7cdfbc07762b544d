/** The automap of one game. It records what the hero sees on every frame and, while open, draws it over the world. */

import { actArt } from "../../drawing/act-art.ts";
import { clampAct } from "../../drawing/act-palette.ts";
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { DRAW_MODE } from "../../drawing/drawlist.ts";
import type { CanvasSource, DrawTarget } from "../../drawing/frame-canvas.ts";
import type { Engine } from "../../engine/engine.ts";
import { orNull } from "../../lib/errors.ts";
import { getOrCreate, onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { Xy } from "../../lib/scene.ts";
import { tablePath } from "../../lib/tables.ts";
import type { AutomapSettings } from "../../panels/menu/menu-rows.ts";
import { objectRetailName } from "../object-hover-label.ts";
import { type CellPainter, createCellPainter, type PlacedCell } from "./cell-painter.ts";
import { automapObjectCell, type MapObject, type PictureFamily, STASH_CLASS } from "./landmarks.ts";
import { createLayer, createSaveList, isTileCell, type Layer, seed } from "./layers.ts";
import { CROSS_COLOUR, drawCross, drawNames, type MarkerName, markerPoint } from "./markers.ts";
import type { SavedLayers } from "./saved-file.ts";
import { createAutomapFill, type MapTile } from "./seen-tiles.ts";
import { type AutomapSource, engineAutomapSource } from "./source.ts";
import {
  createAutomapRecordIndex,
  LEVEL_NAMES,
  parseAutomapLevelLayers,
  parseObjectCells,
  rowsFromTxt,
  selectRecord,
} from "./tables.ts";
import { automapMarkerInViewport, automapUnitScreen, automapView, fullMapFadeDrawMode, type MapView } from "./view.ts";

const NAME_FONT = "font6";
const NAME_COLOUR = Object.freeze({ npc: 4, stash: 0 });
/** From a tile's point on the map to the top of its art. */
const TILE_TOP = Object.freeze({ usual: -29, cave: 1 });
/** No cell reaches into this many rows at the canvas's bottom. */
const BOTTOM_MARGIN = 7;

/** The mini map's sheet has the same frames at half the size. */
const sheetPath = (family: PictureFamily | "maxi", mode: AutomapSettings["mode"]) =>
  `data\\global\\ui\\automap\\${family}map${mode === "mini" ? "s" : ""}.dc6`;

/** The map is built from this one, whatever it shows later. */
export const FULL_SHEET = sheetPath("maxi", "full");

export interface MapWorld {
  readonly act: number;
  readonly level: number;
  readonly player: Xy;
  readonly objects: readonly MapObject[];
  readonly warps: readonly { readonly destinationLevel: number }[];
}

/** What only the open map needs. */
export interface OpenView {
  /** The hero's precise position, and the canvas column that he stands on. */
  readonly camera: Xy;
  readonly fadeTargetX: number;
  /** For the names, when the act's own font can't be made. */
  readonly font: BitmapFont | null;
  readonly npcs: readonly (Xy & { readonly label: string })[];
}

interface Marker extends Xy {
  readonly kind: "npc" | "stash" | "hero";
  readonly name: string;
}

export interface AutomapOptions {
  readonly read: ReadAsset;
  readonly engine: Engine;
  readonly documentObject: CanvasSource;
  readonly source?: AutomapSource;
}

export type AutomapOverlay = ReturnType<typeof createAutomapOverlay>;

function readObjectCells(read: ReadAsset): ReadonlyMap<number, number> {
  try {
    return parseObjectCells(read(tablePath("objects")));
  } catch {
    // The map is of use without its objects.
    return new Map();
  }
}

/** Throws when a table, the palette or the sheet can't be read. */
export function createAutomapOverlay(options: AutomapOptions) {
  const { read, engine, documentObject, source = engineAutomapSource(engine) } = options;
  const art = actArt(read, documentObject);
  const records = createAutomapRecordIndex(rowsFromTxt(read(tablePath("automap"))));
  const painters = new Map<number, CellPainter>();
  const painterOf = (act: number) =>
    getOrCreate(painters, act, () => createCellPainter(art.palette(act), art.tables(act)));
  // A missing palette fails the build, not every frame.
  painterOf(1);
  let sheet = art.frames(FULL_SHEET);
  const levelLayers = parseAutomapLevelLayers(read(tablePath("levels")));
  const objectCells = onFirstUse(() => readObjectCells(read));
  const objectCell = (classId: number) => objectCells().get(classId) ?? 0;
  const fill = createAutomapFill({
    source,
    objectCell,
    selectRecord: (levelType, tile) => selectRecord(records, levelType, tile, engine),
  });
  const layers = new Map<number, Layer>();
  const saveList = createSaveList();
  let saved: SavedLayers = new Map();
  let open = false;
  let filled = { level: 0, cells: 0, unnamed: 0 };
  let exits: MapWorld["warps"] = [];
  let drawn: { settings: AutomapSettings; view: MapView; cells: number; markers: Marker[] } | null = null;

  function layerOf(level: number): Layer {
    const number = levelLayers.get(level);
    if (number === undefined) throw new Error(`Levels.txt has no Layer for level ${level}`);
    return getOrCreate(layers, number, () => {
      const layer = createLayer();
      seed(layer, saved.get(number) ?? [], sheet.length);
      return layer;
    });
  }

  function placeCells(layer: Layer, view: MapView, at: OpenView, height: number, { mode, fade }: AutomapSettings) {
    const { zoom, clip } = view;
    const zero = automapUnitScreen(view, at.camera, { x: 0, y: 0 });
    const tileTop = LEVEL_NAMES[source.levelType()] === "1 Cave" ? TILE_TOP.cave : TILE_TOP.usual;
    const usualMode = mode === "mini" && fade === "off" ? DRAW_MODE.half : DRAW_MODE.opaque;
    const fadesAroundHero = mode === "full" && fade === "on";
    const placed: PlacedCell[] = [];
    for (const cell of layer.inDrawOrder()) {
      const frame = (cell.family ? art.frames(sheetPath(cell.family, mode)) : sheet)[cell.frame];
      if (!frame) continue;
      const x = Math.round(zero.x + cell.x * zoom);
      const y = Math.round(zero.y + cell.y * zoom) + (isTileCell(cell) ? tileTop : 2 - frame.height);
      if (x + frame.width <= clip.left || x > clip.right || y + frame.height <= clip.top || y > clip.bottom) continue;
      if (y + frame.height > height - BOTTOM_MARGIN) continue;
      const fades = fadesAroundHero && !cell.family;
      placed.push({ art: frame, x, y, mode: fades ? fullMapFadeDrawMode(x, y, at.fadeTargetX, height) : usualMode });
    }
    return placed;
  }

  function placeMarkers(world: MapWorld, view: MapView, { camera, npcs }: OpenView, named: boolean): Marker[] {
    const marker = (kind: Marker["kind"], unit: Xy, name: string): Marker => ({
      kind,
      name: named ? name : "",
      ...markerPoint(automapUnitScreen(view, camera, unit)),
    });
    const isMappedStash = (object: MapObject) =>
      object.classId === STASH_CLASS && automapObjectCell(object, objectCell(STASH_CLASS), world.act - 1, world.level);
    const others = [
      ...npcs.map((npc) => marker("npc", npc, npc.label)),
      ...world.objects
        .filter(isMappedStash)
        .map((stash) => marker("stash", stash, objectRetailName(engine, STASH_CLASS))),
    ];
    return [...others.filter((other) => automapMarkerInViewport(other, view.viewport)), marker("hero", camera, "")];
  }

  function drawMarkers(
    ctx: CanvasRenderingContext2D,
    act: number,
    markers: readonly Marker[],
    fallback: BitmapFont | null,
  ): void {
    const names = markers.flatMap((marker): MarkerName[] => {
      const { kind, name } = marker;
      if (kind !== "stash") drawCross(ctx, marker, art.palette(act), CROSS_COLOUR[kind]);
      if (kind === "hero" || !name) return [];
      const font = orNull(() => art.font(act, NAME_FONT, NAME_COLOUR[kind])) ?? fallback;
      return font ? [{ text: name, centre: marker, font }] : [];
    });
    drawNames(ctx, names);
  }

  return {
    get isOpen() {
      return open;
    },
    toggle(): void {
      open = !open;
    },
    /** Takes the layers of the character's saved file, at any time. */
    setSaved(savedLayers: SavedLayers): void {
      saved = savedLayers;
      for (const [number, layer] of layers) seed(layer, saved.get(number) ?? [], sheet.length);
    },
    /** The same list while nothing is added. */
    savedCells: () => saveList(layers, saved),
    get evidence() {
      const neighbours = new Set(drawn ? exits.map(({ destinationLevel }) => destinationLevel) : []);
      const seams = [...neighbours].map((level) => ({ destinationLevel: level, edges: source.seamEdges(level) }));
      return structuredClone({ open, ...filled, drawn, seams });
    },

    /** Call on every frame of the game; `at` is null while the map is closed. */
    draw(
      { ctx, w: width, h: height }: DrawTarget,
      world: MapWorld,
      tiles: readonly MapTile[],
      at: OpenView | null,
      settings: AutomapSettings,
    ): void {
      const { level, objects } = world;
      const act = clampAct(world.act);
      const [hero, heroX] = at ? [at.camera, at.fadeTargetX] : [world.player, width / 2];
      sheet = art.frames(sheetPath("maxi", settings.mode));
      const layer = layerOf(level);
      const sight = { level, act, tiles, objects, hero, heroX, width, height, frameCount: sheet.length };
      const unnamed = fill(layer, sight);
      filled = { level, cells: layer.cells.size, unnamed };
      exits = world.warps;
      drawn = null;
      if (!open || !at) return;

      const view = automapView(engine, width, height, heroX, settings);
      const cells = placeCells(layer, view, at, height, settings);
      painterOf(act)(ctx, cells, view.clip);
      const markers = placeMarkers(world, view, at, settings.names === "yes");
      drawMarkers(ctx, act, markers, at.font);
      drawn = { settings, view, cells: cells.length, markers };
    },
  };
}
